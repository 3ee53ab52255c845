#pragma once
#include "avatar/VariantSelector.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace zevrin::avatar {

/// Variants that are meshes for the avatar's bones: bodies, for instance. Its renderer takes the
/// mesh of the chosen one, and keeps its materials.
class SkinnedMeshVariantSelector : public VariantSelector {
 public:
  engine::Ref<engine::SkinnedMeshRenderer> renderer;
  std::vector<engine::Ref<engine::SkinnedMeshRenderer>> interchangeableRenderers;

  int VariantsCount() const override { return static_cast<int>(interchangeableRenderers.size()); }
  void SelectFirst() { SelectVariant(0); }

 protected:
  void ApplyVariant(int n) override;
};
BOOST_DESCRIBE_STRUCT(SkinnedMeshVariantSelector, (VariantSelector),
                      (renderer, interchangeableRenderers, SelectFirst))

}  // namespace zevrin::avatar
