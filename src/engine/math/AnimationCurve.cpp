/*
 * Makes two-key curves and reads them by cubic Hermite interpolation between the keys on either
 * side of a time. The search is binary, so keys must already stand in rising time; nothing here
 * sorts them.
 */
#include "engine/math/AnimationCurve.h"

#include <algorithm>
#include <cmath>

namespace engine {

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime,
                                      float endValue) {
  // Two keys at one time would divide by zero, so their slope is 0.
  const float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
  return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

AnimationCurve AnimationCurve::EaseInOut(float startTime, float startValue, float endTime,
                                         float endValue) {
  return {{{startTime, startValue, 0, 0}, {endTime, endValue, 0, 0}}};
}

float AnimationCurve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  // The first key later than `time`. At a key's own time that key is `previous`, so `span` below
  // is above zero.
  const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                     [](float t, const Key& key) { return t < key.time; });
  if (next == keys.begin()) return next->value;
  const auto previous = next - 1;
  if (next == keys.end()) return previous->value;
  if (std::isinf(previous->outTangent) || std::isinf(next->inTangent)) return previous->value;

  // Tangents are slopes per unit of time but t runs from 0 to 1, so `span` scales them.
  const float span = next->time - previous->time;
  const float t = (time - previous->time) / span;
  const float t2 = t * t, t3 = t2 * t;
  return (2 * t3 - 3 * t2 + 1) * previous->value + (t3 - 2 * t2 + t) * span * previous->outTangent +
         (3 * t2 - 2 * t3) * next->value + (t3 - t2) * span * next->inTangent;
}

}  // namespace engine
