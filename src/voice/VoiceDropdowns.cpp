/*
 * Fills four dropdowns and carries out what is chosen in them. The two for devices look their
 * lists up whenever they are enabled and pass the chosen index to the AgoraDevicesManager. The two
 * for sound settings list an enumeration once at the start, with the default of the
 * AgoraMainBehaviour chosen, and give the chosen value to the voice engine. In both cases an
 * option is known only by its position, so the order shown must be the order used for looking it
 * up.
 */
#include "voice/VoiceDropdowns.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "voice/AgoraDevicesManager.h"

namespace zevrin::voice {
namespace {

// The manager is sought on the object of the AgoraMainBehaviour. None when either is missing: then
// the device dropdowns stay as they are until they are enabled again, and choices do nothing.
AgoraDevicesManager* Manager() {
  auto* owner = AgoraMainBehaviour::instance.Get();
  return owner ? owner->Owner().Get<AgoraDevicesManager>() : nullptr;
}

void Show(engine::Dropdown& dropdown, const std::vector<std::string>& options, int chosen) {
  dropdown.ClearOptions();
  dropdown.AddOptions(options);
  dropdown.SetSilently(chosen);
}

template <class Choice>
void ShowAll(engine::Dropdown& dropdown, Choice chosen) {
  std::vector<std::string> options;
  int index = 0;
  // The size before adding is the position that the name is about to get. A value that has no name
  // leaves the first option chosen, and if two names share the value the later one is chosen.
  for (const auto& [name, value] : engine::EnumNames<Choice>()) {
    if (value == chosen) index = static_cast<int>(options.size());
    options.emplace_back(name);
  }
  Show(dropdown, options, index);
}

template <class Choice>
Choice ChoiceAt(int option) {
  // The option is a position in EnumNames() and not the value itself: if the values were 0, 1 and
  // 5, option 2 would give 5. It has to come from a dropdown that ShowAll() filled, since both go
  // through the names in the same order.
  return static_cast<Choice>(engine::EnumNames<Choice>()[static_cast<std::size_t>(option)].value);
}

/// The engine may refuse it.
void Report(int result, const char* what) {
  // Any result but 0 counts as a refusal. It is only logged; the dropdown goes on showing what was
  // chosen.
  if (result != 0) engine::LogError(engine::Format("{0} failed", what));
}

}  // namespace

void AgoraAudioDeviceSelector::WhenCreated() {
  // Subscribed here and not in WhenEnabled(), which may run many times and would add the handler
  // anew each time.
  dropdown->OnValueChanged.Add(this, &AgoraAudioDeviceSelector::Choose);
}

void AgoraAudioDeviceSelector::WhenEnabled() {
  auto* manager = Manager();
  if (!manager) return;
  // The lookup has to come first, as the names and the current index are read from the list that
  // it renews.
  manager->UpdateAudioRecordingDevices();
  Show(*dropdown, manager->AudioDevices.Names(), manager->AudioDevices.CurrentIndex());
}

void AgoraAudioDeviceSelector::Choose(int option) {
  if (auto* manager = Manager()) manager->ChangeCurrentRecordingDevice(option);
}

void AgoraVideoDeviceSelector::WhenCreated() {
  dropdown->OnValueChanged.Add(this, &AgoraVideoDeviceSelector::Choose);
}

void AgoraVideoDeviceSelector::WhenEnabled() {
  auto* manager = Manager();
  if (!manager) return;
  manager->UpdateVideoDevices();
  Show(*dropdown, manager->VideoDevices.Names(), manager->VideoDevices.CurrentIndex());
}

void AgoraVideoDeviceSelector::Choose(int option) {
  if (auto* manager = Manager()) manager->ChangeCurrentVideoDevice(option);
}

void AgoraAudioProfileDropdown::WhenStarted() {
  // This needs the AgoraMainBehaviour to exist by now. The dropdown is filled before Choose() is
  // subscribed, so that filling can't set a profile.
  ShowAll(*audioProfileDropdown, AgoraMainBehaviour::instance->defaultAudioProfile);
  audioProfileDropdown->OnValueChanged.Add(this, &AgoraAudioProfileDropdown::Choose);
}

void AgoraAudioProfileDropdown::Choose(int option) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  // A choice made while there is no engine isn't kept for later.
  if (!engine) return;
  Report(engine->SetAudioProfile(ChoiceAt<AUDIO_PROFILE_TYPE>(option)),
         "[AgoraAudioProfileDropdown] SetAudioProfile");
}

void AgoraAudioScenarioDropdown::WhenStarted() {
  // As with the profile, filling comes before subscribing, so the default is shown without being
  // set again.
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
