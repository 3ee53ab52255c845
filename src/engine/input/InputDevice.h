#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/input/InputLayout.h"

namespace engine {

class InputDevice;

/// A button, stick or sensor of a device, as it stands in this frame.
class InputControl {
 public:
  /// Below the device: "leftStick/up".
  const std::string& Name() const { return layout_.name; }
  InputKind Kind() const { return layout_.kind; }
  /// Tells what happened since the last frame, as a mouse does; not where it is held, as a stick.
  bool IsMotion() const { return layout_.isMotion; }
  InputDevice& Device() const { return *device_; }

  const InputValue& Value() const { return value_; }
  template <class T>
  T Read() const {
    return value_.As<T>();
  }

  /// Held; and whether that began or ended in this frame. Both may be so.
  bool IsPressed() const { return isPressed_; }
  bool WasPressed() const;
  bool WasReleased() const;
  bool HasChanged() const;
  /// By number of the update.
  std::int64_t LastChange() const { return changed_; }

 private:
  friend class InputDevice;
  friend class ControlPath;
  friend class Input;

  bool Store(const InputValue& value);

  ControlLayout layout_;
  InputDevice* device_ = nullptr;
  InputControl* vector_ = nullptr;  // whose part this is
  bool hasParts_ = false;           // they follow it in the device's list
  InputValue value_;
  bool isPressed_ = false;
  std::int64_t pressed_ = 0, released_ = 0, changed_ = 0;
};

/// Something that a person moves: a keyboard, a gamepad, a headset's controller. What it is sent
/// counts from the next update on, in the order of sending. The system's own devices are sent what
/// people do; tests and scripts may send to any.
class InputDevice : public Object {
 public:
  InputDevice(const InputLayout& layout, std::vector<std::string> usages);

  const InputLayout& Layout() const { return layout_; }
  /// What tells it from its twin: "LeftHand", "RightHand".
  const std::vector<std::string>& Usages() const { return usages_; }
  bool HasUsage(std::string_view usage) const;

  const std::vector<InputControl>& Controls() const { return controls_; }
  /// By name, whatever its case; none when there is none. Get() throws std::invalid_argument.
  const InputControl* Find(std::string_view control) const;
  const InputControl& Get(std::string_view control) const;

  void Send(std::string_view control, const InputValue& value) { Send(Get(control), value); }
  void Send(const InputControl& control, const InputValue& value);

  std::string Describe() const override { return layout_.name; }

 protected:
  friend class Input;
  ~InputDevice() override = default;

  /// An update begins, before anything that was sent counts.
  virtual void WhenUpdated() {}
  /// Whether this must wait for the next update, and with it all that was sent later.
  virtual bool MustWait(const InputControl&, const InputValue&) const { return false; }

 private:
  void AddControl(const ControlLayout& layout);
  void Apply(InputControl& control, const InputValue& value);

  InputLayout layout_;
  std::vector<std::string> usages_;
  std::vector<InputControl> controls_;  // never grows after construction
  std::int64_t lastUsed_ = 0;
};

}  // namespace engine
