#pragma once
#include <boost/describe/class.hpp>
#include <optional>

#include "engine/input/InputAction.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Listed.h"

namespace engine {

/// A hand in the world that does what a mouse does on the screen. It points along its object's
/// forward axis, at the ScreenBoard before all else. Its actions are enabled while it is.
class RayPointer : public Listed<RayPointer> {
 public:
  /// The `pointer` of a PointerEvent by the hand with number 0; the next has one less.
  static constexpr int kFirstPointer = -4;
  int Pointer() const { return kFirstPointer - number; }

  int number = 0;  // each hand has another
  Ref<InputAction> press, scroll;
  float notchesPerSecond = 8;  // of a wheel, with the stick all the way

  Ray GetRay() const;
  bool IsPressed() const;
  /// In this frame.
  bool WasPressed() const { return press && press->WasPerformed(); }
  /// In this frame.
  Vector2 Scroll() const;

  /// Where it meets something that can be pressed or used.
  const std::optional<Vector3>& Target() const { return target_; }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  friend class HandsOnScreen;
  std::optional<Vector3> target_;
};
BOOST_DESCRIBE_STRUCT(RayPointer, (), (number, press, scroll, notchesPerSecond))

}  // namespace engine
