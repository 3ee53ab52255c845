/*
 * Converts colours between floats, bytes, sRGB, linear light and text. Comparing and printing
 * borrow the Vector4 versions, with alpha as w.
 */
#include "engine/math/Color.h"

#include <charconv>

#include "engine/math/Vector.h"

namespace engine {

Color32 ToColor32(const Color& color) {
  // Clamping first keeps values out of range at 0 or 255. 0.5 gives 127.5, which rounds to the
  // even 128.
  const auto channel = [](float value) {
    return ToInteger<std::uint8_t>(Round(Clamp01(value) * 255));
  };
  return {channel(color.r), channel(color.g), channel(color.b), channel(color.a)};
}

bool Same(const Color& x, const Color& y) {
  return Same(Vector4{x.r, x.g, x.b, x.a}, Vector4{y.r, y.g, y.b, y.a});
}

float SrgbToLinear(float channel) {
  return channel <= 0.04045f ? channel / 12.92f : std::pow((channel + 0.055f) / 1.055f, 2.4f);
}

float LinearToSrgb(float channel) {
  return channel <= 0.0031308f ? channel * 12.92f : 1.055f * std::pow(channel, 1 / 2.4f) - 0.055f;
}

Color SrgbToLinear(const Color& c) {
  return {SrgbToLinear(c.r), SrgbToLinear(c.g), SrgbToLinear(c.b), c.a};
}

Color LinearToSrgb(const Color& c) {
  return {LinearToSrgb(c.r), LinearToSrgb(c.g), LinearToSrgb(c.b), c.a};
}

// Brings each accepted form to eight digits before reading: "#f80" doubles to ff8800, then gains
// ff as alpha.
std::optional<Color> ParseColor(std::string_view text) {
  if (!text.starts_with('#')) return std::nullopt;
  std::string digits(text.substr(1));
  if (digits.size() == 3 || digits.size() == 4) {
    std::string doubled;
    for (const char digit : digits) doubled.append(2, digit);
    digits = doubled;
  }
  if (digits.size() == 6) digits += "ff";
  if (digits.size() != 8) return std::nullopt;
  std::uint32_t value = 0;
  const char* end = digits.data() + digits.size();
  // Reading stops at the first character that is no hexadecimal digit, so only a stop at the very
  // end means that all were good. Eight digits just fill the 32 bits.
  if (std::from_chars(digits.data(), end, value, 16).ptr != end) return std::nullopt;
  // Red sits in the top byte; the cast drops the bits above the wanted eight.
  const auto channel = [value](int shift) { return static_cast<std::uint8_t>(value >> shift); };
  return Color(Color32{channel(24), channel(16), channel(8), channel(0)});
}

std::string ToText(const Color& c) {
  return ToText(Vector4{c.r, c.g, c.b, c.a});
}

}  // namespace engine
