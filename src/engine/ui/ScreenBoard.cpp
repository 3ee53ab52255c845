/*
 * Maps screen pixels onto a board in the world, and rays back to pixels through the inverse of the
 * same matrix.
 */
#include "engine/ui/ScreenBoard.h"

#include <algorithm>

#include "engine/platform/Screen.h"
#include "engine/scene/Transform.h"

namespace engine {

Matrix4x4 ScreenBoard::FromScreen() const {
  const auto across = static_cast<float>(std::max(Screen::Width(), 1));
  const auto up = static_cast<float>(Screen::Height());
  const float pixel = width / across;
  // Centres the screen on the object: with width 2 and 1000 pixels across, a pixel is 0.002 units
  // and pixel 0 lies at x = -1.
  return GetTransform().LocalToWorld() * Matrix4x4::Place(Vector3{-across / 2, -up / 2, 0} * pixel,
                                                          Quaternion::identity,
                                                          Vector3::one * pixel);
}

std::optional<Vector2> ScreenBoard::WhereMet(const Ray& ray) const {
  const Matrix4x4 ontoScreen = Inverse(FromScreen());
  const Vector3 from = TransformPoint(ontoScreen, ray.origin);
  const Vector3 way = TransformVector(ontoScreen, ray.direction);
  // In pixel space the board is the plane z = 0. From z = -3 with way.z = 1 the ratio is -3: met 3
  // steps ahead. A positive ratio means behind the ray.
  if (way.z == 0 || from.z / way.z > 0) return std::nullopt;
  const Vector3 met = from - way * (from.z / way.z);
  const bool isOn = met.x >= 0 && met.y >= 0 && met.x < static_cast<float>(Screen::Width()) &&
                    met.y < static_cast<float>(Screen::Height());
  if (!isOn) return std::nullopt;
  return Vector2{met.x, met.y};
}

}  // namespace engine
