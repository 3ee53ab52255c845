#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// Whether the object ends with this frame, by itself or with one above it.
bool IsDoomed(const SceneObject& object);

}  // namespace engine
