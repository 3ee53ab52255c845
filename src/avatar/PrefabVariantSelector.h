#pragma once
#include "avatar/VariantSelector.h"

namespace zevrin::avatar {

/// Variants that are templates: the chosen one is copied below its object.
class PrefabVariantSelector : public VariantSelector {
 public:
  std::vector<engine::Ref<engine::SceneObject>> prefabsList;  // an empty place changes nothing

  int VariantsCount() const override { return static_cast<int>(prefabsList.size()); }

 protected:
  void ApplyVariant(int n) override;

 private:
  engine::Ref<engine::SceneObject> spawned_;
};
BOOST_DESCRIBE_STRUCT(PrefabVariantSelector, (VariantSelector), (prefabsList))

}  // namespace zevrin::avatar
