#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Dropdown.h"
#include "voice/AgoraDevicesManager.h"

namespace zevrin::voice {

/// A dropdown by which the player chooses a device. They are looked up each time it is shown.
class DeviceSelector : public engine::Component {
 public:
  engine::Ref<engine::Dropdown> dropdown;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  virtual const DeviceList& LookUp(AgoraDevicesManager& manager) = 0;
  virtual void Use(AgoraDevicesManager& manager, int index) = 0;
  void Choose(int option);
};
BOOST_DESCRIBE_STRUCT(DeviceSelector, (), (dropdown))

class AgoraAudioDeviceSelector : public DeviceSelector {
  const DeviceList& LookUp(AgoraDevicesManager& manager) override {
    return manager.UpdateAudioRecordingDevices();
  }
  void Use(AgoraDevicesManager& manager, int index) override {
    manager.ChangeCurrentRecordingDevice(index);
  }
};
BOOST_DESCRIBE_STRUCT(AgoraAudioDeviceSelector, (DeviceSelector), ())

class AgoraVideoDeviceSelector : public DeviceSelector {
  const DeviceList& LookUp(AgoraDevicesManager& manager) override {
    return manager.UpdateVideoDevices();
  }
  void Use(AgoraDevicesManager& manager, int index) override {
    manager.ChangeCurrentVideoDevice(index);
  }
};
BOOST_DESCRIBE_STRUCT(AgoraVideoDeviceSelector, (DeviceSelector), ())

}  // namespace zevrin::voice
