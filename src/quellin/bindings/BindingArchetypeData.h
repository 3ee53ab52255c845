#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "engine/json/JsonForm.h"
#include "quellin/bindings/SchemaType.h"
#include "quellin/wire/FloatCompression.h"

namespace quellin::bindings {

struct Range {
  std::int64_t min = 0;
  std::int64_t max = 0;

  friend bool operator==(const Range&, const Range&) = default;
};
BOOST_DESCRIBE_STRUCT(Range, (), (min, max))

/// What the values of an enumeration take. Flags may also be added up.
Range GetRangeForEnum(std::span<const engine::EnumName> values, bool areFlags);

/// How a value travels at one level of detail.
struct BindingLODStepData {
  wire::FloatCompression floatCompression = wire::FloatCompression::None;
  int bits = 0;          // of each of its numbers
  double precision = 0;  // the step from value to value; of truncated floats, the error in percent
};
BOOST_DESCRIBE_STRUCT(BindingLODStepData, (), (floatCompression, bits, precision))

/// How often and how exactly the values of a binding travel.
struct BindingArchetypeData {
  SchemaType type = SchemaType::Unknown;
  Range range;                             // of whole and of fixed-point numbers
  float sampleRate = 20;                   // a second
  std::vector<BindingLODStepData> fields;  // a level of detail each, the nearest first

  /// Fills in what is usual for the type where a template says nothing, and makes range, bits and
  /// precision fit each other. From then on there is at least one level.
  void Complete(SchemaType memberType, const Range& enumRange);

  /// Whether the nearest level differs from what is usual for the type, so that the schema has a
  /// form of its own for it.
  bool IsOverriding() const;
};
BOOST_DESCRIBE_STRUCT(BindingArchetypeData, (), (range, sampleRate, fields))

}  // namespace quellin::bindings
