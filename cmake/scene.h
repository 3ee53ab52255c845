#pragma once
#include "standard.h"

// What nearly every source of the application includes.
#include "engine/core/Console.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/text/Format.h"
