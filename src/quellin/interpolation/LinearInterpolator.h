/*
 * Blends two neighbouring samples by the kind of value: floating-point numbers and vectors part by
 * part, rotations by an unclamped slerp, 64-bit integers in fixed point, other integers through
 * double. What is left steps to the newer value.
 */
#pragma once
#include <cmath>

#include "engine/math/Scalar.h"
#include "quellin/interpolation/InterpolationUtils.h"
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::interpolation {

/// Goes straight from sample to sample, and straight on beyond the newest one. Kinds that have
/// nothing in between, such as texts and entities, step.
class LinearInterpolator {
 public:
  static constexpr int NumberOfSamplesToStayBehind = 1;

  template <ValueKind T>
  T Interpolate(const T& /*value0*/, const T& value1, const T& value2, const T& /*value3*/,
                float t) const {
    using engine::Color, engine::Quaternion, engine::Vector2, engine::Vector3;
    if constexpr (OneOf<T, float, double, Vector2, Vector3, Color>) {
      // Equal parts are returned as they are: blending could change the last digit, and two
      // infinities could give NaN.
      return ByNumber<T>(
          [t](auto a, auto b) { return a == b ? a : ToFinite<decltype(a)>(b * t + a * (1 - t)); },
          value1, value2);
    } else if constexpr (std::same_as<T, Quaternion>) {
      return engine::SlerpUnclamped(value1, value2, t);
    } else if constexpr (OneOf<T, std::int64_t, std::uint64_t>) {
      return BlendExactly(value1, value2, t);
    } else if constexpr (std::integral<T> && !OneOf<T, bool, char16_t>) {
      const double way = static_cast<double>(value2) - value1;
      return engine::ToInteger<T>(value1 + engine::Round(way * t));
    } else {
      return value2;
    }
  }

 private:
  // A double has too few digits for these.
  template <class Int>
  static Int BlendExactly(Int value1, Int value2, float t) {
    constexpr int kDigits = 40;
    constexpr __int128 kOne = __int128{1} << kDigits;
    // The clamp keeps the part within 64 bits: 1e6 times 2^40 is about 1.1e18.
    const auto part = static_cast<std::int64_t>(std::ldexp(std::clamp(t, -1.f, 1e6f), kDigits));
    const __int128 sum = value1 * kOne + (__int128{value2} - value1) * part;

    // The shift rounds down, for negative sums too, so the rest is never negative.
    __int128 whole = sum >> kDigits;
    const __int128 rest = sum - whole * kOne;
    // Halves go to the even number: 1.5 and 2.5 both give 2.
    if (rest > kOne / 2 || (rest == kOne / 2 && whole % 2 != 0)) ++whole;
    return static_cast<Int>(std::clamp<__int128>(whole, std::numeric_limits<Int>::min(),
                                                 std::numeric_limits<Int>::max()));
  }
};

}  // namespace quellin::interpolation
