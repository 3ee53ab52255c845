/*
 * Replaces floats that are not finite by finite ones, singly or for a whole position.
 */
#include "quellin/foundation/Bounds.h"

#include <cmath>
#include <limits>

namespace quellin::bounds {

void SanitizeNanAndInfinity(float& value, bool& hasNanOrInfinity) {
  if (std::isfinite(value)) return;
  hasNanOrInfinity = true;
  // The sign survives: minus infinity becomes the lowest float.
  value = std::isnan(value) ? 0 : std::copysign(std::numeric_limits<float>::max(), value);
}

void CheckPositionForNanAndInfinity(engine::Vector3& position, const Logger& logger) {
  // Kept for the warning, which shows the position as it came.
  const auto received = position;
  bool isRepaired = false;
  for (float* value : {&position.x, &position.y, &position.z}) {
    SanitizeNanAndInfinity(*value, isRepaired);
  }
  if (isRepaired) logger.Warning(log::Warning::BoundsPositionInvalid, {{"position", received}});
}

}  // namespace quellin::bounds
