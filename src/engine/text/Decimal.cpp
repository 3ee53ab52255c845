/*
 * Turns plain decimal text into a count of 10^-18 units in a 128-bit integer, and back. Parse
 * drops the point and reads the whole digits and exactly 18 places as one integer. ToText peels
 * the digits off from the right, then sets the point again.
 */
#include "engine/text/Decimal.h"

#include <algorithm>

#include "engine/text/Numbers.h"

namespace engine {

std::optional<Decimal> Decimal::Parse(std::string_view text) {
  if (!IsPlainNumber(text)) return std::nullopt;
  const auto point = std::min(text.find('.'), text.size());
  std::string digits(text.substr(0, point));
  digits.erase(0, digits.find_first_not_of('0'));
  // Twenty whole digits and 18 places make 38 digits, which stay below the 128-bit limit of about
  // 1.7 * 10^38.
  if (digits.size() > 20) return std::nullopt;
  // What lies beyond the last place is lost.
  std::string places(text.substr(std::min(point + 1, text.size())));
  places.resize(kPlaces, '0');
  Units units = 0;
  for (const char digit : digits + places) units = units * 10 + (digit - '0');
  return FromUnits(units);
}

std::string ToText(const Decimal& value) {
  const bool negative = value.units_ < 0;
  std::string text;
  for (auto left = negative ? -value.units_ : value.units_; left > 0; left /= 10) {
    text += static_cast<char>('0' + static_cast<int>(left % 10));
  }
  // The digits are still reversed, so these zeros end up in front: 0.5 has 18 digits and gets a
  // nineteenth to stand before the point.
  text.resize(std::max<std::size_t>(text.size(), Decimal::kPlaces + 1), '0');
  std::reverse(text.begin(), text.end());
  text.insert(text.size() - Decimal::kPlaces, 1, '.');
  text.resize(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  return negative ? '-' + text : text;
}

}  // namespace engine
