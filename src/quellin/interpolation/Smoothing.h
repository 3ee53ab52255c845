#pragma once
#include <type_traits>

#include "quellin/foundation/Vector4d.h"
#include "quellin/interpolation/InterpolationSettings.h"

namespace quellin::interpolation {

template <class T>
concept SmoothedKind =
    OneOf<T, double, float, engine::Vector2, engine::Vector3, engine::Quaternion>;

/// Lets a shown value follow the interpolated one like a damped spring, which takes the edges off
/// its way. Keeps the speed of that one value from frame to frame.
template <ValueKind T>
class Smoothing {
 public:
  /// The value to show next. `time` is the network's; throws std::invalid_argument when it has run
  /// backwards.
  T Smooth(const SmoothingSettings& settings, const T& currentValue, const T& targetValue,
           double time);

  T CurrentVelocity() const;
  void SetCurrentVelocity(const T& velocity);

 private:
  float GetDeltaTime(double time);

  double lastTime_ = 0;
  std::conditional_t<std::floating_point<T>, double, Vector4d> velocity_{};
};

}  // namespace quellin::interpolation
