/*
 * Tests and grows upright boxes kept as a center and half sizes, and meets rays with boxes and
 * planes. Corners are worked out when needed, and growth goes back through Between() to the stored
 * form. Hit distances count in lengths of the ray's direction, so they are world units only when
 * that has length 1.
 */
#include "engine/math/Shapes.h"

#include <utility>

namespace engine {

bool Bounds::Contains(const Vector3& point) const {
  const Vector3 away = point - center;
  return std::abs(away.x) <= extents.x && std::abs(away.y) <= extents.y &&
         std::abs(away.z) <= extents.z;
}

bool Bounds::Intersects(const Bounds& other) const {
  // One box grown by the other's extents holds the other's center exactly when the two meet;
  // touching faces count.
  return Bounds{center, extents + other.extents}.Contains(other.center);
}

Vector3 Bounds::ClosestPoint(const Vector3& point) const {
  const Vector3 min = Min(), max = Max();
  return {std::max(min.x, std::min(point.x, max.x)), std::max(min.y, std::min(point.y, max.y)),
          std::max(min.z, std::min(point.z, max.z))};
}

std::optional<float> Bounds::Hit(const Ray& ray) const {
  const Vector3 min = Min() - ray.origin, max = Max() - ray.origin;
  // Starting at 0 drops what lies behind the origin: a box from x = 1 to 3 seen along -x gives -3
  // to -1, so leave falls below enter.
  float enter = 0, leave = std::numeric_limits<float>::infinity();
  const auto clip = [&](float direction, float low, float high) {
    // Parallel to these faces there is nothing to divide by; the origin, here at 0, must already
    // lie between them.
    if (direction == 0) return low <= 0 && high >= 0;
    float first = low / direction, last = high / direction;
    if (first > last) std::swap(first, last);
    enter = std::max(enter, first);
    leave = std::min(leave, last);
    return enter <= leave;
  };
  if (!clip(ray.direction.x, min.x, max.x) || !clip(ray.direction.y, min.y, max.y) ||
      !clip(ray.direction.z, min.z, max.z)) {
    return std::nullopt;
  }
  return enter;
}

void Bounds::Encapsulate(const Vector3& point) {
  Encapsulate(Bounds{point, {}});
}

void Bounds::Encapsulate(const Bounds& other) {
  const Vector3 min = Min(), max = Max(), low = other.Min(), high = other.Max();
  *this = Between({std::min(min.x, low.x), std::min(min.y, low.y), std::min(min.z, low.z)},
                  {std::max(max.x, high.x), std::max(max.y, high.y), std::max(max.z, high.z)});
}

Plane Plane::Through(const Vector3& point, const Vector3& normal) {
  const Vector3 unit = Normalized(normal);
  return {unit, -Dot(unit, point)};
}

std::optional<float> Plane::Hit(const Ray& ray) const {
  const float slope = Dot(normal, ray.direction);
  if (Same(slope, 0)) return std::nullopt;
  return -DistanceTo(ray.origin) / slope;
}

}  // namespace engine
