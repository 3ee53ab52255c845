/*
 * Puts a mesh into the list of surfaces part by part, each with its own material, and gives its
 * bounds in the world.
 */
#include "engine/view/MeshRenderer.h"

#include <cmath>

#include "engine/scene/Transform.h"
#include "engine/view/SurfaceList.h"

namespace engine {

Bounds MeshRenderer::GetBounds() const {
  const Matrix4x4& place = GetTransform().LocalToWorld();
  if (!mesh) return {PositionOf(place), {}};
  const auto& [center, extents] = mesh->GetBounds();
  // Half the size of the upright box around the turned one: extents of 1, turned by 45 degrees,
  // reach 0.71 + 0.71 = 1.41.
  const auto reach = [&place, &extents = extents](int axis) {
    return std::abs(place(axis, 0)) * extents.x + std::abs(place(axis, 1)) * extents.y +
           std::abs(place(axis, 2)) * extents.z;
  };
  return {TransformPoint(place, center), {reach(0), reach(1), reach(2)}};
}

void MeshRenderer::Show(SurfaceList& list) const {
  if (!mesh) return;
  const Matrix4x4 place = Place();
  // The list holds the edges between parts, so there is one part more than edges.
  for (std::size_t part = 0; part <= mesh->parts.size(); ++part) {
    list.Add(*mesh, part, MaterialOf(part), place);
  }
}

}  // namespace engine
