#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/InputDevice.h"
#include "engine/platform/Notice.h"

namespace engine {

/// All devices, present or played, and the step of the frame that moves them. It comes first in the
/// frame, so that physics steps and frame steps see the same.
class Input {
 public:
  /// A new device of a layout. Throws std::invalid_argument for an unknown one.
  static InputDevice& Add(std::string_view layout, std::vector<std::string> usages = {});
  /// Keyboard, Mouse or Touchscreen.
  template <class Device>
  static Device& Add() {
    return dynamic_cast<Device&>(Add(Device::kLayout));
  }
  static void Remove(InputDevice& device);

  static const std::vector<InputDevice*>& Devices();
  static Notice<>& DevicesChanged();

  /// The one of a kind that was used last; none when there is none.
  static InputDevice* Current(std::string_view layout);
  template <class Device>
  static Device* Current() {
    return dynamic_cast<Device*>(Current(Device::kLayout));
  }

  /// An update begins; what is sent to devices now still counts in it.
  static Notice<>& BeforeUpdate();
  /// Counts the updates, from 1.
  static std::int64_t UpdateNumber();

 private:
  friend class InputDevice;
  static void Queue(const InputControl& control, const InputValue& value);
  static void JoinFrame();
  static void Update();
  static void ApplyQueue();
  static void EndMotions();
};

}  // namespace engine
