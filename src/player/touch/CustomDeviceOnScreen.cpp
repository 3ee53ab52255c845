/*
 * Registers a device layout with three buttons and a stick and feeds such devices from the
 * keyboard before each input update. The state travels as packed bits and bytes, and Queue()
 * unpacks it into the single controls.
 */
#include "player/touch/CustomDeviceOnScreen.h"

#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"

namespace zevrin::player::touch {

using namespace engine;

namespace {

void FollowKeyboard() {
  for (InputDevice* device : Input::Devices()) {
    if (!device->Layout().Is(CustomDeviceOnScreen::kLayout)) continue;
    const auto* keyboard = Input::Current<Keyboard>();
    // Without a keyboard nothing is sent, so the devices keep the state they got from elsewhere.
    if (!keyboard) return;
    // The shift binds tighter than the bitwise or, so key 2 lands in bit 1 and key 3 in bit 2:
    // both together without the first button make 6.
    const int buttons = CustomDeviceOnScreen::customButton1 |
                        keyboard->IsPressed(Key::Digit2) << 1 |
                        keyboard->IsPressed(Key::Digit3) << 2;
    // x and y keep their default of 127, so the stick is sent to its middle as well.
    CustomDeviceOnScreen(*device).Queue({.buttons = static_cast<std::uint16_t>(buttons)});
  }
}

/// From -1 to 1.
float Axis(std::uint8_t value) {
  // 0 gives -1 and 255 gives 1. No byte hits the middle exactly: 127 gives about -0.004.
  return value / 255.0f * 2 - 1;
}

}  // namespace

void CustomDeviceOnScreen::RegisterLayout() {
  // A second call has to end here, or FollowKeyboard would run twice before each update.
  if (InputLayout::Find(kLayout)) return;
  InputLayout::Add(
      {.name = kLayout,
       .controls = {
           {"firstButton"}, {"secondButton"}, {"thirdButton"}, {"stick", InputKind::Vector2}}});
  Input::BeforeUpdate().Add(FollowKeyboard);
}

std::optional<CustomDeviceOnScreen> CustomDeviceOnScreen::current() {
  InputDevice* device = Input::Current(kLayout);
  return device ? std::optional(CustomDeviceOnScreen(*device)) : std::nullopt;
}

void CustomDeviceOnScreen::Queue(const CustomDeviceOnScreenState& state) const {
  device_->Send(firstButton(), (state.buttons & 1) != 0);
  device_->Send(secondButton(), (state.buttons & 2) != 0);
  device_->Send(thirdButton(), (state.buttons & 4) != 0);
  device_->Send(stick(), Vector2{Axis(state.x), Axis(state.y)});
}

}  // namespace zevrin::player::touch
