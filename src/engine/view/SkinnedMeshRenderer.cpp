#include "engine/view/SkinnedMeshRenderer.h"

#include "engine/view/SurfaceList.h"

namespace engine {

Bounds SkinnedMeshRenderer::GetBounds() const {
  const Vector3 middle = (rootBone ? *rootBone : GetTransform()).Position();
  if (!sharedMesh) return {middle, {}};
  const float reach = 2 * Length(GetTransform().ToWorldVector(sharedMesh->GetBounds().extents));
  return {middle, Vector3::one * reach};
}

/// From afar, small bones stay with bigger ones.
int SkinnedMeshRenderer::AddBones(SurfaceList& list) const {
  constexpr float kFar = 10;  // metres
  const Matrix4x4& place = GetTransform().LocalToWorld();
  const bool isFar = Distance(PositionOf(place), list.Eye()) > kFar;
  const auto& leaders = sharedMesh->LeadingBones();
  static std::vector<Matrix4x4> places;
  places.assign(sharedMesh->intoBones.size(), place);
  const auto follows = [&](std::size_t i) { return isFar && leaders[i] != static_cast<int>(i); };
  for (std::size_t i = 0; i < std::min(places.size(), bones.size()); ++i) {
    if (follows(i)) continue;
    const Transform* bone = bones[i].Get();
    if (bone) places[i] = bone->LocalToWorld() * sharedMesh->intoBones[i];
  }
  for (std::size_t i = 0; i < places.size(); ++i) {
    if (follows(i)) places[i] = places[leaders[i]];
  }
  return list.AddBones(*this, places);
}

void SkinnedMeshRenderer::Show(SurfaceList& list) const {
  if (!sharedMesh) return;
  const Matrix4x4& place = GetTransform().LocalToWorld();
  int first = list.FirstBoneOf(*this);
  if (first == SurfaceList::kNoBones) first = AddBones(list);
  for (std::size_t part = 0; part <= sharedMesh->parts.size(); ++part) {
    list.Add(*sharedMesh, part, MaterialOf(part), place, first);
  }
}

}  // namespace engine
