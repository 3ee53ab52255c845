#pragma once
#include <boost/describe/enum.hpp>
#include <boost/describe/enumerators.hpp>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

// Names of the values of an enumeration that BOOST_DESCRIBE_ENUM names once, beneath it.

namespace engine {

struct EnumName {
  const char* name;
  std::int64_t value;
};

/// A value's name, or its number when it has none.
std::string NameOf(std::int64_t value, std::span<const EnumName> names);
/// Reads a name, exactly as written, or a number.
std::optional<std::int64_t> ParseEnum(std::string_view text, std::span<const EnumName> names);

template <class Enum>
concept DescribedEnum =
    std::is_enum_v<Enum> && boost::describe::has_describe_enumerators<Enum>::value;

/// All names, in the order in which they are described.
template <DescribedEnum Enum>
std::span<const EnumName> EnumNames() {
  static constexpr auto kNames =
      []<template <class...> class List, class... Value>(List<Value...>) {
        return std::array{EnumName{Value::name, static_cast<std::int64_t>(Value::value)}...};
      }(boost::describe::describe_enumerators<Enum>());
  return kNames;
}

template <DescribedEnum Enum>
std::string ToText(Enum value) {
  return NameOf(static_cast<std::int64_t>(value), EnumNames<Enum>());
}

template <DescribedEnum Enum>
std::optional<Enum> ParseEnum(std::string_view text) {
  const auto value = ParseEnum(text, EnumNames<Enum>());
  return value ? std::optional(static_cast<Enum>(*value)) : std::nullopt;
}

}  // namespace engine
