/*
 * Moves a value toward its target by one damped spring step per call, using the time since the
 * previous call and the velocity that step left behind. Rotations take a routine of their own,
 * while numbers and vectors run the same spring once per component. Time and velocity carry over
 * between calls, so one object serves one value, with times that never decrease.
 */
#include "quellin/interpolation/Smoothing.h"

#include <stdexcept>

#include "quellin/interpolation/InterpolationUtils.h"

namespace quellin::interpolation {

template <ValueKind T>
T Smoothing<T>::Smooth(const SmoothingSettings& settings, const T& currentValue,
                       const T& targetValue, double time) {
  const float deltaTime = GetDeltaTime(time);
  if constexpr (std::same_as<T, engine::Quaternion>) {
    return SmoothDampQuaternion(currentValue, targetValue, velocity_, settings.smoothTime,
                                settings.maxSpeed, deltaTime);
  } else {
    const SpringStep spring(settings.smoothTime, settings.maxSpeed, deltaTime);
    const auto smooth = [&](auto current, auto target, double& velocity) {
      return ToFinite<decltype(current)>(spring.Move(current, target, velocity));
    };
    return ByNumber<T>(smooth, currentValue, targetValue, velocity_);
  }
}

template <ValueKind T>
float Smoothing<T>::GetDeltaTime(double time) {
  // Subtracts as doubles and narrows only the difference: at 1000 seconds a float resolves no
  // finer than about 0.00006.
  const auto deltaTime = static_cast<float>(time - lastTime_);
  if (deltaTime < 0) {
    throw std::invalid_argument(
        "deltaTime should only be positive. Possibly passed in InterpolationSettings.Time instead "
        "of NetworkTime into a smoothing function.");
  }
  // Stored only after the check, so a call that throws leaves both the time and the velocity as
  // they were.
  lastTime_ = time;
  return deltaTime;
}

template <ValueKind T>
T Smoothing<T>::CurrentVelocity() const {
  return ByNumber<T>([](double number) { return number; }, velocity_);
}

template <ValueKind T>
void Smoothing<T>::SetCurrentVelocity(const T& velocity) {
  // The lambda writes through its first parameter; the value that ByNumber builds from the results
  // is dropped.
  ByNumber<T>([](double& number, double set) { return number = set; }, velocity_, velocity);
}

template class Smoothing<double>;
template class Smoothing<float>;
template class Smoothing<engine::Vector2>;
template class Smoothing<engine::Vector3>;
template class Smoothing<engine::Quaternion>;

}  // namespace quellin::interpolation
