#pragma once
#include <string_view>

#include "engine/input/KeyCode.h"
#include "engine/math/Vector.h"

namespace engine {

/// The older way to ask for input: by key code, mouse button number (0 left, 1 right, 2 middle) or
/// name ("Jump", "Fire1", "Fire2", "Fire3", "Submit", "Cancel"), without devices or actions. With
/// no device nothing is held. Throws std::invalid_argument for an unknown name.
class LegacyInput {
 public:
  static bool IsHeld(KeyCode key);
  static bool WentDown(KeyCode key);  // in this frame
  static bool WentUp(KeyCode key);
  static bool IsHeld(int mouseButton);
  static bool WentDown(int mouseButton);
  static bool WentUp(int mouseButton);
  static bool IsHeld(std::string_view button);
  static bool WentDown(std::string_view button);
  static bool WentUp(std::string_view button);

  /// Any key or mouse button.
  static bool IsAnyHeld();
  static bool HasAnyGoneDown();

  /// "Horizontal" and "Vertical" from -1 to 1: arrow keys, A, D, W, S or a stick. Keys take a third
  /// of a second from rest to end; the raw axis jumps. "Mouse X", "Mouse Y" and "Mouse ScrollWheel"
  /// tell the motion of this frame, a tenth for each pixel or notch.
  static float Axis(std::string_view name);
  static float RawAxis(std::string_view name);

  static Vector2 MousePosition();
  static Vector2 MouseScroll();

  /// Whether the first finger counts as the mouse with its left button held. It does at first.
  static bool SimulatesMouseWithTouches();
  static void SimulateMouseWithTouches(bool simulate);

 private:
  friend class Input;
  static void Step();
};

}  // namespace engine
