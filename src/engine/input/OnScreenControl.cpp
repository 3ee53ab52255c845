/*
 * Finds the control that a path names on a device marked with a usage of its own, and sends values
 * to it. The path is resolved anew for each value, so no pointer to a device is kept between
 * calls.
 */
#include "engine/input/OnScreenControl.h"

#include "engine/core/Console.h"
#include "engine/input/ControlPath.h"
#include "engine/input/Input.h"

namespace engine {
namespace {

constexpr const char* kUsage = "OnScreen";

// Components whose paths match the same device share it, and the first to ask adds it. Null if
// there is no layout of that name.
InputDevice* DeviceOf(const ControlPath& path) {
  for (InputDevice* device : Input::Devices()) {
    if (device->HasUsage(kUsage) && path.Matches(*device)) return device;
  }
  return InputLayout::Find(path.Layout()) ? &Input::Add(path.Layout(), {kUsage}) : nullptr;
}

}  // namespace

const InputControl* OnScreenControl::FindControl() const {
  const ControlPath path(controlPath);
  InputDevice* device = DeviceOf(path);
  const auto controls = device ? path.Find({device}) : std::vector<const InputControl*>();
  return controls.empty() ? nullptr : controls.front();
}

void OnScreenControl::SendValue(const InputValue& value) {
  if (!IsActiveAndEnabled()) return;
  if (const InputControl* control = FindControl()) {
    control->Device().Send(*control, value);
  } else {
    LogWarning("There is no input control \"" + controlPath + '"', this);
  }
}

void OnScreenControl::WhenDisabled() {
  if (controlPath.empty()) return;
  if (const InputControl* control = FindControl()) control->Device().Send(*control, {});
}

}  // namespace engine
