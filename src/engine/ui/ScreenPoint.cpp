/*
 * Converts between screen points, rays and a rectangle's own plane, for canvases seen through a
 * camera and for overlays, whose world coordinates are pixels.
 */
#include "engine/ui/ScreenPoint.h"

#include "engine/ui/Camera.h"

namespace engine {

Ray ScreenRay(Vector2 screenPoint, const Camera* camera) {
  if (camera) return camera->ScreenRay(screenPoint);
  // Starts far before the screen, so that overlays at any z above -10000 lie ahead; WhereMet drops
  // hits at a negative distance.
  constexpr float kInFrontOfAll = -1e4f;
  return {{screenPoint.x, screenPoint.y, kInFrontOfAll}, Vector3::forward};
}

std::optional<Vector2> WhereMet(const RectTransform& rect, const Ray& ray) {
  const auto distance = Plane::Through(rect.Position(), rect.Forward()).Hit(ray);
  if (!distance || *distance < 0) return std::nullopt;
  return static_cast<Vector2>(rect.ToLocalPoint(ray.At(*distance)));
}

std::optional<Vector2> ToLocalPoint(const RectTransform& rect, Vector2 screenPoint,
                                    const Camera* camera) {
  return WhereMet(rect, ScreenRay(screenPoint, camera));
}

Vector2 ToScreenPoint(const Vector3& place, const Camera* camera) {
  return static_cast<Vector2>(camera ? camera->WorldToScreen(place) : place);
}

}  // namespace engine
