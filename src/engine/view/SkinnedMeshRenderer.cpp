#include "engine/view/SkinnedMeshRenderer.h"

#include "engine/view/SurfaceList.h"

namespace engine {

Bounds SkinnedMeshRenderer::GetBounds() const {
  const Vector3 middle = (rootBone ? *rootBone : GetTransform()).Position();
  if (!sharedMesh) return {middle, {}};
  const float reach = 2 * Length(GetTransform().ToWorldVector(sharedMesh->GetBounds().extents));
  return {middle, Vector3::one * reach};
}

void SkinnedMeshRenderer::Show(SurfaceList& list) const {
  if (!sharedMesh) return;
  const Matrix4x4& place = GetTransform().LocalToWorld();
  const auto& intoBones = sharedMesh->intoBones;
  const int first = list.AddBones(intoBones.size(), [&](std::size_t i) {
    const Transform* bone = i < bones.size() ? bones[i].Get() : nullptr;
    return bone ? bone->LocalToWorld() * intoBones[i] : place;
  });
  for (std::size_t part = 0; part <= sharedMesh->parts.size(); ++part) {
    list.Add(*sharedMesh, part, MaterialOf(part), place, first);
  }
}

}  // namespace engine
