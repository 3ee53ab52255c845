/*
 * Shows a line as one stretched quad for each pair of neighbouring points, turned towards the eye
 * anew whenever the list is filled.
 */
#include "engine/view/LineRenderer.h"

#include "engine/scene/Transform.h"
#include "engine/view/SurfaceList.h"

namespace engine {
namespace {

const Material& Shining() {
  static const auto* material = [] {
    auto* made = new Material;
    made->shader = "Unlit";
    return made;
  }();
  return *material;
}

}  // namespace

Vector3 LineRenderer::PlaceOf(std::size_t point) const {
  return isInWorld ? points[point] : GetTransform().ToWorldPoint(points[point]);
}

Bounds LineRenderer::GetBounds() const {
  if (points.empty()) return {GetTransform().Position(), {}};
  Bounds bounds{PlaceOf(0), {}};
  for (std::size_t i = 1; i < points.size(); ++i) bounds.Encapsulate(PlaceOf(i));
  // Half the width is added on all sides, as the strip may turn any way around the line.
  bounds.extents += Vector3::one * (width / 2);
  return bounds;
}

void LineRenderer::Show(SurfaceList& list) const {
  const Mesh* strip = Assets::Load<Mesh>("meshes/Quad");
  const Material* material = MaterialOf(0);
  const std::size_t count = points.size();
  // A closed line has one round more: with 3 points, the third goes from point 2 to 3 % 3 = 0.
  // Without points there is no round, so nothing is divided by 0.
  for (std::size_t i = 1; i < count + loop; ++i) {
    const Vector3 from = PlaceOf(i - 1), to = PlaceOf(i % count), middle = (from + to) / 2;
    const Vector3 along = to - from, away = middle - list.Eye();
    // At right angles to both the line and the sight, so the width isn't foreshortened.
    const Vector3 across = Normalized(Cross(away, along)) * width;
    const Vector3 back = Normalized(away);
    list.Add(*strip, 0, material ? material : &Shining(),
             Matrix4x4{{along.x, along.y, along.z, 0, across.x, across.y, across.z, 0,  //
                        back.x, back.y, back.z, 0, middle.x, middle.y, middle.z, 1}},
             SurfaceList::kNoBones, color);
  }
}

}  // namespace engine
