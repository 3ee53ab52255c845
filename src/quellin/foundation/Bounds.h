#pragma once
#include <algorithm>
#include <concepts>
#include <string_view>

#include "engine/math/Vector.h"
#include "quellin/foundation/Logger.h"

namespace quellin::bounds {

/// The maximum wins over a larger minimum.
template <std::integral Whole>
constexpr Whole Clamp(Whole value, Whole min, Whole max) {
  return std::min(std::max(value, min), max);
}

/// Logs a warning when a value is out of range. Fractions may miss it by 0.001.
template <class Number>
void Check(Number value, Number min, Number max, std::string_view variableName,
           const Logger& logger) {
  constexpr Number kTolerance = std::floating_point<Number> ? Number(0.001) : Number(0);
  const bool isOut = std::floating_point<Number>
                         ? value < min - kTolerance || value > max + kTolerance
                         : value < min || value > max;
  if (!isOut) return;
  logger.Warning(
      log::Warning::BoundsVariable,
      {{"name", variableName}, {"allowed", TextOf("[", min, ", ", max, "]")}, {"actual", value}});
}

/// Puts 0 in place of what is no number, and the largest float in place of an infinite one. Sets
/// the flag if it did, and leaves it alone otherwise.
void SanitizeNanAndInfinity(float& value, bool& hasNanOrInfinity);

/// The same for a position, with a warning.
void CheckPositionForNanAndInfinity(engine::Vector3& position, const Logger& logger);

}  // namespace quellin::bounds
