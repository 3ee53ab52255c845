/*
 * Moves a value one step towards its target like a damped spring, with scalar overloads that let
 * one template serve floats and vectors, while the caller keeps the velocity between steps.
 */
#pragma once
#include "engine/math/Vector.h"

namespace engine {

inline float ClampLength(float value, float maxLength) {
  return std::clamp(value, -maxLength, maxLength);
}
inline float Dot(float a, float b) {
  return a * b;
}

/// The step behind every SmoothDamp().
template <class Value>
Value StepSpring(Value current, Value target, Value& velocity, float smoothTime, float maxSpeed,
                 float deltaTime) {
  if (deltaTime == 0) return current;
  smoothTime = std::max(0.0001f, smoothTime);
  const float omega = 2 / smoothTime;
  const float x = omega * deltaTime;
  // Approximates exp(-x) and stays between 0 and 1 however long the step is.
  const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  const Value change = ClampLength(current - target, maxSpeed * smoothTime);
  const Value drift = (velocity + change * omega) * deltaTime;
  velocity = (velocity - drift * omega) * decay;
  const Value result = current - change + (change + drift) * decay;
  // A positive product means the result lies beyond the target.
  if (Dot(target - current, result - target) <= 0) return result;
  velocity = Value{};  // it would have passed the target
  return target;
}

}  // namespace engine
