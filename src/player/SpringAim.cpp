/*
 * Keeps a second rotation that trails the target's, and turns the size of that gap into a smoothed
 * lead which is laid over the target's rotation in each frame.
 */
#include "player/SpringAim.h"

#include "engine/loop/Clock.h"

namespace zevrin::player {

using namespace engine;

namespace {

constexpr float kFarthestBehind = 80;  // degrees

}  // namespace

void SpringAim::WhenEnabled() {
  inertRotation_ = GetTransform().Rotation();
}

void SpringAim::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  const Quaternion target = targetTransform->Rotation();
  if (Angle(inertRotation_ * Vector3::forward, target * Vector3::forward) < kFarthestBehind) {
    const Vector3 ahead = EulerAngles(Inverse(inertRotation_) * target);
    const auto leadFor = [this](float angle) {
      // Euler angles may come as 350 for 10 degrees back: wrapped to -10, and times 0.1, that is a
      // lead of -1 degree.
      const float wrapped = DeltaAngle(0, angle);
      return std::max(-maxSpringAngle, std::min(maxSpringAngle, wrapped)) * angularVelocityModifier;
    };
    lead_ = Lerp(lead_, {leadFor(ahead.x), leadFor(ahead.y), 0}, rotationRate * seconds);
    // Moved after the lead is taken, which needs the gap as it was.
    inertRotation_ = Lerp(inertRotation_, target, inertiaRate * seconds);
  } else {
    // A little nearer, or it would hang there.
    inertRotation_ = RotateTowards(target, inertRotation_, kFarthestBehind - 0.1f);
  }
  GetTransform().SetRotation(target * Quaternion::Euler(lead_));
}

}  // namespace zevrin::player
