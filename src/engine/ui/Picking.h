#pragma once
#include <optional>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"

namespace engine {

/// What lies under a point on the screen.
struct Picked {
  SceneObject* object = nullptr;
  bool isOnCanvas = false;
  Vector3 place;             // in the world
  Camera* camera = nullptr;  // through which it is seen; none: the canvas is an overlay
};

/// The frontmost graphic or collider that stops the pointer: overlays come first, then what hangs
/// before a camera, then what is nearest in the world.
std::optional<Picked> Pick(Vector2 screenPoint);

/// Only what is flat on the screen; and only what a ray meets in the world, as far as the camera
/// sees it.
std::optional<Picked> PickOverlay(Vector2 screenPoint);
std::optional<Picked> PickInWorld(const Ray& ray, Camera& camera);

}  // namespace engine
