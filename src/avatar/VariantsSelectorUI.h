#pragma once
#include "avatar/VariantSelector.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Button.h"

namespace zevrin::avatar {

/// Makes a numbered button for each variant that a selector has when it starts.
class VariantsSelectorUI : public engine::Component {
 public:
  engine::Ref<VariantSelector> selector;
  engine::Ref<engine::SharedInt> variantIntVariable;  // gets the number
  engine::Ref<engine::Button> buttonPrefab;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(VariantsSelectorUI, (), (selector, variantIntVariable, buttonPrefab))

}  // namespace zevrin::avatar
