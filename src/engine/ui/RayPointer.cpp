/*
 * Turns its object's forward axis and two input actions into a pointer's ray, press state and
 * wheel notches.
 */
#include "engine/ui/RayPointer.h"

#include "engine/loop/Clock.h"
#include "engine/scene/Transform.h"

namespace engine {

void RayPointer::WhenEnabled() {
  if (press) press->Enable();
  if (scroll) scroll->Enable();
}

void RayPointer::WhenDisabled() {
  target_.reset();
}

Ray RayPointer::GetRay() const {
  return {GetTransform().Position(), GetTransform().Forward()};
}

bool RayPointer::IsPressed() const {
  return press &&
         (press->Phase() == ActionPhase::Started || press->Phase() == ActionPhase::Performed);
}

Vector2 RayPointer::Scroll() const {
  constexpr float kAtRest = 0.2f;
  const Vector2 stick = scroll ? scroll->Read<Vector2>() : Vector2::zero;
  // Below a fifth of its way the stick counts as resting. Beyond that, 8 notches a second over a
  // frame of 0.01 s give 0.08.
  if (Length(stick) < kAtRest) return {};
  return stick * notchesPerSecond * static_cast<float>(Clock::UnscaledDelta());
}

}  // namespace engine
