#include "voice/AudioSettingDropdowns.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {
namespace {

template <class Choice>
void ShowAll(engine::Dropdown& dropdown, Choice chosen) {
  std::vector<std::string> options;
  int index = 0;
  for (const auto& [name, value] : engine::EnumNames<Choice>()) {
    if (value == chosen) index = static_cast<int>(options.size());
    options.emplace_back(name);
  }
  dropdown.ClearOptions();
  dropdown.AddOptions(options);
  dropdown.SetSilently(index);
}

template <class Choice>
Choice ChoiceAt(int option) {
  return static_cast<Choice>(engine::EnumNames<Choice>()[static_cast<std::size_t>(option)].value);
}

/// The engine may refuse it.
void Report(int result, const char* what) {
  if (result != 0) engine::LogError(engine::Format("{0} failed", what));
}

}  // namespace

void AgoraAudioProfileDropdown::WhenStarted() {
  ShowAll(*audioProfileDropdown, AgoraMainBehaviour::instance->defaultAudioProfile);
  audioProfileDropdown->OnValueChanged.Add(this, &AgoraAudioProfileDropdown::Choose);
}

void AgoraAudioProfileDropdown::Choose(int option) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!engine) return;
  Report(engine->SetAudioProfile(ChoiceAt<AUDIO_PROFILE_TYPE>(option)),
         "[AgoraAudioProfileDropdown] SetAudioProfile");
}

void AgoraAudioScenarioDropdown::WhenStarted() {
  ShowAll(*audioScenarioDropdown, AgoraMainBehaviour::instance->defaultAudioScenario);
  audioScenarioDropdown->OnValueChanged.Add(this, &AgoraAudioScenarioDropdown::Choose);
}

void AgoraAudioScenarioDropdown::Choose(int option) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!engine) return;
  Report(engine->SetAudioScenario(ChoiceAt<AUDIO_SCENARIO_TYPE>(option)),
         "[AgoraAudioScenarioDropdown] SetAudioScenario");
}

}  // namespace zevrin::voice
