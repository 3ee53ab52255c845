#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/InputValue.h"

namespace engine {

/// Names of controls, layouts and usages are plain English; their case does not matter.
bool SameName(std::string_view a, std::string_view b);

/// A control as a layout lists it. A Vector2 gets the parts x, y, up, down, left and right by
/// itself.
struct ControlLayout {
  std::string name;  // "trigger", "pose/position"
  InputKind kind = InputKind::Button;
  std::vector<std::string> usages = {};  // what it is for: "Submit", "GripButton"
  std::string otherName = "";
  bool isMotion = false;  // tells what happened since the last frame, and is zero in between
};

/// A kind of device and its controls. Bindings name it in angle brackets, and mean with it those
/// based on it too.
struct InputLayout {
  std::string name;
  std::string base = "";
  std::vector<ControlLayout> controls = {};

  /// Makes a kind of device known, or replaces it for devices that come later. There are Keyboard,
  /// Mouse, Pen, Touchscreen, Gamepad, Joystick, XRController, OculusTouchController, XRHandDevice,
  /// MetaAimHand, XRHMD and EyeGaze.
  static void Add(InputLayout layout);

  /// None when nobody has added it.
  static const InputLayout* Find(std::string_view name);
  /// Whether it is the other, or based on it.
  bool Is(std::string_view other) const;
};

}  // namespace engine
