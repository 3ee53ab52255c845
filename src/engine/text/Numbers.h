#pragma once
#include <concepts>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Numbers and flags as texts, the same in every culture: 15, 0.1, 1E+15, True. A fraction has as
/// many digits as it takes to read the same value back.
template <std::same_as<bool> Flag>
std::string ToText(Flag value) {
  return value ? "True" : "False";
}
template <std::integral Whole>
  requires(!std::same_as<Whole, bool>)
std::string ToText(Whole value) {
  return std::to_string(value);
}
std::string ToText(float value);
std::string ToText(double value);

/// Reads a whole text as a number of the wanted type: sign, digits and, for fractions, point and
/// exponent; blanks around it do not matter. None for anything else and for what the type cannot
/// hold, so "12.0" is no int.
template <class Number>
std::optional<Number> ParseNumber(std::string_view text);

/// Reads "True" and "False" in any case, blanks around them or not.
std::optional<bool> ParseFlag(std::string_view text);

/// Digits with at most one point, and nothing else. How amounts come from outside.
bool IsPlainNumber(std::string_view text);

}  // namespace engine
