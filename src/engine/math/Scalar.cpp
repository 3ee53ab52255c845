/*
 * Wraps, steps and smooths single numbers, and makes gradient noise. The angle functions build on
 * Repeat(), and damping is handed to StepSpring(). The noise keeps no table or state: it hashes
 * grid coordinates, so the same place gives the same value.
 */
#include "engine/math/Scalar.h"

#include <cstdint>

#include "engine/math/Spring.h"

namespace engine {
namespace {

std::uint32_t Mix(std::uint32_t n) {
  n = (n ^ (n >> 16)) * 0x7feb352d;
  n = (n ^ (n >> 15)) * 0x846ca68b;
  return n ^ (n >> 16);
}

/// What the grid point (x, y) adds at an offset from it: a slope in one of eight directions.
double Slope(std::int64_t x, std::int64_t y, double dx, double dy) {
  // Mixes y before adding x; a plain sum would give (1, 2) and (2, 1) the same slope.
  const auto hash = Mix(static_cast<std::uint32_t>(x) + Mix(static_cast<std::uint32_t>(y)));
  const double along = hash & 1 ? dx : -dx;
  const double across = hash & 2 ? dy : -dy;
  return hash & 4 ? along + across / 2 : across + along / 2;
}

}  // namespace

float Repeat(float value, float length) {
  const float rest = value - std::floor(value / length) * length;
  // Rounding can land on an end: -1e-9 with length 360 comes to 360, which must read as 0.
  return rest < 0 ? 0 : rest >= length ? 0 : rest;
}

float PingPong(float value, float length) {
  // With length 3, a value of 4 gives 3 - |4 - 3| = 2, on the way back.
  return length - std::abs(Repeat(value, 2 * length) - length);
}

float DeltaAngle(float from, float to) {
  // From 10 to 350 is 340, which becomes -20.
  const float delta = Repeat(to - from, 360);
  return delta > 180 ? delta - 360 : delta;
}

float MoveTowards(float current, float target, float maxStep) {
  const float way = target - current;
  // An infinite speed over no time is a step of NaN, and arrives too.
  if (way == 0 || !(std::abs(way) > maxStep)) return target;
  return current + std::copysign(1.f, way) * maxStep;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed,
                 float deltaTime) {
  return StepSpring(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}

float SmoothDampAngle(float current, float target, float& velocity, float smoothTime,
                      float maxSpeed, float deltaTime) {
  // Moves the target to within half a turn of `current`, so the result may leave [0, 360): from
  // 350 towards 10 it heads for 370.
  return SmoothDamp(current, current + DeltaAngle(current, target), velocity, smoothTime, maxSpeed,
                    deltaTime);
}

float PerlinNoise(float x, float y) {
  const double left = std::floor(x), bottom = std::floor(y);
  const double dx = x - left, dy = y - bottom;
  const auto column = ToInteger<std::int64_t>(left), row = ToInteger<std::int64_t>(bottom);
  // Flat at 0 and 1 in slope and curvature, so neighbouring cells join without a crease.
  const auto ease = [](double t) { return t * t * t * (t * (t * 6 - 15) + 10); };
  const auto along = [&](int up) {
    // Each corner measures the offset from itself, hence dx - 1 on the right and dy - up above.
    return std::lerp(Slope(column, row + up, dx, dy - up),
                     Slope(column + 1, row + up, dx - 1, dy - up), ease(dx));
  };
  // At grid points all offsets vanish and the result is 0.5. In mid-cell four agreeing slopes of
  // 0.75 would give 1.06, so the clamp is needed.
  return Clamp01(static_cast<float>(0.5 + 0.75 * std::lerp(along(0), along(1), ease(dy))));
}

}  // namespace engine
