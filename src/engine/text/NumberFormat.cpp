/*
 * Writes numbers by a form and a culture, working on decimal text rather than on binary values.
 * AnyNumber holds the shortest text and the full digits; FormatNumber returns the former for plain
 * forms and otherwise loads the latter into Digits, which rounds, shifts and groups them as
 * characters. Forms made only of 0, # and points go to Custom, while a letter with an optional
 * count picks one of the fixed forms. ParseNumber goes the other way, from a culture's marks to a
 * plain number.
 */
#include "engine/text/NumberFormat.h"

#include <charconv>
#include <stdexcept>

#include "engine/text/Decimal.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

// The type is kept so that a float gets its own shortest digits: 0.1f gives "0.1", where widening
// to double would give 0.10000000149011612.
template <class Fraction>
std::string AllDigits(Fraction value) {
  // Infinities and NaN have no digits. FormatNumber takes the empty text as a sign to return the
  // shortest text whatever the form.
  if (!std::isfinite(value)) return "";
  char buffer[400];
  const auto end =
      std::to_chars(std::begin(buffer), std::end(buffer), value, std::chars_format::fixed);
  return std::string(buffer, end.ptr);
}

/// Digits, with `places` of them behind the point.
struct Digits {
  bool negative;
  std::string all;
  int places;

  // "-12.50" becomes negative, all "1250" and places 2. The point exists only as that count, so
  // moving it costs no arithmetic.
  explicit Digits(std::string_view plain)
      : negative(plain.starts_with('-')), all(plain.substr(negative)) {
    const auto point = all.find('.');
    places = point == all.npos ? 0 : static_cast<int>(all.size() - point) - 1;
    if (point != all.npos) all.erase(point, 1);
  }

  // Brings the number to exactly `wanted` places, with zeros or by rounding half to even: 2.5
  // becomes 2, and 3.5 becomes 4.
  void Round(int wanted) {
    if (places <= wanted) {
      all.append(wanted - places, '0');
      places = wanted;
      return;
    }
    // At least one digit must remain after the cut, since the last one is read below to see
    // whether it is odd.
    all.insert(0, std::max(0, places - wanted + 1 - static_cast<int>(all.size())), '0');
    const std::string rest = all.substr(all.size() - (places - wanted));
    all.resize(all.size() - rest.size());
    places = wanted;
    const bool odd = (all.back() - '0') % 2 != 0;
    const std::string half = '5' + std::string(rest.size() - 1, '0');
    // Both strings have the same length, so comparing them as texts compares them as numbers.
    if (rest > half || (rest == half && odd)) Increase();
  }

  // Adds one in the last place and carries to the left. When all digits were 9, a new one goes in
  // front: "999" becomes "1000", with places unchanged.
  void Increase() {
    for (auto digit = all.rbegin(); digit != all.rend(); ++digit) {
      if (*digit != '9') {
        ++*digit;
        return;
      }
      *digit = '0';
    }
    all.insert(0, 1, '1');
  }

  /// With so many digits before the point at least, and marks between thousands if there is one.
  std::string Text(int before, const std::string& point, const std::string& group) const {
    const auto split = std::max<int>(0, static_cast<int>(all.size()) - places);
    std::string whole = all.substr(0, split);
    // Leading zeros go first and come back only as far as asked: 0.5 is ".5" for a `before` of 0
    // and "0.5" for 1.
    whole.erase(0, whole.find_first_not_of('0'));
    if (static_cast<int>(whole.size()) < before) whole.insert(0, before - whole.size(), '0');
    // Working from the right keeps the places still to come valid: 1234567 gets its marks at 4 and
    // then at 1.
    for (int i = static_cast<int>(whole.size()) - 3; i > 0; i -= 3) whole.insert(i, group);
    const std::string fraction = all.substr(split);
    // Judged after rounding, so that -0.4 without places is "0" and not "-0".
    const bool isZero = all.find_first_not_of('0') == all.npos;
    return (negative && !isZero ? "-" : "") + whole + (places ? point + fraction : "");
  }
};

std::string Custom(Digits digits, std::string_view form, const Culture& culture) {
  const auto point = std::min(form.find('.'), form.size());
  const auto before = form.substr(0, point);
  const auto behind = form.substr(std::min(point + 1, form.size()));
  // Rounds to all places of the form, then drops zeros beyond those marked 0. With "0.0#", 2.504
  // becomes 2.50 and then "2.5", but 2 stays "2.0".
  digits.Round(static_cast<int>(behind.size()));
  const int wanted = static_cast<int>(std::count(behind.begin(), behind.end(), '0'));
  while (digits.places > wanted && digits.all.back() == '0') {
    digits.all.pop_back();
    --digits.places;
  }
  return digits.Text(static_cast<int>(std::count(before.begin(), before.end(), '0')), culture.point,
                     "");
}

std::string Hexadecimal(std::uint64_t bits, int digits, bool upper) {
  // 64 bits take at most 16 hexadecimal digits.
  char buffer[16];
  const auto end = std::to_chars(std::begin(buffer), std::end(buffer), bits, 16);
  std::string text(buffer, end.ptr);
  if (upper) text = ToUpper(text);
  return std::string(std::max<int>(0, digits - static_cast<int>(text.size())), '0') + text;
}

}  // namespace

AnyNumber::AnyNumber(float value) : shortest_(ToText(value)), digits_(AllDigits(value)) {}
AnyNumber::AnyNumber(double value) : shortest_(ToText(value)), digits_(AllDigits(value)) {}
AnyNumber::AnyNumber(const Decimal& value) : shortest_(ToText(value)), digits_(shortest_) {}

std::string FormatNumber(const AnyNumber& value, std::string_view form, const Culture& culture) {
  const auto bad = [&] { return std::invalid_argument("No number form: " + std::string(form)); };
  if (value.digits_.empty()) return value.shortest_;
  if (form.empty() || form == "G" || form == "R") {
    return Replace(value.shortest_, ".", culture.point);
  }
  Digits digits(value.digits_);
  if (form.find_first_not_of("0#.") == form.npos) return Custom(digits, form, culture);

  const char kind = form[0];
  const bool isWhole = kind == 'D' || kind == 'X' || kind == 'x';
  // A letter alone means two places, or for D and X no least number of digits. D and X also need
  // the value's bits, and without them the form is refused.
  const auto count = form.size() == 1 ? (isWhole ? 0 : 2) : ParseNumber<int>(form.substr(1));
  if (!count || *count < 0 || *count > 99 || (isWhole && !value.bits_)) throw bad();
  switch (kind) {
    case 'D':
      return digits.Text(std::max(1, *count), "", "");
    case 'X':
    case 'x':
      return Hexadecimal(*value.bits_, *count, kind == 'X');
    case 'P':
      // Two places must exist before the point moves by two: 5 becomes "500" with none left.
      // Moving before the last rounding keeps the digits it needs, so 0.125 is 12.5 and, as P0,
      // 12.
      digits.Round(std::max(2, digits.places));
      digits.places -= 2;
      digits.Round(*count);
      return culture.beforePercent + digits.Text(1, culture.point, culture.group) +
             culture.afterPercent;
    case 'F':
    case 'N':
      digits.Round(*count);
      return digits.Text(1, culture.point, kind == 'N' ? culture.group : "");
  }
  // Reached by a letter that no case knows, even if its count was valid.
  throw bad();
}

std::optional<double> ParseNumber(std::string_view text, const Culture& culture) {
  // Group marks must go before the point is replaced. Where they are "." and the point is ",",
  // "1.234,5" becomes "1234,5" and then "1234.5"; the other way round, the new point would be
  // removed too.
  const auto plain = Replace(text, culture.group, "");
  return ParseNumber<double>(Replace(plain, culture.point, "."));
}

}  // namespace engine
