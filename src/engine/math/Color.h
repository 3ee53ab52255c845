#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/math/Scalar.h"

namespace engine {

/// Channels from 0 to 1. A new one is clear black.
struct Color {
  float r = 0;
  float g = 0;
  float b = 0;
  float a = 0;

  static const Color clear, black, white, red, green, blue;

  friend bool operator==(const Color&, const Color&) = default;
};

inline constexpr Color Color::clear{0, 0, 0, 0};
inline constexpr Color Color::black{0, 0, 0, 1};
inline constexpr Color Color::white{1, 1, 1, 1};
inline constexpr Color Color::red{1, 0, 0, 1};
inline constexpr Color Color::green{0, 1, 0, 1};
inline constexpr Color Color::blue{0, 0, 1, 1};

/// Eight bits a channel.
struct Color32 {
  std::uint8_t r = 0;
  std::uint8_t g = 0;
  std::uint8_t b = 0;
  std::uint8_t a = 0;

  explicit operator Color() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }

  friend bool operator==(const Color32&, const Color32&) = default;
};

Color32 ToColor32(const Color& color);

inline Color operator+(const Color& x, const Color& y) {
  return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a};
}
inline Color operator-(const Color& x, const Color& y) {
  return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a};
}
inline Color operator*(const Color& c, float f) {
  return {c.r * f, c.g * f, c.b * f, c.a * f};
}
inline Color operator*(const Color& x, const Color& y) {
  return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a};
}
inline Color Lerp(const Color& x, const Color& y, float t) {
  return x + (y - x) * Clamp01(t);
}

/// Equal to the eye.
bool Same(const Color& x, const Color& y);

/// Between the values that pictures store and those that light adds up in.
float SrgbToLinear(float channel);
float LinearToSrgb(float channel);
/// The same for a colour. Alpha stays.
Color SrgbToLinear(const Color& color);
Color LinearToSrgb(const Color& color);

/// Reads "#" and 3, 4, 6 or 8 hexadecimal digits. Alpha is 1 when it is not given.
std::optional<Color> ParseColor(std::string_view text);

std::string ToText(const Color& color);

}  // namespace engine
