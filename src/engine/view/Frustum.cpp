/*
 * Turns a matrix into six planes and tests boxes against each of them; a box wholly behind a
 * single plane can't be seen.
 */
#include "engine/view/Frustum.h"

#include <algorithm>
#include <cmath>

namespace engine {

Frustum::Frustum(const Matrix4x4& m) {
  // What is inside has -w < x, y, z < w.
  for (int i = 0; i < 6; ++i) {
    const int axis = i / 2;
    const float sign = i % 2 == 0 ? 1.0f : -1.0f;
    const auto sum = [&](int column) { return m(3, column) + sign * m(axis, column); };
    planes_[static_cast<std::size_t>(i)] = {{sum(0), sum(1), sum(2)}, sum(3)};
  }
}

bool Frustum::Sees(const Bounds& box) const {
  return std::ranges::all_of(planes_, [&box](const Plane& plane) {
    const Vector3& n = plane.normal;
    const float reach = std::abs(n.x) * box.extents.x + std::abs(n.y) * box.extents.y +
                        std::abs(n.z) * box.extents.z;
    // The reach is how far the box extends along the normal, so it fails only if its foremost
    // corner is behind too.
    return plane.DistanceTo(box.center) > -reach;
  });
}

}  // namespace engine
