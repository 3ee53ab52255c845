#pragma once
#include <algorithm>
#include <concepts>
#include <limits>

#include "engine/math/Quaternion.h"
#include "quellin/foundation/Vector4d.h"

namespace quellin::interpolation {

/// The number as this type, whose largest stands for all that are larger.
template <std::floating_point Number>
Number ToFinite(double value) {
  constexpr double kLargest = std::numeric_limits<Number>::max();
  return static_cast<Number>(std::clamp(value, -kLargest, kLargest));
}

/// One step of a critically damped spring, which reaches the target in about `smoothTime` seconds
/// and never passes it. Without a smooth time it is there at once, without a positive `maxSpeed` as
/// fast as it likes. Serves any number of values.
class SpringStep {
 public:
  SpringStep(float smoothTime, double maxSpeed, float deltaTime);

  /// Where the value goes. The caller keeps its velocity from step to step. Always finite for
  /// finite numbers.
  double Move(double current, double target, double& velocity) const;

 private:
  double SmoothDampDouble(double current, double target, double& velocity) const;
  double PoorMansLerpDouble(double current, double target, double& velocity) const;

  float smoothTime_;
  double maxSpeed_;
  float deltaTime_;
  float omega_, decay_;
};

/// The same for a single value.
inline double SmoothMixDouble(double current, double target, double& velocity, float smoothTime,
                              double maxSpeed, float deltaTime) {
  return SpringStep(smoothTime, maxSpeed, deltaTime).Move(current, target, velocity);
}

/// The same for rotations; the speed is in degrees a second.
engine::Quaternion SmoothDampQuaternion(const engine::Quaternion& current,
                                        engine::Quaternion target, Vector4d& velocity,
                                        float smoothTime, float maxSpeed, float deltaTime);

}  // namespace quellin::interpolation
