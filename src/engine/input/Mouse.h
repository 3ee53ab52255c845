#pragma once
#include "engine/input/InputDevice.h"

namespace engine {

enum class MouseButton { Left, Right, Middle, Back, Forward };

/// A pointer with buttons and a wheel. Places are pixels from the lower left corner of the screen.
/// `Input::Current<Mouse>()` may be none.
class Mouse : public InputDevice {
 public:
  static constexpr const char* kLayout = "Mouse";
  using InputDevice::InputDevice;

  Vector2 Position() const { return Get("position").Read<Vector2>(); }
  /// In this frame.
  Vector2 Delta() const { return Get("delta").Read<Vector2>(); }
  /// In this frame, in notches; up is positive.
  Vector2 Scroll() const { return Get("scroll").Read<Vector2>(); }
  const InputControl& Button(MouseButton button) const;

  void MoveTo(Vector2 position);
  /// The pointer is gone. Where it comes back is its place, but no motion.
  void Leave() { isAway_ = true; }
  /// A motion without a way to go, as of a locked pointer.
  void MoveBy(Vector2 delta) { Send("delta", delta); }
  void Turn(Vector2 notches) { Send("scroll", notches); }
  void Press(MouseButton button) { Send(Button(button), 1); }
  void Release(MouseButton button) { Send(Button(button), 0); }

 private:
  Vector2 last_;  // that was sent
  bool isAway_ = false;
};

}  // namespace engine
