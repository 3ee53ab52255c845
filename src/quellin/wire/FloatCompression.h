#pragma once
#include <cstdint>

#include "engine/math/Quaternion.h"
#include "engine/text/Enumeration.h"

namespace quellin::wire {

// What replicated numbers lose on their way. The Get... and Compress... functions tell what the
// other side will read, so that a change too small to arrive need not be sent.

enum class FloatCompression { None, Truncated, FixedPoint };
BOOST_DESCRIBE_ENUM(FloatCompression, None, Truncated, FixedPoint)

/// How a replicated float is written.
struct FloatMeta {
  FloatCompression compression = FloatCompression::None;
  int bitCount = 32;
  int minimum = 0;  // these are for fixed point alone
  int maximum = 0;
  double precision = 0;

  static constexpr FloatMeta NoCompression() { return {}; }
  /// Keeps the 10 to 32 highest bits of the number.
  static FloatMeta ForTruncated(int bits);
  /// Counts steps of `precision` from the minimum.
  static FloatMeta ForFixedPoint(int minimum, int maximum, double precision);
};

/// The highest 10 to 32 bits of a float, moved down.
std::uint32_t TruncateFloat(float value, int bits);
float GetTruncatedFloatValue(float value, int bits);
/// A double's bits, of which the highest 13 to 64 are kept.
std::uint64_t TruncateDouble(double value, int bits);
double GetTruncatedDoubleValue(double value, int bits);

/// A range of numbers in equal steps.
class FixedPoint {
 public:
  /// Throws when the range is empty, or has no step or too many for 32 bits.
  FixedPoint(std::int64_t minimum, std::int64_t maximum, double precision);

  /// The bits of the largest cursor.
  int BitCount() const;
  /// The number of steps to the value, which is held within the range.
  std::uint32_t Cursor(double value) const;
  double Value(std::uint32_t cursor) const;

 private:
  std::int64_t minimum_;
  std::int64_t range_;
  std::uint32_t maxCursor_;
};

double CompressFixedPoint(double value, std::int64_t minimum, std::int64_t maximum,
                          double precision);

/// A rotation of length 1 as three whole numbers and the sign of the fourth.
struct QuaternionCursors {
  std::int32_t x, y, z;
  bool wIsNegative;
};

/// At least 2 bits a component.
QuaternionCursors CalculateCursorsForQuaternionCompression(const engine::Quaternion& q,
                                                           int bitsPerComponent);
engine::Quaternion UncompressQuaternion(const QuaternionCursors& cursors, int bitsPerComponent);
engine::Quaternion CompressQuaternion(int bitsPerComponent, const engine::Quaternion& q);

}  // namespace quellin::wire
