#include "engine/ui/ScreenPoint.h"

#include "engine/ui/Camera.h"

namespace engine {

std::optional<Vector2> ToLocalPoint(const RectTransform& rect, Vector2 screenPoint,
                                    const Camera* camera) {
  const Ray ray = camera ? camera->ScreenRay(screenPoint)
                         : Ray{{screenPoint.x, screenPoint.y, 0}, Vector3::forward};
  const auto distance = Plane::Through(rect.Position(), rect.Forward()).Hit(ray);
  if (!distance || (camera && *distance < 0)) return std::nullopt;
  return static_cast<Vector2>(rect.ToLocalPoint(ray.At(*distance)));
}

Vector2 ToScreenPoint(const Vector3& place, const Camera* camera) {
  return static_cast<Vector2>(camera ? camera->WorldToScreen(place) : place);
}

}  // namespace engine
