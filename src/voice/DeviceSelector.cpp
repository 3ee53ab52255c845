/*
 * Fills a dropdown with the devices that a subclass looks up, and hands the chosen index back to
 * that subclass. Filling runs as a routine, since the component may be enabled before there is a
 * voice engine: it tries Manager() once a frame until it gets one.
 */
#include "voice/DeviceSelector.h"

namespace zevrin::voice {

void DeviceSelector::WhenCreated() {
  if (!dropdown) dropdown = Owner().Get<engine::Dropdown>();
  dropdown->OnValueChanged.Add(this, &DeviceSelector::Choose);
}

AgoraDevicesManager* DeviceSelector::Manager() const {
  const auto owner = agoraMainBehaviour ? agoraMainBehaviour : AgoraMainBehaviour::instance;
  return owner && AgoraMainBehaviour::RtcEngine() ? owner->devicesManager() : nullptr;
}

void DeviceSelector::UpdateDevices() {
  // Enabled twice while still waiting, it would otherwise have two routines that both fill the
  // dropdown.
  filling_.Stop();
  filling_ = StartRoutine(Fill());
}

engine::Routine DeviceSelector::Fill() {
  while (!Manager()) co_await engine::NextFrame();
  const DeviceList& list = LookUp(*Manager());
  dropdown->ClearOptions();
  dropdown->AddOptions(list.Names());
  dropdown->SetSilently(list.CurrentIndex());
}

void DeviceSelector::Choose(int option) {
  // The index is that of the list which LookUp() gave last, so options and devices must keep the
  // same order.
  if (auto* manager = Manager()) Use(*manager, option);
}

}  // namespace zevrin::voice
