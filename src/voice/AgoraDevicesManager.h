#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/media/VideoDevices.h"
#include "engine/scene/Component.h"

namespace zevrin::voice {

/// The microphones, or the cameras, of this machine.
struct DeviceList {
  std::vector<engine::VideoDevice> devices;  // when last looked up
  std::string currentName = "default";

  std::vector<std::string> Names() const;
  int CurrentIndex() const;  // 0 if it isn't there
};

/// Tells which microphones and cameras there are, and chooses among them. Sits beside the owner of
/// the voice engine.
class AgoraDevicesManager : public engine::Component {
 public:
  DeviceList AudioDevices, VideoDevices;

  /// Look them up anew.
  const DeviceList& UpdateAudioRecordingDevices();
  const DeviceList& UpdateVideoDevices();

  void SetCurrentRecordingDevice(const std::string& id);
  void SetCurrentVideoDevice(const std::string& id);
  /// By their place in the lists, as a dropdown tells it.
  void SetCurrentRecordingDevice(int index);
  void ChangeCurrentVideoDevice(int index);
};
BOOST_DESCRIBE_STRUCT(AgoraDevicesManager, (),
                      ((void(const std::string&))SetCurrentRecordingDevice,
                       (void(int))SetCurrentRecordingDevice, SetCurrentVideoDevice,
                       ChangeCurrentVideoDevice))

}  // namespace zevrin::voice
