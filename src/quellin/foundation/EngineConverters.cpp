/*
 * Converts engine vectors, quaternions and colors to and from a comma-separated JSON text. Both
 * directions treat a value as a plain array of its numbers by bit_cast, so the order in the text
 * is the order of the fields in memory. Writing passes each number through SevenDigits(); reading
 * splits the text, parses each part and refuses a text with too few. ReadJson() reports a wrong
 * JSON type and an unreadable text with different exceptions.
 */
#include "quellin/foundation/EngineConverters.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <ranges>
#include <stdexcept>
#include <string>

#include "engine/text/Numbers.h"
#include "quellin/foundation/Text.h"
#include "quellin/foundation/TypeName.h"

namespace quellin {
namespace {

/// All of these types are nothing but numbers of one kind.
template <class T>
using Number = std::conditional_t<std::same_as<T, engine::Color32>, std::uint8_t, float>;
// The count follows from the size: a Vector3 has three floats, a Color32 four bytes. A type with
// padding or mixed members would break this.
template <class T>
using Numbers = std::array<Number<T>, sizeof(T) / sizeof(Number<T>)>;

std::string SevenDigits(std::uint8_t value) {
  return std::to_string(value);
}

/// An exponent only from 1E+07 up and below 1E-05.
std::string SevenDigits(float value) {
  // Rounds to seven significant digits first, so that the exponent read below already reflects the
  // rounding. 1234.5 becomes "1.234500e+03".
  char scientific[32];
  std::snprintf(scientific, sizeof scientific, "%.6e", value);
  std::string digits = scientific;
  const auto mark = digits.find('e');
  if (mark == digits.npos) return engine::ToText(value);  // no number, or infinite

  const int exponent = std::atoi(digits.c_str() + mark + 1);
  const bool isFixed = exponent >= -5 && exponent < 7;
  if (isFixed) {
    char fixed[32];
    // With 6 - exponent decimals the number again has seven significant digits: for 1234.5 the
    // exponent is 3, which gives "1234.500" and, after trimming, "1234.5".
    std::snprintf(fixed, sizeof fixed, "%.*f", 6 - exponent, value);
    digits = fixed;
  } else {
    digits.resize(mark);
  }
  // Zeros are trimmed only behind a point. 1200000 is printed without one and must keep its zeros.
  if (digits.find('.') != digits.npos) {
    digits.resize(digits.find_last_not_of('0') + 1);
    if (digits.back() == '.') digits.pop_back();
  }
  if (isFixed) return digits;
  // Writes the sign and at least two digits, so 1.5e-6 ends up as "1.5E-06".
  std::snprintf(scientific, sizeof scientific, "E%+03d", exponent);
  return digits + scientific;
}

/// Also the words that stand for what is no number or infinite.
template <class N>
std::optional<N> ParsePart(std::string_view text) {
  if constexpr (std::floating_point<N>) {
    if (text == "NaN") return std::numeric_limits<N>::quiet_NaN();
    if (text == "Infinity") return std::numeric_limits<N>::infinity();
    if (text == "-Infinity") return -std::numeric_limits<N>::infinity();
  }
  return engine::ParseNumber<N>(text);
}

template <class T>
std::optional<T> Parse(std::string_view text) {
  Numbers<T> numbers;
  std::size_t count = 0;
  for (const auto part : std::views::split(text, ',')) {
    // Further parts are not even parsed, so "1,2,3,x" still reads as a Vector3.
    if (count == numbers.size()) break;
    const auto number = ParsePart<Number<T>>({part.begin(), part.end()});
    if (!number) return {};
    numbers[count++] = *number;
  }
  // The array starts out uninitialized, so it may be used only once every place has been filled.
  if (count < numbers.size()) return {};
  return std::bit_cast<T>(numbers);
}

// Names the type for the error message. ReadJson() has dealt with null and text before, so what is
// left at the end is taken for a number.
std::string_view KindOf(const engine::Json& json) {
  if (json.IsObject()) return "Object";
  if (json.IsList()) return "Array";
  if (json.As<bool>()) return "Boolean";
  return json.As<double>() ? "Float" : "Integer";
}

}  // namespace

template <class T>
engine::Json EngineValueConverter<T>::WriteJson(const T& value) {
  std::string text;
  for (const auto number : std::bit_cast<Numbers<T>>(value)) {
    text += (text.empty() ? "" : ",") + SevenDigits(number);
  }
  return text;
}

template <class T>
std::optional<T> EngineValueConverter<T>::ReadJson(const engine::Json& json) {
  if (json.IsNull()) return {};
  const auto* text = json.As<std::string>();
  if (!text) {
    throw std::runtime_error(TextOf("Invalid token type. Expected: String, Was: ", KindOf(json)));
  }
  if (const auto value = Parse<T>(*text)) return value;
  throw std::runtime_error(TextOf("Failed to deserialize ", TypeName<T>(), " from '", *text, "'"));
}

// The templates are defined in this file, so other files can link only against the types listed
// here. A new type needs its own line, and its own case in Number if it is not made of floats.
template struct EngineValueConverter<engine::Vector2>;
template struct EngineValueConverter<engine::Vector3>;
template struct EngineValueConverter<engine::Quaternion>;
template struct EngineValueConverter<engine::Color>;
template struct EngineValueConverter<engine::Color32>;

}  // namespace quellin
