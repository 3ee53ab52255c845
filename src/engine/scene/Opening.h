#pragma once
#include "engine/scene/Scene.h"

namespace engine {

/// Raised when a scene's objects are there, before their callbacks run; those that it replaces have
/// ended. What a listener adds to the scene begins together with it.
Event<Scene, LoadMode>& OnSceneOpening();

}  // namespace engine
