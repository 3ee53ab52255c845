/*
 * Measures the head in the avatar's own space after each frame and moves the things by the change
 * of one smoothed offset, `lowered_`.
 */
#include "avatar/AboveHead.h"

#include <utility>

#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"

namespace zevrin::avatar {

float AboveHead::HeadHeight() const {
  const auto head = animator->Bone("Head");  // a loaded model may have none
  return head ? GetTransform().ToLocalPoint(head->Position()).y : standing_;
}

void AboveHead::EachFrameLate() {
  constexpr float kBowing = 0.25f;  // metres, that many he does in walking
  constexpr float kSpeed = 2;       // m/s
  const float lower = standing_ - HeadHeight();
  const float wanted = lower > kBowing ? lower : 0;
  const auto step = kSpeed * static_cast<float>(engine::Clock::Delta());
  const float before = std::exchange(lowered_, engine::MoveTowards(lowered_, wanted, step));
  if (lowered_ == before) return;
  for (const auto& thing : things) {
    if (!thing) continue;
    // Only the change is added, which keeps each thing's own offset: from 0 to 0.04 it goes down
    // by 0.04 m.
    thing->SetLocalPosition(thing->LocalPosition() + engine::Vector3::up * (before - lowered_));
  }
}

}  // namespace zevrin::avatar
