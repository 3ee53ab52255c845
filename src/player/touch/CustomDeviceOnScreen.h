#pragma once
#include <cstdint>
#include <optional>

#include "engine/input/InputDevice.h"

namespace zevrin::player::touch {

struct CustomDeviceOnScreenState {
  static constexpr char kFormat[] = "CDOS";

  std::uint16_t buttons = 0;  // the lowest three bits
  std::uint8_t x = 127, y = 127;
};

/// The program's own kind of input device, with three buttons and a stick. While there is a
/// keyboard, the first button follows `customButton1`, the others the keys 2 and 3.
class CustomDeviceOnScreen {
 public:
  static constexpr const char* kLayout = "CustomDeviceOnScreen";
  inline static bool customButton1 = false;

  /// From now on Input::Add() knows the kind.
  static void RegisterLayout();
  /// The one that was used last.
  static std::optional<CustomDeviceOnScreen> current();

  explicit CustomDeviceOnScreen(engine::InputDevice& device) : device_(&device) {}

  const engine::InputControl& firstButton() const { return device_->Get("firstButton"); }
  const engine::InputControl& secondButton() const { return device_->Get("secondButton"); }
  const engine::InputControl& thirdButton() const { return device_->Get("thirdButton"); }
  const engine::InputControl& stick() const { return device_->Get("stick"); }

  /// Counts from the next update on.
  void Queue(const CustomDeviceOnScreenState& state) const;

 private:
  engine::Ref<engine::InputDevice> device_;
};

}  // namespace zevrin::player::touch
