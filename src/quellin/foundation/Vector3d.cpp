/*
 * Computes lengths, limits and conversions for vectors of doubles. Normalized() builds on
 * Magnitude(), and only ToCoreVector3() can reject a value.
 */
#include "quellin/foundation/Vector3d.h"

#include <cmath>
#include <limits>
#include <stdexcept>

#include "engine/text/NumberFormat.h"
#include "quellin/foundation/Text.h"

namespace quellin {

double Vector3d::Magnitude() const {
  return std::sqrt(SqrMagnitude());
}

Vector3d Vector3d::Normalized() const {
  const double length = Magnitude();
  // (3, 4, 0) has length 5 and becomes (0.6, 0.8, 0). Dividing by a length near zero would blow up
  // rounding errors; a NaN length fails the test as well and gives zero.
  return length > 1e-5f ? *this / length : zero;
}

bool Vector3d::IsWithinRange(double maxRange) const {
  // The range is a cube, not a sphere: (5, 5, 5) is within 5. NaN fails both comparisons and lies
  // outside.
  const auto within = [maxRange](double value) { return value >= -maxRange && value <= maxRange; };
  return within(x) && within(y) && within(z);
}

engine::Vector3 Vector3d::ToCoreVector3() const {
  const auto narrow = [](double value, char component) {
    // Must come before the cast, which is undefined for finite values beyond float's range.
    // Infinity throws too, while NaN passes.
    if (std::abs(value) > std::numeric_limits<float>::max()) {
      throw std::overflow_error(TextOf("Cannot convert vector3d to vector3, component ", component,
                                       " is overflowing 32-bits (", value, ")"));
    }
    return static_cast<float>(value);
  };
  return {narrow(x, 'X'), narrow(y, 'Y'), narrow(z, 'Z')};  // braces keep the order
}

std::string Vector3d::ToString() const {
  const auto number = [](double value) { return engine::FormatNumber(value, "F2"); };
  return TextOf("(", number(x), ", ", number(y), ", ", number(z), ")");
}

}  // namespace quellin
