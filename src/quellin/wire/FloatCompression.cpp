/*
 * Reduces floats, doubles and rotations of length 1 to fewer bits and works out what is left of
 * them. Truncation keeps the top bits of the number's pattern, FixedPoint turns a value into a
 * step number with Cursor() and back with Value(), and a quaternion becomes three signed cursors
 * and the sign of w. The round-trip functions call the same reduction that gives the reduced form,
 * so the two agree. Bit counts are checked before they are used in a shift.
 */
#include "quellin/wire/FloatCompression.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::wire {
namespace {

void CheckBits(int bits, int least, int most, const char* message) {
  if (bits < least || bits > most) throw std::out_of_range(message);
}

// One bit goes to the sign: 8 bits give cursors from -127 to 127. A single bit would give 0, by
// which UncompressQuaternion would divide.
double LargestQuaternionCursor(int bitsPerComponent) {
  if (bitsPerComponent < 2) throw std::out_of_range("Must have at least 2 bits");
  return static_cast<double>((std::int64_t{1} << (bitsPerComponent - 1)) - 1);
}

}  // namespace

FloatMeta FloatMeta::ForTruncated(int bits) {
  if (bits < 10) {
    throw std::out_of_range(
        TextOf("Number of bits must be greater than or equal to 10, was ", bits));
  }
  if (bits > 32) {
    throw std::out_of_range(TextOf("Number of bits must be less than or equal to 32, was ", bits));
  }
  return {.compression = FloatCompression::Truncated, .bitCount = bits};
}

FloatMeta FloatMeta::ForFixedPoint(int minimum, int maximum, double precision) {
  return {FloatCompression::FixedPoint, FixedPoint(minimum, maximum, precision).BitCount(), minimum,
          maximum, precision};
}

// Ten bits are the sign, the 8 exponent bits and one fraction bit.
std::uint32_t TruncateFloat(float value, int bits) {
  CheckBits(bits, 10, 32, "Truncating float is possible with bit range [10, 32].");
  return std::bit_cast<std::uint32_t>(value) >> (32 - bits);
}

float GetTruncatedFloatValue(float value, int bits) {
  return std::bit_cast<float>(TruncateFloat(value, bits) << (32 - bits));
}

std::uint64_t TruncateDouble(double value, int bits) {
  CheckBits(bits, 13, 64, "Truncating double is possible with bit range [13, 64].");
  // The kept bits stay in place, unlike a float's, so they cast straight back to a double.
  return std::bit_cast<std::uint64_t>(value) & ~std::uint64_t{0} << (64 - bits);
}

double GetTruncatedDoubleValue(double value, int bits) {
  return std::bit_cast<double>(TruncateDouble(value, bits));
}

FixedPoint::FixedPoint(std::int64_t minimum, std::int64_t maximum, double precision)
    : minimum_(minimum), range_(maximum - minimum) {
  if (range_ < 1) throw std::out_of_range(TextOf("Range must be greater than 0, was ", range_));
  const double steps = static_cast<double>(range_) / precision;
  // The negated test refuses NaN too. A range of 20 by 0.5 makes 40 steps, or 6 bits. A range of
  // 10 by 3 makes 3.33, rounded to 3, and the steps widen so that the last still meets the
  // maximum.
  if (!(steps <= 4294967295.0) || std::nearbyint(steps) < 1) {
    throw std::out_of_range(TextOf("Too high precision (", precision, ") or too high (", range_,
                                   ") to be represented within 32 bits"));
  }
  maxCursor_ = static_cast<std::uint32_t>(std::nearbyint(steps));
}

int FixedPoint::BitCount() const {
  return std::bit_width(maxCursor_);
}

std::uint32_t FixedPoint::Cursor(double value) const {
  // Negated so that NaN becomes 0 and never reaches the cast below.
  if (!(value >= static_cast<double>(minimum_))) return 0;
  if (value > static_cast<double>(minimum_ + range_)) return maxCursor_;
  // With 40 steps from -10 to 10, 3.3 is 0.665 of the range and gets cursor 27, which Value()
  // turns into 3.5.
  const double part = (value - static_cast<double>(minimum_)) / static_cast<double>(range_);
  return static_cast<std::uint32_t>(std::round(part * maxCursor_));
}

double FixedPoint::Value(std::uint32_t cursor) const {
  return static_cast<double>(cursor) / maxCursor_ * static_cast<double>(range_) +
         static_cast<double>(minimum_);
}

double CompressFixedPoint(double value, std::int64_t minimum, std::int64_t maximum,
                          double precision) {
  const FixedPoint steps(minimum, maximum, precision);
  return steps.Value(steps.Cursor(value));
}

QuaternionCursors CalculateCursorsForQuaternionCompression(const engine::Quaternion& q,
                                                           int bitsPerComponent) {
  const double largest = LargestQuaternionCursor(bitsPerComponent);
  const auto cursor = [&](float component) {
    if (std::isnan(component)) return 0;
    return static_cast<std::int32_t>(std::nearbyint(std::clamp(component, -1.f, 1.f) * largest));
  };
  return {cursor(q.x), cursor(q.y), cursor(q.z), q.w < 0};
}

engine::Quaternion UncompressQuaternion(const QuaternionCursors& cursors, int bitsPerComponent) {
  const double largest = LargestQuaternionCursor(bitsPerComponent);
  const double x = cursors.x / largest, y = cursors.y / largest, z = cursors.z / largest;
  // Rounding can push the squares past 1: with 2 bits, 0.707, 0.707, 0 arrives as 1, 1, 0. Then w
  // is 0, and dividing by the length restores 0.707.
  const double squares = x * x + y * y + z * z;
  const double w = squares < 1 ? std::sqrt(1 - squares) : 0;
  const double length = std::sqrt(squares < 1 ? squares + (1 - squares) : squares);
  const auto narrow = [&](double component) { return static_cast<float>(component / length); };
  return {narrow(x), narrow(y), narrow(z), narrow(cursors.wIsNegative ? -w : w)};
}

engine::Quaternion CompressQuaternion(int bitsPerComponent, const engine::Quaternion& q) {
  return UncompressQuaternion(CalculateCursorsForQuaternionCompression(q, bitsPerComponent),
                              bitsPerComponent);
}

}  // namespace quellin::wire
