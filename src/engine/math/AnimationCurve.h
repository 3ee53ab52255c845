#pragma once
#include <vector>

namespace engine {

/// A value over time, smooth between its keys, which go by rising time. Before the first and after
/// the last key their value holds.
struct AnimationCurve {
  struct Key {
    float time = 0;
    float value = 0;
    float inTangent = 0;  // the slope just before; infinite: the value jumps at this key
    float outTangent = 0;

    friend bool operator==(const Key&, const Key&) = default;
  };

  std::vector<Key> keys;

  /// From 0 to 1 in the time from 0 to 1, unless told otherwise.
  static AnimationCurve Linear(float startTime = 0, float startValue = 0, float endTime = 1,
                               float endValue = 1);
  /// The same, starting and ending flat.
  static AnimationCurve EaseInOut(float startTime = 0, float startValue = 0, float endTime = 1,
                                  float endValue = 1);

  /// 0 without keys.
  float Evaluate(float time) const;

  friend bool operator==(const AnimationCurve&, const AnimationCurve&) = default;
};

}  // namespace engine
