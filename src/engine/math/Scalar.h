#pragma once
#include <algorithm>
#include <cmath>
#include <concepts>
#include <limits>

namespace engine {

inline constexpr float kPi = 3.14159265f;
inline constexpr float kDegreesToRadians = kPi / 180;
inline constexpr float kRadiansToDegrees = 180 / kPi;

/// Approximately equal: to a millionth of the larger one.
inline bool Same(float a, float b) {
  constexpr float kTiny = 8 * std::numeric_limits<float>::denorm_min();
  return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), kTiny);
}

inline float Clamp01(float value) {
  return value < 0 ? 0 : value > 1 ? 1 : value;
}

inline float LerpUnclamped(float a, float b, float t) {
  return a + (b - a) * t;
}
inline float Lerp(float a, float b, float t) {
  return LerpUnclamped(a, b, Clamp01(t));
}

/// Converts towards zero. Values beyond the type's range give its nearest end, NaN gives 0.
template <std::integral Int>
constexpr Int ToInteger(double value) {
  constexpr auto kMin = std::numeric_limits<Int>::min();
  constexpr auto kMax = std::numeric_limits<Int>::max();
  constexpr double kBeyond = 2.0 * static_cast<double>(kMax / 2 + 1);
  if (value != value) return 0;
  if (value <= static_cast<double>(kMin)) return kMin;
  if (value >= kBeyond) return kMax;
  return static_cast<Int>(value);
}

/// To the nearest whole number, halves to the even one.
inline float Round(float value) {
  return std::nearbyint(value);
}
inline double Round(double value) {
  return std::nearbyint(value);
}
inline int RoundToInt(double value) {
  return ToInteger<int>(Round(value));
}
inline int FloorToInt(double value) {
  return ToInteger<int>(std::floor(value));
}
inline int CeilToInt(double value) {
  return ToInteger<int>(std::ceil(value));
}

/// The value brought into [0, length) by adding or taking away whole lengths.
float Repeat(float value, float length);
/// Runs from 0 to length and back as the value grows.
float PingPong(float value, float length);

/// The shortest turn from one angle to another, in (-180, 180].
float DeltaAngle(float from, float to);

/// One step of at most `maxStep`, which may be infinite. Never passes the target.
float MoveTowards(float current, float target, float maxStep);

/// One step of a critically damped spring, which reaches the target in about `smoothTime` seconds.
/// The caller keeps the velocity from step to step. `maxSpeed` may be infinite.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                 float deltaTime);
/// The same for angles in degrees, the short way round.
float SmoothDampAngle(float current, float target, float& velocity, float smoothTime,
                      float maxSpeed, float deltaTime);

/// Smooth noise in [0, 1] over a line or a plane, the same in every run.
float PerlinNoise(float x, float y = 0);

}  // namespace engine
