#pragma once
#include <concepts>
#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Entity.h"

namespace quellin::interpolation {

// Samples are copied every frame, so texts and byte arrays are shared, not copied with them. None
// is a missing text, which is not an empty one.
using Text = std::shared_ptr<const std::string>;
using Bytes = std::shared_ptr<std::vector<std::uint8_t>>;

template <class T, class... Kinds>
concept OneOf = (std::same_as<T, Kinds> || ...);

/// Any value that replicates.
using UntypedValue =
    std::variant<bool, char16_t, std::int8_t, std::uint8_t, std::int16_t, std::uint16_t,
                 std::int32_t, std::uint32_t, std::int64_t, std::uint64_t, float, double,
                 engine::Vector2, engine::Vector3, engine::Quaternion, engine::Color, Text, Bytes,
                 Entity, ClientID>;

template <class T, class Values>
inline constexpr bool isKindOf = false;
template <class T, class... Kinds>
inline constexpr bool isKindOf<T, std::variant<Kinds...>> = OneOf<T, Kinds...>;

/// The kinds of values that replicate.
template <class T>
concept ValueKind = isKindOf<T, UntypedValue>;

/// Makes a value from what `make` returns for each of its numbers. It gets the numbers that the
/// other values, of the same build, have in that place.
template <class T, class Make, class... Values>
T ByNumber(const Make& make, Values&&... values) {
  const auto number = [&make](auto&&... numbers) { return static_cast<float>(make(numbers...)); };
  if constexpr (std::floating_point<T>) {
    return make(values...);
  } else if constexpr (std::same_as<T, engine::Vector2>) {
    return {number(values.x...), number(values.y...)};
  } else if constexpr (std::same_as<T, engine::Vector3>) {
    return {number(values.x...), number(values.y...), number(values.z...)};
  } else if constexpr (std::same_as<T, engine::Quaternion>) {
    return {number(values.x...), number(values.y...), number(values.z...), number(values.w...)};
  } else {
    return {number(values.r...), number(values.g...), number(values.b...), number(values.a...)};
  }
}

}  // namespace quellin::interpolation
