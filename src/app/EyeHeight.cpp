#include "app/EyeHeight.h"

#include <algorithm>
#include <cmath>

namespace zevrin::app {

using player::SittingMode;

namespace {

/// Of a built-in avatar's head above its feet, in metres, while it keeps still.
float HeadHeight(std::optional<SittingMode> sits) {
  if (!sits) return 1.48f;
  switch (*sits) {
    case SittingMode::SittingOnChair:
      return 1.1f;
    case SittingMode::Levitating:
      return 1.17f;
    case SittingMode::Laying:
      return 0.12f;
    default:
      return 0.68f;
  }
}

}  // namespace

float EyeHeight::Lift(float eyes, std::optional<SittingMode> sits, float size, float seconds) {
  constexpr float kOtherModel = 0.01f;
  chosenFor_ += seconds;
  if (!choice_ || choice_->sits != sits || std::abs(choice_->size - size) > kOtherModel ||
      HasChanged(eyes, seconds)) {
    // Who stands below his avatar's head would look out of its shoulders.
    const float lift = HeadHeight(sits) * size - eyes;
    choice_ = {eyes, sits, size, sits ? lift : std::max(lift, 0.0f)};
    otherFor_ = chosenFor_ = 0;
  }
  return choice_->lift;
}

/// Whoever gets up would be a giant for as long as that isn't noticed. Whoever gets lower may only
/// kneel, and wants to see from there, but not if he has just sat down in the world: then he does
/// so in his room, too.
bool EyeHeight::HasChanged(float eyes, float seconds) {
  constexpr float kHigher = 0.1f, kLower = 0.25f;                       // metres
  constexpr float kHigherFor = 1, kLowerFor = 10, kSittingDownFor = 3;  // seconds
  const float risen = eyes - choice_->eyes;
  otherFor_ = risen > kHigher || risen < -kLower ? otherFor_ + seconds : 0;
  const bool isSittingDown = choice_->sits && chosenFor_ - otherFor_ < kSittingDownFor;
  return otherFor_ > (risen > 0 || isSittingDown ? kHigherFor : kLowerFor);
}

}  // namespace zevrin::app
