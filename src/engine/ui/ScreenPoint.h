#pragma once
#include <optional>

#include "engine/ui/RectTransform.h"

namespace engine {

class Camera;

/// The point of a rectangle's plane that lies under a point on the screen, in the rectangle's own
/// space; none when the camera looks past the plane. Without a camera the screen itself is the
/// world: that is so for overlays.
std::optional<Vector2> ToLocalPoint(const RectTransform& rect, Vector2 screenPoint,
                                    const Camera* camera = nullptr);

/// Where a place in the world is on the screen.
Vector2 ToScreenPoint(const Vector3& place, const Camera* camera = nullptr);

}  // namespace engine
