#pragma once
#include <optional>

#include "engine/ui/RectTransform.h"

namespace engine {

class Camera;

/// What lies under a point on the screen lies on this ray. Without a camera the screen itself is
/// the world: that is so for overlays.
Ray ScreenRay(Vector2 screenPoint, const Camera* camera);

/// The point of a rectangle's plane that a ray meets, in the rectangle's own space; none when the
/// plane lies behind or beside the ray.
std::optional<Vector2> WhereMet(const RectTransform& rect, const Ray& ray);
/// The same for what lies under a point on the screen.
std::optional<Vector2> ToLocalPoint(const RectTransform& rect, Vector2 screenPoint,
                                    const Camera* camera = nullptr);

/// Where a place in the world is on the screen.
Vector2 ToScreenPoint(const Vector3& place, const Camera* camera = nullptr);

}  // namespace engine
