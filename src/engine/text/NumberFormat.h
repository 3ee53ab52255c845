#pragma once
#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/text/Culture.h"

namespace engine {

class Decimal;

/// Any number on its way into a text.
class AnyNumber {
 public:
  template <std::integral Whole>
  AnyNumber(Whole value)
      : AnyNumber(std::to_string(value), static_cast<std::make_unsigned_t<Whole>>(value)) {}
  AnyNumber(float value);
  AnyNumber(double value);
  AnyNumber(const Decimal& value);

 private:
  friend std::string FormatNumber(const AnyNumber&, std::string_view, const Culture&);
  AnyNumber(std::string shortest, std::uint64_t bits)
      : shortest_(shortest), digits_(std::move(shortest)), bits_(bits) {}

  std::string shortest_;
  std::string digits_;  // all of them, without exponent; empty when there are none
  std::optional<std::uint64_t> bits_;
};

/// Writes a number in one of these forms:
///   "" "G" "R"         as short as it can be
///   "F2"               two places: 1234.50
///   "N2"               also marks between thousands: 1,234.50
///   "P2"               times a hundred, with the culture's percent sign: 12.35 %
///   "D4" "X8" "x2"     whole numbers, with so many digits at least; X and x hexadecimal
///   "0.0#" "00"        a digit for each 0, and for each # behind the point where there is one
/// Halves round to even. Throws std::invalid_argument for any other form.
std::string FormatNumber(const AnyNumber& value, std::string_view form,
                         const Culture& culture = Culture::Invariant());

/// Reads a number as the culture writes it, marks between thousands or not.
std::optional<double> ParseNumber(std::string_view text, const Culture& culture);

}  // namespace engine
