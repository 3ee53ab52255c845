#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::map {

/// Knows what the houses look like that people have placed.
class HousesNFTHolder : public engine::Component {
 public:
  inline static engine::Ref<HousesNFTHolder> Instance;

  std::vector<engine::Ref<engine::SceneObject>> _houseTemplates;

  /// The last of that name; none if there is none.
  const engine::SceneObject* GetHouseModel(const std::string& houseName) const {
    for (auto model = _houseTemplates.rbegin(); model != _houseTemplates.rend(); ++model) {
      if (*model && (*model)->name == houseName) return model->Get();
    }
    return nullptr;
  }

 protected:
  void WhenCreated() override { Instance = this; }
};
BOOST_DESCRIBE_STRUCT(HousesNFTHolder, (), (_houseTemplates))

}  // namespace zevrin::map
