#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Dropdown.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

/// A dropdown by which the player chooses a device. They are looked up each time it is shown.
class DeviceSelector : public engine::Component {
 public:
  engine::Ref<AgoraMainBehaviour> agoraMainBehaviour;  // none: the one that there is
  engine::Ref<engine::Dropdown> dropdown;              // none: that of its object

  /// Fills the dropdown, as soon as there is a voice engine.
  void UpdateDevices();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { UpdateDevices(); }

 private:
  virtual const DeviceList& LookUp(AgoraDevicesManager& manager) = 0;
  virtual void Use(AgoraDevicesManager& manager, int index) = 0;
  AgoraDevicesManager* Manager() const;
  engine::Routine Fill();
  void Choose(int option);

  engine::RunningRoutine filling_;
};
BOOST_DESCRIBE_STRUCT(DeviceSelector, (), (agoraMainBehaviour, dropdown, UpdateDevices))

class AgoraAudioDeviceSelector : public DeviceSelector {
  const DeviceList& LookUp(AgoraDevicesManager& manager) override {
    return manager.UpdateAudioRecordingDevices();
  }
  void Use(AgoraDevicesManager& manager, int index) override {
    manager.SetCurrentRecordingDevice(index);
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
