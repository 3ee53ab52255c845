/*
 * Keeps the lists of microphones and cameras together with the player's choice, which is stored in
 * the preferences by device id. An update refills a list and then looks up the stored choice in
 * it. Setting a device tells the voice engine, if there is one, then stores the id and shows its
 * name. The variants that take an index check it and go on by id.
 */
#include "voice/AgoraDevicesManager.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/media/Microphone.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/Choices.h"

namespace zevrin::voice {
namespace {

/// It remains the current one while it isn't there.
void ShowChosen(DeviceList& list, const char* choice) {
  const auto id = engine::Preferences::Text(choice);
  const auto found = std::ranges::find(list.devices, id, &engine::VideoDevice::id);
  // Otherwise the former name stays, which is "default" at first.
  if (found != list.devices.end()) list.currentName = found->name;
}

void Choose(DeviceList& list, const char* choice, const std::string& id) {
  // Must come before ShowChosen, which reads the id back from the preferences. An id that isn't in
  // the list is stored all the same and shows once an update finds it.
  engine::Preferences::Set(choice, id);
  ShowChosen(list, choice);
}

const engine::VideoDevice* At(const DeviceList& list, int index, const char* kind) {
  const int count = static_cast<int>(list.devices.size());
  // With 3 devices, 0 to 2 are valid, while -1 and 3 give a warning and null. The pointer holds
  // only until the list is refilled.
  if (index >= 0 && index < count) return &list.devices[static_cast<std::size_t>(index)];
  engine::LogWarning(
      engine::Format("[AgoraDevicesManager] Can't change current {0} device to {1}! "
                     "Only {2} devices in the list",
                     kind, index, count));
  return nullptr;
}

}  // namespace

std::vector<std::string> DeviceList::Names() const {
  std::vector<std::string> names;
  for (const auto& device : devices) names.push_back(device.name);
  return names;
}

int DeviceList::CurrentIndex() const {
  const auto found = std::ranges::find(devices, currentName, &engine::VideoDevice::name);
  // Searches by name, so of two devices with the same name the first is reported.
  return found == devices.end() ? 0 : static_cast<int>(found - devices.begin());
}

const DeviceList& AgoraDevicesManager::UpdateAudioRecordingDevices() {
  AudioDevices.devices.clear();
  for (const auto& name : engine::Microphone::Devices()) {
    // Microphones are known by name alone, so the name serves as the id too.
    AudioDevices.devices.push_back({name, name});
  }
  ShowChosen(AudioDevices, choices::kMicrophone);
  return AudioDevices;
}

const DeviceList& AgoraDevicesManager::UpdateVideoDevices() {
  VideoDevices.devices = engine::VideoDevices::Cameras();
  ShowChosen(VideoDevices, choices::kCamera);
  return VideoDevices;
}

void AgoraDevicesManager::SetCurrentRecordingDevice(const std::string& id) {
  // Without an engine the choice is still stored and shown.
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) engine->SetRecordingDevice(id);
  Choose(AudioDevices, choices::kMicrophone, id);
}

void AgoraDevicesManager::SetCurrentVideoDevice(const std::string& id) {
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) engine->SetVideoDevice(id);
  Choose(VideoDevices, choices::kCamera, id);
}

void AgoraDevicesManager::SetCurrentRecordingDevice(int index) {
  const auto* device = At(AudioDevices, index, "audio recording");
  // The id is passed as a reference into the list itself; this holds because Choose changes
  // currentName but not the devices.
  if (device) SetCurrentRecordingDevice(device->id);
}

void AgoraDevicesManager::ChangeCurrentVideoDevice(int index) {
  if (const auto* device = At(VideoDevices, index, "video")) SetCurrentVideoDevice(device->id);
}

}  // namespace zevrin::voice
