/*
 * Moves shown values towards their targets step by step, like a damped spring. The constructor
 * works out what depends only on the smooth time and the step; Move then tries the spring and
 * falls back on a plain blend when the result is not finite. Rotations run their four components
 * through one such spring. The velocity belongs to the caller and has to be handed in again at the
 * next step.
 */
#include "quellin/interpolation/InterpolationUtils.h"

#include <cmath>

namespace quellin::interpolation {
namespace {

bool IsValid(const engine::Quaternion& q) {
  return q == q;  // NaN is not equal to itself
}

}  // namespace

// What is float here and what is double decides the last digits, which have to be the same on every
// machine.

SpringStep::SpringStep(float smoothTime, double maxSpeed, float deltaTime)
    : smoothTime_(smoothTime),
      maxSpeed_(maxSpeed > 0 ? maxSpeed : std::numeric_limits<double>::infinity()),
      deltaTime_(deltaTime),
      omega_(2 / std::max(0.0001f, smoothTime)) {
  const float x = omega_ * deltaTime;
  // Close to exp(-x) without calling it. With a smooth time of 0.05 and a step of 1/60, omega is
  // 40, x about 0.667 and the decay about 0.513.
  decay_ = 1 / ((x + 1) + x * (x * 0.48f) + x * (x * (x * 0.235f)));
}

double SpringStep::Move(double current, double target, double& velocity) const {
  if (smoothTime_ <= 0) return target;
  const double result = SmoothDampDouble(current, target, velocity);
  return std::isfinite(result) ? result : PoorMansLerpDouble(current, target, velocity);
}

double SpringStep::SmoothDampDouble(double current, double target, double& velocity) const {
  // The speed limit shortens the distance the spring sees: 10 units a second over 0.05 seconds
  // leave at most 0.5 units.
  const double maxChange = std::max(0.0001f, smoothTime_) * maxSpeed_;
  const double change = std::clamp(current - target, -maxChange, maxChange);
  const double limitedTarget = ToFinite<double>(current - change);
  const double drift = (velocity + omega_ * change) * deltaTime_;
  velocity = (velocity - omega_ * drift) * decay_;
  const double result = limitedTarget + (change + drift) * decay_;

  // From 0 to 1 a result of 1.1 makes both sides true, from 1 to 0 a result of -0.1 makes both
  // false: equal sides end the move on the target, at rest.
  const bool hasPassedTarget = (target - current > 0) == (result > target);
  if (std::isnan(result) || !hasPassedTarget) return result;
  velocity = 0;
  return target;
}

/// Serves where the spring's numbers leave the range.
double SpringStep::PoorMansLerpDouble(double current, double target, double& velocity) const {
  // Without time nothing moves, and the velocity below would divide by zero.
  if (deltaTime_ == 0) return current;
  const float part = deltaTime_ / smoothTime_;
  if (!(part >= 1)) target = part * target + (1 - part) * current;
  velocity = ToFinite<double>((target - current) / deltaTime_);
  if (std::abs(velocity) <= maxSpeed_) return target;
  velocity = std::copysign(maxSpeed_, velocity);
  return current + velocity * deltaTime_;
}

engine::Quaternion SmoothDampQuaternion(const engine::Quaternion& current,
                                        engine::Quaternion target, Vector4d& velocity,
                                        float smoothTime, float maxSpeed, float deltaTime) {
  if (smoothTime <= 0) return target;
  if (!IsValid(current)) return IsValid(target) ? target : engine::Quaternion::identity;
  if (deltaTime == 0 || !IsValid(target)) return current;

  if (maxSpeed > 0) {
    const float limit = maxSpeed * smoothTime;
    auto [degrees, axis] = engine::ToAngleAxis(current * engine::Inverse(target));
    if (degrees > 180) {
      degrees = 360 - degrees;
      axis = -axis;
    }
    if (degrees > limit) {
      // Puts the target exactly the limit away from the current rotation, about the same axis.
      target = engine::Inverse(engine::Quaternion::AngleAxis(limit, axis)) * current;
    }
  }

  // A quaternion and its negative are the same rotation, so the nearer of the two is the goal.
  const float side = engine::Dot(current, target) > 0 ? 1 : -1;  // the short way round
  constexpr double kNoLimit = 0;
  // The limit is already in the target, as an angle.
  const SpringStep spring(smoothTime, kNoLimit, deltaTime);
  const auto smoothed = [&](float from, float to, double& speed) {
    return spring.Move(from, side * to, speed);
  };
  const Vector4d result =
      Vector4d{smoothed(current.x, target.x, velocity.x), smoothed(current.y, target.y, velocity.y),
               smoothed(current.z, target.z, velocity.z), smoothed(current.w, target.w, velocity.w)}
          .Normalized();

  // Speed along the rotation itself would only change its length.
  velocity = velocity - Vector4d::Project(velocity, result);
  return {static_cast<float>(result.x), static_cast<float>(result.y), static_cast<float>(result.z),
          static_cast<float>(result.w)};
}

}  // namespace quellin::interpolation
