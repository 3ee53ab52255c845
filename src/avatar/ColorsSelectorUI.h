#pragma once
#include "engine/media/Material.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Button.h"

namespace zevrin::avatar {

/// Makes a button in the colour of each material that a part of the avatar can have.
class ColorsSelectorUI : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Material>> materials;  // as its selector lists them
  engine::Ref<engine::SharedInt> variantIntVariable;     // gets the number
  engine::Ref<engine::SceneObject> buttonPrefab;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(ColorsSelectorUI, (), (materials, variantIntVariable, buttonPrefab))

}  // namespace zevrin::avatar
