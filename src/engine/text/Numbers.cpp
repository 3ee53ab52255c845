/*
 * Writes floating-point numbers as the shortest digits that read back to the same value, and reads
 * texts into numbers and flags. Both ways of number conversion use the standard character
 * conversions, which ignore the locale. Writing splits a number into digits and a power of ten and
 * then chooses between plain and exponent form. Reading strips blanks and checks the start of the
 * text before it converts.
 */
#include "engine/text/Numbers.h"

#include <charconv>
#include <cmath>
#include <cstdint>

#include "engine/text/Texts.h"

namespace engine {
namespace {

/// Digits with the point where it belongs; with an exponent when it would lie too far away.
template <class Number>
std::string Shortest(Number value, int usualDigits) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
  // Also catches -0.0, which is therefore written without its sign.
  if (value == 0) return "0";

  char buffer[32];
  // Without a precision, to_chars gives the fewest digits that read back exactly. The scientific
  // form is always one digit, perhaps a point and more digits, then 'e' and the power, which the
  // steps below rely on.
  const auto end = std::to_chars(std::begin(buffer), std::end(buffer), std::abs(value),
                                 std::chars_format::scientific);
  std::string digits(buffer, end.ptr);
  const auto mark = digits.find('e');
  const int exponent = std::stoi(digits.substr(mark + 1));
  digits.resize(mark);
  if (digits.size() > 1) digits.erase(1, 1);  // the point

  const int count = static_cast<int>(digits.size());
  const std::string sign = value < 0 ? "-" : "";
  // The exponent form starts where plain digits would need more padding than usual: 1e14 stays
  // plain, 1e15 becomes 1E+15. A number with more digits than usual stays plain as long as no
  // zeros must be added, as 1234567890123456 does.
  if (exponent < -4 || exponent >= std::max(count, usualDigits)) {
    if (count > 1) digits.insert(1, ".");
    const auto power = std::to_string(std::abs(exponent));
    return sign + digits + (exponent < 0 ? "E-" : "E+") + (power.size() < 2 ? "0" : "") + power;
  }
  // 0.0001 has the digit 1 and exponent -4, so three zeros go between point and digit.
  if (exponent < 0) return sign + "0." + std::string(-exponent - 1, '0') + digits;
  // 1500 has the digits 15 and exponent 3, so two zeros follow.
  if (count <= exponent + 1) return sign + digits + std::string(exponent + 1 - count, '0');
  return sign + digits.insert(exponent + 1, ".");
}

}  // namespace

std::string ToText(float value) {
  return Shortest(value, 7);
}
std::string ToText(double value) {
  return Shortest(value, 15);
}

template <class Number>
std::optional<Number> ParseNumber(std::string_view text) {
  constexpr std::string_view kBlanks = " \t\r\n\v\f";
  // In a blank text nothing is found; min keeps the cut within the text, and below npos + 1 wraps
  // to 0, which leaves it empty.
  text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
  text = text.substr(0, text.find_last_not_of(kBlanks) + 1);
  const bool signed_ = text.starts_with('+') || text.starts_with('-');
  const std::string_view digits = text.substr(signed_);
  // The library would also read "inf" and "nan".
  if (digits.empty() || !(digits[0] == '.' || (digits[0] >= '0' && digits[0] <= '9'))) return {};
  // from_chars takes a minus but no plus.
  if (text[0] == '+') text = digits;

  Number value{};
  const char* end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, value);
  // Stopping early means something else follows, like the ".0" of "12.0" for an int.
  if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
  return value;
}

// The template's body is known only here, so other files can link to just these types.
template std::optional<std::int8_t> ParseNumber(std::string_view);
template std::optional<std::uint8_t> ParseNumber(std::string_view);
template std::optional<std::int16_t> ParseNumber(std::string_view);
template std::optional<std::uint16_t> ParseNumber(std::string_view);
template std::optional<std::int32_t> ParseNumber(std::string_view);
template std::optional<std::uint32_t> ParseNumber(std::string_view);
template std::optional<std::int64_t> ParseNumber(std::string_view);
template std::optional<std::uint64_t> ParseNumber(std::string_view);
template std::optional<float> ParseNumber(std::string_view);
template std::optional<double> ParseNumber(std::string_view);

std::optional<bool> ParseFlag(std::string_view text) {
  const std::string flag = ToLower(Trim(text));
  if (flag == "true") return true;
  if (flag == "false") return false;
  return std::nullopt;
}

bool IsPlainNumber(std::string_view text) {
  return std::count(text.begin(), text.end(), '.') <= 1 &&
         text.find_first_of("0123456789") != text.npos &&
         text.find_first_not_of("0123456789.") == text.npos;
}

}  // namespace engine
