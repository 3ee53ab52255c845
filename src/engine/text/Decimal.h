#pragma once
#include <compare>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// An amount of money: decimal, exact to 18 places, up to 10^20.
class Decimal {
 public:
  Decimal() = default;
  Decimal(int whole) : units_(whole * kOne) {}

  /// Reads digits with at most one point, and nothing else: no sign, blank, group mark or exponent.
  static std::optional<Decimal> Parse(std::string_view text);

  Decimal operator-() const { return FromUnits(-units_); }
  friend Decimal operator+(Decimal a, Decimal b) { return FromUnits(a.units_ + b.units_); }
  friend Decimal operator-(Decimal a, Decimal b) { return FromUnits(a.units_ - b.units_); }
  friend auto operator<=>(const Decimal&, const Decimal&) = default;

  /// As short as it can be: "12.5". FormatNumber() knows other forms.
  friend std::string ToText(const Decimal& value);

 private:
  __extension__ using Units = __int128;
  static constexpr int kPlaces = 18;
  static constexpr Units kOne = 1'000'000'000'000'000'000;

  static Decimal FromUnits(Units units) {
    Decimal value;
    value.units_ = units;
    return value;
  }

  Units units_ = 0;
};

}  // namespace engine
