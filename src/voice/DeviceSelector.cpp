#include "voice/DeviceSelector.h"

#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {
namespace {

AgoraDevicesManager* Manager() {
  auto* owner = AgoraMainBehaviour::instance.Get();
  return owner ? owner->Owner().Get<AgoraDevicesManager>() : nullptr;
}

}  // namespace

void DeviceSelector::WhenCreated() {
  dropdown->OnValueChanged.Add(this, &DeviceSelector::Choose);
}

void DeviceSelector::WhenEnabled() {
  auto* manager = Manager();
  if (!manager) return;
  const DeviceList& list = LookUp(*manager);
  dropdown->ClearOptions();
  dropdown->AddOptions(list.Names());
  dropdown->SetSilently(list.CurrentIndex());
}

void DeviceSelector::Choose(int option) {
  if (auto* manager = Manager()) Use(*manager, option);
}

}  // namespace zevrin::voice
