#pragma once
#include "avatar/VariantSelector.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace zevrin::avatar {

/// Variants that are templates with a mesh for bones like the avatar's: clothes, for instance. The
/// chosen one is put on the avatar's bones, materials included.
class SkinnedMeshPrefabVariantSelector : public VariantSelector {
 public:
  engine::Ref<engine::Transform> rootBone;  // of the avatar
  std::vector<engine::Ref<engine::SkinnedMeshRenderer>> prefabsList;
  engine::Ref<engine::SkinnedMeshRenderer> swappableSkin;  // none: each variant gets one of its own
  engine::Event<int> onVariantApplied;

  int VariantsCount() const override { return static_cast<int>(prefabsList.size()); }

 protected:
  void ApplyVariant(int n) override;

 private:
  engine::SkinnedMeshRenderer& SkinFor(const engine::SkinnedMeshRenderer& original);
  engine::Ref<engine::SceneObject> spawned_;
};
BOOST_DESCRIBE_STRUCT(SkinnedMeshPrefabVariantSelector, (VariantSelector),
                      (rootBone, prefabsList, swappableSkin, onVariantApplied))

}  // namespace zevrin::avatar
