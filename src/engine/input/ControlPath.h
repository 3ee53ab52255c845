#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/InputDevice.h"

namespace engine {

/// Names controls, present or not, as bindings do: "<Gamepad>/leftStick/up",
/// "<XRController>{RightHand}/{GripButton}", "<Touchscreen>/touch*/press", "*/{Submit}". The first
/// step means devices, by layout in angle brackets and usage in braces; the others mean controls by
/// name or usage. `*` stands for anything. Case does not matter.
class ControlPath {
 public:
  explicit ControlPath(std::string_view text);

  /// The layout that it names, or "".
  const std::string& Layout() const { return steps_.front().layout; }

  bool Matches(const InputDevice& device) const;
  /// All controls meant, device by device. No device, no control.
  std::vector<const InputControl*> Find(const std::vector<InputDevice*>& devices) const;

 private:
  struct Step {
    std::string layout;
    std::vector<std::string> usages;
    std::string name;
  };
  static Step ReadStep(std::string_view text);
  bool Matches(const InputControl& control) const;
  static bool Matches(const Step& step, std::string_view name, const InputControl* control);

  std::vector<Step> steps_;
};

}  // namespace engine
