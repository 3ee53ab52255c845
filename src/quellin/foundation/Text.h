#pragma once
#include <chrono>
#include <concepts>
#include <exception>
#include <ranges>
#include <string>
#include <string_view>
#include <utility>

#include "engine/text/DateFormat.h"
#include "engine/text/DateTime.h"
#include "engine/text/Enumeration.h"
#include "engine/text/Numbers.h"

namespace quellin {

using engine::TimeSpan;
using UtcTime = std::chrono::system_clock::time_point;

/// Appends a value as log lines and messages show it: True and False, numbers with a point,
/// described enumerations by name, objects by their ToString(), failures by their message, lists
/// with commas, nothing for none.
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

/// What a failure says; nothing for none.
std::string FailureText(const std::exception_ptr& failure);

namespace detail {

using engine::ToText;

template <class T>
std::string EngineText(const T& value) requires requires {
  ToText(value);
}
{ return ToText(value); }

template <class>
inline constexpr bool kHasText = false;

}  // namespace detail

template <class T>
void AppendText(std::string& text, const T& value) {
  if constexpr (std::same_as<T, char>) {
    text += value;
  } else if constexpr (std::convertible_to<const T&, std::string_view>) {
    text += std::string_view(value);
  } else if constexpr (requires { value.ToString(); }) {
    text += value.ToString();
  } else if constexpr (std::same_as<T, TimeSpan>) {
    text += engine::ToShortText(value);
  } else if constexpr (requires { detail::EngineText(value); }) {
    text += detail::EngineText(value);
  } else if constexpr (std::derived_from<T, std::exception>) {
    text += value.what();
  } else if constexpr (std::same_as<T, std::exception_ptr>) {
    text += FailureText(value);
  } else if constexpr (std::same_as<T, UtcTime>) {
    text += engine::FormatDate(engine::DateTime(value), "yyyy-MM-dd HH:mm:ss");
  } else if constexpr (requires { value ? &*value : nullptr; }) {
    if (value) AppendText(text, *value);
  } else if constexpr (std::ranges::range<const T>) {
    text += JoinText(value, ", ");
  } else {
    static_assert(detail::kHasText<T>,
                  "Give this type a ToString(), or name its values with BOOST_DESCRIBE_ENUM");
  }
}

}  // namespace quellin
