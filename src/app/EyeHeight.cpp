#include "app/EyeHeight.h"

namespace zevrin::app {

using player::SittingMode;

namespace {

/// Of an avatar's head above its feet, in metres, while it keeps still.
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

float EyeHeight::Lift(float eyes, std::optional<SittingMode> sits, float seconds) {
  constexpr float kLow = 0.2f;  // metres
  if (!choice_ || choice_->sits != sits || HasChanged(eyes, seconds)) {
    const float lift = HeadHeight(sits) - eyes;
    choice_ = {eyes, sits, sits || lift > kLow ? lift : 0};
    otherFor_ = 0;
  }
  return choice_->lift;
}

/// Whoever gets up would be a giant for as long as that isn't noticed. Whoever gets lower may only
/// kneel, and wants to see from there.
bool EyeHeight::HasChanged(float eyes, float seconds) {
  constexpr float kHigher = 0.2f, kLower = 0.25f;  // metres
  constexpr float kHigherFor = 1, kLowerFor = 10;  // seconds
  const float risen = eyes - choice_->eyes;
  otherFor_ = risen > kHigher || risen < -kLower ? otherFor_ + seconds : 0;
  return otherFor_ > (risen > 0 ? kHigherFor : kLowerFor);
}

}  // namespace zevrin::app
