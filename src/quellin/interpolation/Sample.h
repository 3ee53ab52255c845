#pragma once
#include <cstdint>
#include <optional>
#include <string>

#include "engine/math/Scalar.h"
#include "quellin/foundation/Text.h"
#include "quellin/interpolation/InterpolationSettings.h"
#include "quellin/interpolation/ValueKinds.h"

namespace quellin::interpolation {

/// What a value was at a moment. Times are seconds of the network clock.
template <ValueKind T>
struct Sample {
  T value{};
  bool stopped = false;  // the value rests from here on
  double time = 0;
  std::optional<double> latency{};  // how old the sample was when it arrived

  /// The simulation frame of its time; -1: it came without one.
  std::int64_t Frame() const {
    return engine::ToInteger<std::int64_t>(time * InterpolationSettings::SimulationFramesPerSecond);
  }

  std::string ToString() const {
    return TextOf("Value: ", value, ", Stopped: ", stopped, " Time: ", time);
  }
};

}  // namespace quellin::interpolation
