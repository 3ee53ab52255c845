/*
 * Maps a float linearly onto 0 to 255 and back, clamping first what lies outside the range.
 */
#pragma once
#include <cstdint>

#include "engine/math/Scalar.h"

namespace zevrin::avatar {

/// What one octet can say of a tracked hand's joint.
struct JointRange {
  static constexpr int QuantizationLevels = 256;
  float min, max;

  std::uint8_t Pack(float value) const {
    const float share = engine::Clamp01((value - min) / (max - min));
    return engine::ToInteger<std::uint8_t>(share * (QuantizationLevels - 1));
  }
  // For kJointDegrees, octet 51 gives 51 / 255 * 360 + 0 = 72, and octet 255 gives max.
  float Unpack(std::uint8_t octet) const {
    return static_cast<float>(octet) / (QuantizationLevels - 1) * (max - min) + min;
  }
};
inline constexpr JointRange kJointDegrees{0, 360};
inline constexpr JointRange kJointMetres{-0.05f, 0.05f};

}  // namespace zevrin::avatar
