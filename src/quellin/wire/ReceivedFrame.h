#pragma once
#include <stdexcept>

#include "quellin/foundation/SimulationFrame.h"

namespace quellin::wire {

/// A frame that somebody has sent. Throws std::out_of_range for a time that no clock reaches: so
/// frames can be added up and subtracted without a thought.
inline AbsoluteSimulationFrame ReceivedFrame(std::int64_t number) {
  constexpr std::int64_t kEndOfTime = std::int64_t{1} << 52;
  if (number < -kEndOfTime || number > kEndOfTime) {
    throw std::out_of_range(TextOf("Invalid simulation frame: ", number));
  }
  return number;
}

}  // namespace quellin::wire
