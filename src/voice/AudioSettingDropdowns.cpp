/*
 * Fills a dropdown with the names of an enumeration and applies what is picked to the running
 * engine. Setting holds all that differs between profile and scenario, so both components only
 * forward to their constant. A pick reaches Choose as a position in the list, ValueAt turns it
 * into the enumeration's value, and Set checks, applies and saves that. The public setters enter
 * this path with a value, not a position.
 */
#include "voice/AudioSettingDropdowns.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/Choices.h"

namespace zevrin::voice {
namespace {

/// What one of the dropdowns chooses, and what its lines call that.
template <class Choice>
struct Setting {
  const char* title;
  const char* field;
  const char* operation;
  const char* index;
  const char* key;
  // The field of AgoraMainBehaviour whose value is shown as chosen when the list is filled.
  Choice AgoraMainBehaviour::*atFirst;
  int (rtc::RtcEngineEx::*set)(Choice);

  /// False when there is no dropdown.
  bool ShowAll(engine::Ref<engine::Dropdown>& dropdown, const engine::Component& user) const {
    if (!dropdown) dropdown = user.Owner().Get<engine::Dropdown>();
    if (!dropdown) {
      engine::LogError(engine::Format("{0} {1} is null", title, field), &user);
      return false;
    }
    const auto* owner = AgoraMainBehaviour::instance.Get();
    std::vector<std::string> options;
    int chosen = 0;
    for (const auto& [name, value] : engine::EnumNames<Choice>()) {
      // The size before the name is added is the position it will get. Without an
      // AgoraMainBehaviour the first option is shown.
      if (owner && value == owner->*atFirst) chosen = static_cast<int>(options.size());
      options.emplace_back(name);
    }
    dropdown->ClearOptions();
    dropdown->AddOptions(options);
    dropdown->SetSilently(chosen);
    return true;
  }

  // Positions and values need not agree: if the values were 0, 1 and 3, option 2 would give 3.
  // Past the end it gives -1, which Set refuses unless an entry has that value.
  int ValueAt(int option) const {
    const auto& all = engine::EnumNames<Choice>();
    return option < std::ssize(all) ? static_cast<int>(all[option].value) : -1;
  }

  void Set(int value) const {
    const auto isIt = [&](const auto& each) { return each.value == value; };
    // The value comes in as a plain number, so it has to be one of the enumeration's before it is
    // cast.
    if (std::ranges::none_of(engine::EnumNames<Choice>(), isIt)) {
      return engine::LogError(
          engine::Format("{0} {1} invalid {2} {3}", title, operation, index, value));
    }
    const auto choice = static_cast<Choice>(value);
    engine::LogInfo(engine::Format("{0} {1} {2}", title, operation, choice));
    // This local doesn't get in the way of engine::Preferences below, since a name before :: is
    // looked up only among namespaces and types.
    auto* engine = AgoraMainBehaviour::RtcEngine();
    // The engine's 0 means success. Only then is the choice saved, so one that was refused, or
    // made without an engine, isn't remembered.
    if (engine && (engine->*set)(choice) == 0) {
      engine::Preferences::Set(key, engine::ToText(choice));
      engine::LogInfo(engine::Format("{0} {1} success", title, operation));
    } else {
      engine::LogError(engine::Format("{0} {1} failed", title, operation));
    }
  }
};

constexpr Setting<rtc::AUDIO_PROFILE_TYPE> kProfile{
    .title = "[AgoraAudioProfileDropdown]",
    .field = "audioProfileDropdown",
    .operation = "SetAudioProfile",
    .index = "profileIndex",
    .key = choices::kProfile,
    .atFirst = &AgoraMainBehaviour::defaultAudioProfile,
    .set = &rtc::RtcEngineEx::SetAudioProfile};
constexpr Setting<rtc::AUDIO_SCENARIO_TYPE> kScenario{
    .title = "[AgoraAudioScenarioDropdown]",
    .field = "audioScenarioDropdown",
    .operation = "SetAudioScenario",
    .index = "scenarioIndex",
    .key = choices::kScenario,
    .atFirst = &AgoraMainBehaviour::defaultAudioScenario,
    .set = &rtc::RtcEngineEx::SetAudioScenario};

}  // namespace

void AgoraAudioProfileDropdown::WhenStarted() {
  if (!kProfile.ShowAll(audioProfileDropdown, *this)) return;
  // Added after the list is filled, so that filling it can't call Choose.
  audioProfileDropdown->OnValueChanged.Add(this, &AgoraAudioProfileDropdown::Choose);
}

void AgoraAudioProfileDropdown::Choose(int option) {
  SetAudioProfile(kProfile.ValueAt(option));
}

void AgoraAudioProfileDropdown::SetAudioProfile(int value) {
  kProfile.Set(value);
}

void AgoraAudioScenarioDropdown::WhenStarted() {
  if (!kScenario.ShowAll(audioScenarioDropdown, *this)) return;
  audioScenarioDropdown->OnValueChanged.Add(this, &AgoraAudioScenarioDropdown::Choose);
}

void AgoraAudioScenarioDropdown::Choose(int option) {
  SetAudioScenario(kScenario.ValueAt(option));
}

void AgoraAudioScenarioDropdown::SetAudioScenario(int value) {
  kScenario.Set(value);
}

}  // namespace zevrin::voice
