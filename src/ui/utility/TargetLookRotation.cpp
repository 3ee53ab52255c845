/*
 * Turns an object towards its target, or away from it, in the early or the late pass of the frame
 * as lateUpdate says. A missing target is replaced by the main camera or ends the work with a
 * warning.
 */
#include "ui/utility/TargetLookRotation.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/ui/Camera.h"

namespace zevrin::ui::utility {

using engine::Quaternion, engine::Transform;

void TargetLookRotation::FindMainCamera() {
  const engine::Camera* camera = engine::Camera::Main();
  target = camera ? &camera->GetTransform() : nullptr;
}

void TargetLookRotation::EachFrame() {
  if (!lateUpdate) Look();
}
void TargetLookRotation::EachFrameLate() {
  if (lateUpdate) Look();
}

void TargetLookRotation::Look() {
  if (!target && !findMainCamera) {
    engine::LogWarning(Describe() + " lost target. Disabled", this);
    return SetEnabled(false);
  }
  if (findMainCamera && !HasTarget()) FindMainCamera();
  // There may be no main camera yet; the next frame tries again.
  if (!target) return;
  Transform& own = GetTransform();
  const engine::Vector3 direction = Normalized(target->Position() - own.Position());
  const auto facing = Quaternion::LookRotation(lookAway ? -direction : direction, target->Up());
  // At speed 1 and 0.02 s a frame, Lerp gets a share of 0.02.
  const float share = static_cast<float>(engine::Clock::Delta()) * speed;
  own.SetRotation(useLerp ? Lerp(own.Rotation(), facing, share) : facing);
}

}  // namespace zevrin::ui::utility
