/*
 * Keeps one process-wide list of devices and a queue of the values sent to them, and moves both
 * forward once a frame. Sending only queues; the update raises its number, lets devices refresh
 * themselves, applies the queue, ends motions without news, and then steps the actions and the
 * legacy input. The number comes first because presses, releases and changes are recognised by the
 * update that stored them. A value that would hide an earlier one stays queued for the next
 * update.
 */
#include "engine/input/Input.h"

#include <mutex>
#include <set>
#include <stdexcept>

#include "engine/input/InputAsset.h"
#include "engine/input/Keyboard.h"
#include "engine/input/LegacyInput.h"
#include "engine/input/Mouse.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Frame.h"

namespace engine {
namespace {

struct Sent {
  Ref<InputDevice> device;
  const InputControl* control;
  InputValue value;
};

struct State {
  std::vector<InputDevice*> devices;
  std::vector<Sent> queue;
  std::int64_t update = 1;
};

State& Shared() {
  static auto* state = new State;
  return *state;
}

InputDevice* Make(const InputLayout& layout, std::vector<std::string> usages) {
  if (layout.Is(Keyboard::kLayout)) return new Keyboard(layout, std::move(usages));
  if (layout.Is(Mouse::kLayout)) return new Mouse(layout, std::move(usages));
  if (layout.Is(Touchscreen::kLayout)) return new Touchscreen(layout, std::move(usages));
  return new InputDevice(layout, std::move(usages));
}

/// Which moves none of its controls.
bool IsTypedWith(const InputDevice& device) {
  const auto* keyboard = dynamic_cast<const Keyboard*>(&device);
  return keyboard && !keyboard->Strokes().empty();
}

}  // namespace

InputDevice& Input::Add(std::string_view name, std::vector<std::string> usages) {
  JoinFrame();
  const InputLayout* layout = InputLayout::Find(name);
  if (!layout) throw std::invalid_argument("There are no devices of the kind " + std::string(name));
  InputDevice* device = Make(*layout, std::move(usages));
  Shared().devices.push_back(device);
  // Actions look for their controls first, so that listeners of DevicesChanged() find them
  // connected to the new device.
  InputAsset::WhenDevicesChanged();
  DevicesChanged().Raise();
  return *device;
}

void Input::Remove(InputDevice& device) {
  if (std::erase(Shared().devices, &device) == 0) return;
  std::erase_if(Shared().queue, [&](const Sent& sent) { return sent.device == &device; });
  // An action driven by this device is cancelled below, and InputAction::Tell() still asks the
  // driver's control about itself then, so the memory has to last that long.
  const Hold memory(&device);
  Expire(&device);
  InputAsset::WhenDevicesChanged();
  DevicesChanged().Raise();
}

const std::vector<InputDevice*>& Input::Devices() {
  return Shared().devices;
}

Notice<>& Input::DevicesChanged() {
  static auto* notice = new Notice<>("When input devices changed");
  return *notice;
}
void Input::JoinFrame() {
  static std::once_flag once;
  std::call_once(once, [] { Frame::RunFirst(Update); });
}

Notice<>& Input::BeforeUpdate() {
  JoinFrame();
  static auto* notice = new Notice<>("Before an input update");
  return *notice;
}
std::int64_t Input::UpdateNumber() {
  return Shared().update;
}

InputDevice* Input::Current(std::string_view layout) {
  InputDevice* current = nullptr;
  for (InputDevice* device : Devices()) {
    // With >= a tie goes to the device added later: of two whose lastUsed_ is 7, the second wins.
    const bool isLater = !current || device->lastUsed_ >= current->lastUsed_;
    if (isLater && device->Layout().Is(layout)) current = device;
  }
  return current;
}

void Input::Queue(const InputControl& control, const InputValue& value) {
  auto& queue = Shared().queue;
  if (control.layout_.isMotion) {
    // Motions of one frame are one motion.
    const auto before = std::ranges::find(queue, &control, &Sent::control);
    // Apply() replaces a value and does not add to it, so (3, 0) followed by (2, 1) has to become
    // one entry of (5, 1).
    if (before != queue.end()) {
      before->value = before->value.As<Vector2>() + value.As<Vector2>();
      return;
    }
  }
  queue.push_back({&control.Device(), &control, value});
}

void Input::Update() {
  const HoldAll memory;
  ++Shared().update;
  BeforeUpdate().Raise();
  for (InputDevice* device : Devices()) {
    device->WhenUpdated();
    if (IsTypedWith(*device)) device->lastUsed_ = UpdateNumber();
  }
  ApplyQueue();
  EndMotions();
  InputAsset::StepAll();
  LegacyInput::Step();
}

/// However long a frame takes, a key that was tapped is seen to be down, a click stays where it was
/// made, and two are two.
static bool BelongsToNextUpdate(const InputControl& control, const InputValue& value) {
  if (dynamic_cast<const Keyboard*>(&control.Device())) {
    return control.WasPressed() && value == InputValue();
  }
  const auto* mouse = dynamic_cast<const Mouse*>(&control.Device());
  if (!mouse) return false;
  // Of press, release, press within one frame, the first two apply now and the second press waits.
  if (control.Kind() == InputKind::Button) return control.WasPressed() && value != InputValue();
  const auto wasReleased = [mouse](MouseButton button) {
    return mouse->Button(button).WasReleased();
  };
  return control.Name() == "position" &&
         (wasReleased(MouseButton::Left) || wasReleased(MouseButton::Right) ||
          wasReleased(MouseButton::Middle));
}

void Input::ApplyQueue() {
  std::set<InputDevice*> waiting;
  std::vector<Sent> later;
  // Taking the queue out leaves an empty one for what listeners send meanwhile. The entries held
  // back go in front of those at the end, which keeps the order.
  for (const Sent& sent : std::exchange(Shared().queue, {})) {
    InputDevice* device = sent.device.Get();
    if (!device) continue;
    // Once one value of a device waits, its later ones wait too, or they would overtake it. Other
    // devices go on.
    if (waiting.contains(device) || device->MustWait(*sent.control, sent.value) ||
        BelongsToNextUpdate(*sent.control, sent.value)) {
      waiting.insert(device);
      later.push_back(sent);
    } else {
      device->Apply(const_cast<InputControl&>(*sent.control), sent.value);
    }
  }
  auto& queue = Shared().queue;
  queue.insert(queue.begin(), later.begin(), later.end());
}

void Input::EndMotions() {
  // Walks a copy, because Apply() reaches listeners that may add or remove devices.
  for (InputDevice* device : std::vector(Devices())) {
    for (auto& control : device->controls_) {
      // A motion of (5, 1) applied in update 8 has changed in 8 and stays; in update 9, without
      // news, it goes to zero.
      const bool isOver = control.layout_.isMotion && !control.HasChanged();
      if (isOver && control.value_ != InputValue()) device->Apply(control, InputValue());
    }
  }
}

}  // namespace engine
