#pragma once
#include <array>
#include <chrono>
#include <concepts>
#include <cstdint>
#include <exception>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace quellin {

using TimeSpan = std::chrono::nanoseconds;
using UtcTime = std::chrono::system_clock::time_point;

/// The name of an enumeration's value, or its number if it has none. Serves enumerations with
/// values below 64; larger ones offer a function NameOf beside them.
template <class Enum>
std::string EnumText(Enum value);

/// The value of that name in any letter case, or of that number. Empty when there is none.
template <class Enum>
std::optional<Enum> ParseEnum(std::string_view text);

/// Appends a value as log lines and messages show it: True and False, numbers with a point,
/// enumerations by name, objects by their ToString(), failures by their message, nothing for none.
template <class T>
void AppendText(std::string& text, const T& value);

/// The texts of all values, one behind the other.
template <class... Values>
std::string TextOf(const Values&... values) {
  std::string text;
  (AppendText(text, values), ...);
  return text;
}

/// The texts of a list's elements with a separator between them.
template <class List>
std::string JoinText(const List& list, std::string_view separator) {
  std::string text;
  bool isFirst = true;
  for (const auto& element : list) {
    if (!std::exchange(isFirst, false)) text += separator;
    AppendText(text, element);
  }
  return text;
}

/// A time span in hours, minutes and seconds: 0:00:05, with days and fractions only when present.
std::string ShortTimeText(TimeSpan span);

/// What a failure says, none included.
std::string FailureText(const std::exception_ptr& failure);

namespace detail {

void AppendNumber(std::string& text, std::int64_t number);
void AppendNumber(std::string& text, std::uint64_t number);
void AppendNumber(std::string& text, float number);
void AppendNumber(std::string& text, double number);
void AppendTime(std::string& text, UtcTime time);
bool EqualsInAnyCase(std::string_view a, std::string_view b);
std::optional<std::int64_t> ParseNumber(std::string_view text);

// The compiler spells the value out in the name of this function.
template <auto Value>
constexpr std::string_view EnumeratorName() {
  std::string_view name = __PRETTY_FUNCTION__;
  name.remove_prefix(name.find("Value = ") + 8);
  name = name.substr(0, name.find_first_of(";]"));
  if (name.find(')') != name.npos) return {};  // "(Enum)5": no such enumerator
  return name.substr(name.rfind(':') + 1);
}

template <class Enum, std::size_t... Numbers>
constexpr auto EnumeratorNames(std::index_sequence<Numbers...>) {
  return std::array{EnumeratorName<static_cast<Enum>(Numbers)>()...};
}

template <class Enum>
inline constexpr auto kEnumeratorNames = EnumeratorNames<Enum>(std::make_index_sequence<64>());

template <class>
inline constexpr bool kNoText = false;

}  // namespace detail

template <class Enum>
std::string EnumText(Enum value) {
  std::string_view name;
  const auto number = static_cast<std::int64_t>(value);
  if constexpr (requires { NameOf(value); }) {
    name = NameOf(value);
  } else if (const auto& names = detail::kEnumeratorNames<Enum>;
             number >= 0 && number < std::ssize(names)) {
    name = names[number];
  }
  return name.empty() ? std::to_string(number) : std::string(name);
}

template <class Enum>
std::optional<Enum> ParseEnum(std::string_view text) {
  const auto& names = detail::kEnumeratorNames<Enum>;
  for (std::size_t number = 0; number < names.size(); ++number) {
    if (!names[number].empty() && detail::EqualsInAnyCase(names[number], text)) {
      return static_cast<Enum>(number);
    }
  }
  if (const auto number = detail::ParseNumber(text)) return static_cast<Enum>(*number);
  return {};
}

template <class T>
void AppendText(std::string& text, const T& value) {
  if constexpr (std::same_as<T, bool>) {
    text += value ? "True" : "False";
  } else if constexpr (std::same_as<T, char>) {
    text += value;
  } else if constexpr (std::floating_point<T>) {
    detail::AppendNumber(text, value);
  } else if constexpr (std::signed_integral<T>) {
    detail::AppendNumber(text, std::int64_t{value});
  } else if constexpr (std::unsigned_integral<T>) {
    detail::AppendNumber(text, std::uint64_t{value});
  } else if constexpr (std::is_enum_v<T>) {
    text += EnumText(value);
  } else if constexpr (std::convertible_to<const T&, std::string_view>) {
    text += std::string_view(value);
  } else if constexpr (requires { value.ToString(); }) {
    text += value.ToString();
  } else if constexpr (std::derived_from<T, std::exception>) {
    text += value.what();
  } else if constexpr (std::same_as<T, std::exception_ptr>) {
    text += FailureText(value);
  } else if constexpr (std::same_as<T, UtcTime>) {
    detail::AppendTime(text, value);
  } else if constexpr (std::convertible_to<const T&, TimeSpan>) {
    text += ShortTimeText(value);
  } else if constexpr (requires { value ? &*value : nullptr; }) {
    if (value) AppendText(text, *value);
  } else {
    static_assert(detail::kNoText<T>, "This type needs a ToString()");
  }
}

}  // namespace quellin
