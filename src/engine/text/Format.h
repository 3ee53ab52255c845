#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "engine/text/Culture.h"
#include "engine/text/DateTime.h"
#include "engine/text/NumberFormat.h"
#include "engine/text/Numbers.h"

namespace engine {

/// Something to be put into a text: a text, flag, number, date or span of time, an optional one of
/// these, or whatever has a ToText().
class FormatArgument {
 public:
  template <class T>
  explicit FormatArgument(const T& value) : value_(Taken(value)) {}

  std::string Text(std::string_view form, const Culture& culture) const;

 private:
  using Value = std::variant<std::string, AnyNumber, DateTime, TimeSpan>;

  template <class T>
  static Value Taken(const T& value) {
    if constexpr (std::is_convertible_v<const T&, std::string_view>) {
      return std::string(std::string_view(value));
    } else if constexpr (std::is_convertible_v<const T&, AnyNumber> && !std::is_same_v<T, bool>) {
      return AnyNumber(value);
    } else if constexpr (std::is_same_v<T, DateTime>) {
      return value;
    } else if constexpr (std::is_convertible_v<const T&, TimeSpan>) {
      return TimeSpan(value);
    } else if constexpr (requires { value.has_value(); }) {
      return value ? Taken(*value) : Value();
    } else {
      return ToText(value);
    }
  }

  Value value_;
};

/// Puts values into a text: "{0}" stands for the first, "{1:P2}" for the second in one of the forms
/// of FormatNumber() or FormatDate(), "{{" for a brace. Throws std::invalid_argument for a text
/// that is no such format or asks for a value that is not there.
std::string FormatAll(std::string_view format, std::span<const FormatArgument> values,
                      const Culture& culture);

template <class... T>
std::string Format(const Culture& culture, std::string_view format, const T&... values) {
  const std::array<FormatArgument, sizeof...(T)> all{FormatArgument(values)...};
  return FormatAll(format, all, culture);
}
/// The same in every culture.
template <class... T>
std::string Format(std::string_view format, const T&... values) {
  return Format(Culture::Invariant(), format, values...);
}

}  // namespace engine
