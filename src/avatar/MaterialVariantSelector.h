#pragma once
#include "avatar/VariantSelector.h"
#include "engine/view/Renderer.h"

namespace zevrin::avatar {

/// Variants that are materials of one part of a mesh: colours of clothes, for instance.
class MaterialVariantSelector : public VariantSelector {
 public:
  engine::Ref<engine::Renderer> renderer;  // none: that of its own object
  int materialIndex = 0;                   // which of the renderer's materials
  std::vector<engine::Ref<engine::Material>> interchangeableMaterials;

  int VariantsCount() const override { return static_cast<int>(interchangeableMaterials.size()); }

 protected:
  void WhenEnabled() override;
  void ApplyVariant(int n) override;
};
BOOST_DESCRIBE_STRUCT(MaterialVariantSelector, (VariantSelector),
                      (renderer, materialIndex, interchangeableMaterials))

}  // namespace zevrin::avatar
