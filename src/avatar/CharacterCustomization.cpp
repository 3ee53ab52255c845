/*
 * Looks up a number for each module in a settings object, under the module's name, and passes it
 * to the module's selector. Names left empty are filled in on creation, so the lookup at the start
 * can use them. Afterwards another set can be applied as a whole, or one module changed by its
 * name.
 */
#include "avatar/CharacterCustomization.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using namespace engine;

void CharacterCustomization::WhenCreated() {
  for (auto& [name, selector] : characterModules) {
    if (name.empty() && selector) name = selector->Owner().name;
  }
}

void CharacterCustomization::WhenStarted() {
  SetVariants(characterSet);
  LogInfo("CharacterCustomization Initialized", this);
}

void CharacterCustomization::SetVariants(const Ref<ScriptableSettings>& set) {
  for (const auto& module : characterModules) {
    if (const auto* choice = dynamic_cast<SharedInt*>(set->TryGetSettingObject(module.name))) {
      module.selector->SelectVariant(choice->Get());
    } else {
      // Reached when the setting is missing and when it isn't a SharedInt; the modules after it
      // still get theirs.
      LogError(
          "Cannot read setting for " + module.name + " from " + set->name + " (ScriptableSettings)",
          set.Get());
    }
  }
  LogInfo(Owner().name + " body variants has been set", this);
}

VariantSelector* CharacterCustomization::TryGettingSelector(std::string_view moduleName) const {
  const auto found =
      std::ranges::find(characterModules, moduleName, &CharacterCustomizationModule::name);
  // Where two modules share a name, the first one wins.
  return found == characterModules.end() ? nullptr : found->selector.Get();
}

void CharacterCustomization::SelectVariant(const std::string& moduleName, int n) {
  if (auto* selector = TryGettingSelector(moduleName)) return selector->SelectVariant(n);
  LogError("Couldn't find character module for " + moduleName, this);
}

}  // namespace zevrin::avatar
