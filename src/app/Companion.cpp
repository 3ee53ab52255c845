/*
 * Smooths the way to a fixed offset from the leader, but follows at once when he moves too far
 * within one frame.
 */
#include "app/Companion.h"

#include "engine/loop/Clock.h"

namespace zevrin::app {

void Companion::WhenStarted() {
  led_ = leader->Position();
  // Along the world's axes: the leader's turning doesn't swing the object round him.
  beside_ = GetTransform().Position() - led_;
}

void Companion::EachFrameLate() {
  constexpr float kSeconds = 0.15f;
  constexpr float kFastest = 60;  // m/s, of somebody who falls
  const auto seconds = static_cast<float>(engine::Clock::Delta());
  const engine::Vector3 before = std::exchange(led_, leader->Position());
  // In a frame of 0.02 s, more than 1.2 m is a jump.
  if (Distance(before, led_) > kFastest * seconds) {
    // Else the speed from before the jump would carry on into the next smoothing.
    velocity_ = engine::Vector3::zero;
    return GetTransform().SetPosition(led_ + beside_);
  }
  GetTransform().SetPosition(engine::SmoothDamp(GetTransform().Position(), led_ + beside_,
                                                velocity_, kSeconds,
                                                std::numeric_limits<float>::infinity(), seconds));
}

}  // namespace zevrin::app
