#pragma once
#include "avatar/ScriptableSettings.h"
#include "avatar/VariantSelector.h"

namespace zevrin::avatar {

/// A part of a character, by the name that settings have for it.
struct CharacterCustomizationModule {
  std::string name;  // none: that of the selector's object
  engine::Ref<VariantSelector> selector;
};
BOOST_DESCRIBE_STRUCT(CharacterCustomizationModule, (), (name, selector))

/// Dresses a character as settings say.
class CharacterCustomization : public engine::Component {
 public:
  engine::Ref<ScriptableSettings> characterSet;  // at the start
  std::vector<CharacterCustomizationModule> characterModules;

  void SetVariants(const engine::Ref<ScriptableSettings>& set);
  /// None when there is no such module.
  VariantSelector* TryGettingSelector(std::string_view moduleName) const;
  void SelectVariant(const std::string& moduleName, int n);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(CharacterCustomization, (),
                      (characterSet, characterModules, SetVariants, SelectVariant))

}  // namespace zevrin::avatar
