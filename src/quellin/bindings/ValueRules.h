#pragma once
#include <concepts>

#include "quellin/bindings/BindingArchetypeData.h"

// What counts as a change, and what is left of a value when it arrives, for each kind of values.

namespace quellin::bindings {

/// Exactly, but for colours: there it has to meet the eye. What is no number always differs.
template <interpolation::ValueKind T>
bool DiffersFrom(const T& a, const T& b) {
  using interpolation::OneOf, interpolation::Text, interpolation::Bytes;
  if constexpr (OneOf<T, Text, Bytes>) {
    return a != b && (!a || !b || *a != *b);
  } else if constexpr (std::same_as<T, engine::Color>) {
    return !engine::Same(a, b);
  } else {
    return a != b;
  }
}

/// Whether the type or the template sets a range for the value.
template <interpolation::ValueKind T>
bool HasRange(const BindingArchetypeData& data) {
  if constexpr (interpolation::OneOf<T, std::int32_t, std::uint32_t>) {
    return data.type != SchemaType::Enum;
  } else if constexpr (interpolation::OneOf<T, float, engine::Vector2, engine::Vector3>) {
    return data.fields.front().floatCompression == wire::FloatCompression::FixedPoint;
  } else {
    return false;
  }
}

/// The value within its range. For those that have one.
template <interpolation::ValueKind T>
T ClampToRange(const T& value, const Range& range) {
  const auto clamp = [&](auto number) {
    using Number = decltype(number);
    const auto min = static_cast<Number>(range.min), max = static_cast<Number>(range.max);
    return number < min ? min : number > max ? max : number;
  };
  if constexpr (interpolation::OneOf<T, std::int32_t, std::uint32_t>) {
    return static_cast<T>(clamp(std::int64_t{value}));
  } else if constexpr (interpolation::OneOf<T, float, engine::Vector2, engine::Vector3>) {
    return interpolation::ByNumber<T>(clamp, value);
  } else {
    return value;
  }
}

template <std::floating_point Number>
Number GetCompressedNumber(Number number, const BindingArchetypeData& data) {
  const auto& [compression, bits, precision] = data.fields.front();
  switch (compression) {
    case wire::FloatCompression::None:
      break;
    case wire::FloatCompression::Truncated:
      if constexpr (std::same_as<Number, float>) {
        return wire::GetTruncatedFloatValue(number, bits);
      } else {
        return wire::GetTruncatedDoubleValue(number, bits);
      }
    case wire::FloatCompression::FixedPoint:
      return static_cast<Number>(
          wire::CompressFixedPoint(number, data.range.min, data.range.max, precision));
  }
  return number;
}

/// The value as the others will read it.
template <interpolation::ValueKind T>
T GetCompressedValue(const T& value, const BindingArchetypeData& data) {
  using interpolation::OneOf, interpolation::ByNumber;
  const BindingLODStepData& level = data.fields.front();
  if constexpr (OneOf<T, float, double, engine::Vector2, engine::Vector3>) {
    return ByNumber<T>([&](auto number) { return GetCompressedNumber(number, data); }, value);
  } else if constexpr (std::same_as<T, engine::Quaternion>) {
    return wire::CompressQuaternion(level.bits, value);
  } else if constexpr (std::same_as<T, engine::Color>) {
    return ByNumber<T>(
        [&](float channel) { return wire::CompressFixedPoint(channel, 0, 1, level.precision); },
        value);
  } else {
    return value;
  }
}

}  // namespace quellin::bindings
