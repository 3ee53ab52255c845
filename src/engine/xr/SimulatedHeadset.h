#pragma once
#include <algorithm>

#include "engine/input/Input.h"
#include "engine/xr/XRManager.h"

namespace engine {

/// A headset with two controllers for a test to move. They are there while it runs.
class SimulatedHeadset : public OculusLoader {
 public:
  bool isPluggedIn = true;
  SystemHeadset kind = SystemHeadset::Meta_Quest_3;
  std::optional<std::vector<float>> refreshRates = std::vector<float>{72, 90, 120};
  float refreshRate = 0;  // as it was last set
  Ref<InputDevice> head, left, right;

  bool Initialize() override { return isPluggedIn; }
  void Start() override {
    head = &Input::Add("XRHMD");
    left = &Input::Add("XRController", {"LeftHand"});
    right = &Input::Add("XRController", {"RightHand"});
  }
  void Stop() override {
    for (const auto& device : {head, left, right}) {
      if (device) Input::Remove(*device);
    }
  }
  void Deinitialize() override { refreshRate = 0; }

  SystemHeadset GetSystemHeadsetType() const override { return kind; }
  std::optional<std::vector<float>> AvailableDisplayRefreshRates() const override {
    return refreshRates;
  }
  bool TrySetDisplayRefreshRate(float rate) override {
    if (!refreshRates || std::ranges::count(*refreshRates, rate) == 0) return false;
    refreshRate = rate;
    return true;
  }

  /// In the tracked space, from the next frame on.
  void Place(const Ref<InputDevice>& device, const Vector3& position,
             const Quaternion& rotation = Quaternion::identity) {
    device->Send("isTracked", true);
    device->Send(device == head ? "centerEyePosition" : "devicePosition", position);
    device->Send(device == head ? "centerEyeRotation" : "deviceRotation", rotation);
  }
};

}  // namespace engine
