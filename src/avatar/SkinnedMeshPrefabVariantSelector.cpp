/*
 * Puts the chosen template's mesh and materials on the avatar's bones, using the shared skin if
 * there is one and otherwise a fresh copy that replaces the last.
 */
#include "avatar/SkinnedMeshPrefabVariantSelector.h"

#include "avatar/BoneTransfer.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::SkinnedMeshRenderer;

void SkinnedMeshPrefabVariantSelector::ApplyVariant(int n) {
  const auto index = static_cast<std::size_t>(n);
  if (index >= prefabsList.size() || !prefabsList[index]) return;
  const auto& original = *prefabsList[index];
  SkinnedMeshRenderer& skin = SkinFor(original);
  // A mesh refers to its bones by index, so it is taken over only if they were transferred.
  if (TransferBones(skin, original, rootBone.Get())) {
    skin.sharedMesh = original.sharedMesh;
    skin.sharedMaterials = original.sharedMaterials;
  }
  Destroy(spawned_.Get());
  // The shared skin is not remembered, or the next choice would destroy it.
  spawned_ = swappableSkin ? nullptr : &skin.Owner();
  onVariantApplied.Raise(n);
}

SkinnedMeshRenderer& SkinnedMeshPrefabVariantSelector::SkinFor(
    const SkinnedMeshRenderer& original) {
  if (swappableSkin) return *swappableSkin;
  return *Copy(original.Owner(), &GetTransform()).Get<SkinnedMeshRenderer>();
}

}  // namespace zevrin::avatar
