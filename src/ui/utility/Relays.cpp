/*
 * Turns engine signals, such as a loaded scene, another language, a renderer's visibility or a
 * key, into the components' own events. The scene and language signals come from global sources,
 * so what is added on enabling is removed again on disabling.
 */
#include "ui/utility/Relays.h"

#include "engine/core/Console.h"
#include "engine/input/LegacyInput.h"
#include "engine/platform/Device.h"
#include "engine/platform/Locales.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "engine/view/Renderer.h"

namespace zevrin::ui::utility {

using engine::LogInfo, engine::Ref, engine::Renderer;

void OnSceneLoadedBehaviour::WhenEnabled() {
  engine::Scenes::OnLoaded().Add(this, &OnSceneLoadedBehaviour::Tell);
}
void OnSceneLoadedBehaviour::WhenDisabled() {
  engine::Scenes::OnLoaded().Remove(this, &OnSceneLoadedBehaviour::Tell);
}

void OnSceneLoadedBehaviour::Tell(engine::Scene scene, engine::LoadMode mode) {
  LogInfo("OnSceneLoaded: " + scene.Name() + " mode: " + engine::ToText(mode), this);
  onSceneLoaded.Raise(scene.Name());
}

// Subscribes to the renderers present at the start. The closing Look covers those that are in view
// already.
void VisibilityTrigger::WhenStarted() {
  for (Renderer* renderer : Owner().GetAll<Renderer>()) {
    renderer->OnVisibilityChanged.Add(this, &VisibilityTrigger::Look);
  }
  Look();
}

void VisibilityTrigger::Look() {
  const bool isVisible = std::ranges::any_of(Owner().GetAll<Renderer>(), &Renderer::IsVisible);
  // Only a change of the whole is told: when the second of two renderers comes into view, nothing
  // is raised. An object out of view at the start is silent too, as isVisible_ begins as false.
  if (std::exchange(isVisible_, isVisible) == isVisible) return;
  (isVisible ? onBecameVisible : onBecameInvisible).Raise();
}

void OnLanguageEvent::WhenEnabled() {
  // A lambda can't be compared, so the number that Add returns is what Remove needs later.
  listener_ = engine::Locales::Changed().Add([this] { onChange.Raise(); });
}

void OnLanguageEvent::WhenDisabled() {
  engine::Locales::Changed().Remove(listener_);
}

void ButtonExt::Invoke() {
  Ref<engine::Button>(Owner().Get<engine::Button>())->OnClick.Raise();
}

void ToggleOnEnable::WhenEnabled() {
  const Ref<engine::Toggle> toggle = Owner().Get<engine::Toggle>();
  toggle->OnValueChanged.Raise(toggle->IsOn());
}

void ToggleBehaviour::EachFrame() {
  if (engine::Device::IsMobile() || !engine::LegacyInput::WentDown(keyCode)) return;
  state = !state;
  onToggle.Raise(state);
}

void StringCustomLocalization::WhenEnabled() {
  const std::string mark = "[StringCustomLocalization] ";
  const std::string identifier = engine::Locales::Selected().Identifier();
  LogInfo(mark + "currentLocale.Identifier:" + identifier, this);
  for (const auto& [key, value] : stringPairs) {
    // Order decides, and case counts: for "English(en)", "Eng" listed before "English" wins. An
    // empty key fits every identifier.
    if (!identifier.starts_with(key)) continue;
    LogInfo(mark + key + "=" + value, this);
    return onStringLocalized.Raise(value);
  }
  engine::LogWarning(mark + "Not found key for " + identifier, this);
}

}  // namespace zevrin::ui::utility
