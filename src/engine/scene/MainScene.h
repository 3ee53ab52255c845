#pragma once
#include "engine/scene/Scene.h"

namespace engine {

/// The scene that was opened in place of all others. One that is added to it may be the active one,
/// but isn't where people say they are, meet, or come back to.
Scene MainScene();

}  // namespace engine
