#pragma once
#include <compare>
#include <cstdint>
#include <functional>
#include <string>

#include "quellin/foundation/Text.h"

namespace quellin {

/// A moment in the simulation, counted in frames of a sixtieth of a second. Stamps changes,
/// commands and inputs.
struct AbsoluteSimulationFrame {
  static constexpr std::int64_t Invalid = -1;

  std::int64_t frame = 0;

  constexpr AbsoluteSimulationFrame() = default;
  constexpr AbsoluteSimulationFrame(std::int64_t number) : frame(number) {}
  constexpr operator std::int64_t() const { return frame; }

  AbsoluteSimulationFrame& operator++() {
    ++frame;
    return *this;
  }

  /// With the lowest octet, which is what packets carry: [simframe 300 (44)]
  std::string ToString() const {
    return TextOf("[simframe ", frame, " (", static_cast<std::uint8_t>(frame), ")]");
  }
};

/// How many frames so many milliseconds are: 16 ms each, not 16.67.
constexpr AbsoluteSimulationFrame FramesOfElapsedMilliseconds(std::int64_t milliseconds) {
  return milliseconds / 16;
}

}  // namespace quellin

template <>
struct std::hash<quellin::AbsoluteSimulationFrame> {
  std::size_t operator()(quellin::AbsoluteSimulationFrame frame) const noexcept {
    return std::hash<std::int64_t>()(frame.frame);
  }
};
