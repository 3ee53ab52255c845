/*
 * Works out how many bits each number of a replicated value takes, and in what steps it travels.
 * Complete() settles type and range first, fills each level's gaps with usual values, then lets
 * Fit() match bits and precision. Whole numbers and enumerations get their bits from the range,
 * rotations and colours their precision from the bits. IsOverriding() compares the nearest level
 * with the same usual values, so it needs a completed object.
 */
#include "quellin/bindings/BindingArchetypeData.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>

#include "quellin/interpolation/InterpolationSettings.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace quellin::bindings {
namespace {

using interpolation::InterpolationSettings, wire::FloatCompression;

constexpr double kUsualPrecision = 0.001;

bool IsFloatType(SchemaType type) {
  return type == SchemaType::Float || type == SchemaType::Vector2 || type == SchemaType::Vector3;
}

int UsualBits(SchemaType type) {
  using enum SchemaType;
  switch (type) {
    case Bool:
      return 1;
    case Int8:
    case UInt8:
      return 8;
    case Int16:
    case UInt16:
    case Char:
      return 16;
    case Entity:
      return quellin::Entity::NumIndexBits + quellin::Entity::NumVersionBits;
    case Int64:
    case UInt64:
    case Float64:
      return 64;
    case String:
    case Bytes:
      return wire::OutProtocolBitStream::StringLenVarIntDefinition.GetMaxBits();
    default:
      return 32;
  }
}

Range UsualRange(SchemaType type) {
  if (type == SchemaType::Int) return {-2'147'483'648, 2'147'483'647};
  if (type == SchemaType::UInt) return {0, 4'294'967'295};
  if (IsFloatType(type)) return {-2'147'483, 2'147'484};  // what 32 bits count in usual steps
  return {};
}

double LargestNumber(int bits) {
  return std::exp2(bits) - 1;
}

int BitsForRange(const Range& range) {
  // Both ends become doubles before the subtraction, which could overflow in 64-bit integers. {0,
  // 5} holds six values: log2(6) is about 2.58, so 3 bits.
  const double distance = std::abs(static_cast<double>(range.max) - static_cast<double>(range.min));
  return static_cast<int>(std::ceil(std::log(distance + 1) / std::log(2)));
}

/// The finest power of ten, up to a tenth, that so many bits can count the range in.
double FinestPrecision(int bits, const Range& range) {
  const double distance = static_cast<double>(range.max) - static_cast<double>(range.min);
  const double steps = LargestNumber(bits) / distance;
  // A reversed range gives negative steps and ends here too. 32 bits over the usual float range
  // give just over 1000 steps per unit, hence 0.001.
  if (!(steps >= 10)) return 0.1;
  return 1 / std::pow(10, std::floor(std::log10(steps)));
}

void FitFixedPoint(BindingLODStepData& level, const Range& range) {
  try {
    level.bits = wire::FixedPoint(range.min, range.max, level.precision).BitCount();
  } catch (const std::out_of_range&) {
    level.bits = 32;
  }
  // The step may grow coarser than asked, never finer. With the 32 bits of the fallback, a range
  // of 0 to 10,000,000 leaves about 429 steps per unit, so 0.001 becomes 0.01.
  level.precision = std::max(level.precision, FinestPrecision(level.bits, range));
}

void FitFloat(BindingLODStepData& level, const Range& range) {
  switch (level.floatCompression) {
    case FloatCompression::None:
      level.bits = 32;
      return;
    case FloatCompression::Truncated:
      level.bits = std::clamp(level.bits, 10, 32);
      // 10 bits give 100 / 3, an error of about 33 percent.
      level.precision = 100 / (std::exp2(level.bits - 9) + 1);
      return;
    case FloatCompression::FixedPoint:
      return FitFixedPoint(level, range);
  }
}

void Fit(BindingLODStepData& level, SchemaType type, const Range& range) {
  if (IsFloatType(type)) {
    FitFloat(level, range);
  } else if (type == SchemaType::Int || type == SchemaType::UInt || type == SchemaType::Enum) {
    // Replaces even bits that a template has set. Types without a branch here keep theirs.
    level.bits = BitsForRange(range);
  } else if (type == SchemaType::Quaternion) {
    level.bits = std::clamp(level.bits, 2, 32);
    level.precision = 360 / std::exp2(level.bits);
  } else if (type == SchemaType::Color) {
    level.bits = std::clamp(level.bits, 1, 32);
    level.precision = 1 / LargestNumber(level.bits);
  }
}

}  // namespace

Range GetRangeForEnum(std::span<const engine::EnumName> values, bool areFlags) {
  if (values.empty()) return {};
  const auto [min, max] = std::ranges::minmax(values, {}, &engine::EnumName::value);
  if (!areFlags) return {min.value, max.value};
  // Flags 1, 2 and 4 have the maximum 4, which is three bits wide: the range becomes 0 to 7 and
  // holds their sums. A negative maximum counts as 0.
  const int bits = std::bit_width(static_cast<std::uint64_t>(std::max<std::int64_t>(max.value, 0)));
  return {0, static_cast<std::int64_t>((std::uint64_t{1} << bits) - 1)};
}

void BindingArchetypeData::Complete(SchemaType memberType, const Range& enumRange) {
  type = memberType;
  // A range of {0, 0} counts as not set. This comes before the loop because Fit() reads the range.
  if (range == Range()) range = type == SchemaType::Enum ? enumRange : UsualRange(type);
  if (!(sampleRate > 0)) sampleRate = InterpolationSettings::DefaultSampleRate;
  if (fields.empty()) fields.emplace_back();
  for (auto& level : fields) {
    if (level.bits == 0) level.bits = UsualBits(type);
    if (level.precision == 0) level.precision = kUsualPrecision;
    Fit(level, type, range);
  }
}

bool BindingArchetypeData::IsOverriding() const {
  const auto& [floatCompression, bits, precision] = fields.front();
  // Precision follows from the bits here, so comparing those is enough.
  if (type == SchemaType::Quaternion || type == SchemaType::Color) return bits != UsualBits(type);
  return IsFloatType(type) &&
         (floatCompression != FloatCompression::None || precision != kUsualPrecision);
}

}  // namespace quellin::bindings
