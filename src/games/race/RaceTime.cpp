/*
 * Converts race times from seconds to milliseconds and to text.
 */
#include "games/race/RaceTime.h"

#include <cmath>

#include "engine/text/Format.h"

namespace zevrin::games::race {

int ToMilliseconds(float seconds) {
  constexpr double kMost = std::numeric_limits<int>::max();
  const double milliseconds = seconds * 1000;  // in single precision, as the clock's times are
  // Clamped before the cast, which is undefined for a double outside int's range; negative times
  // become 0.
  return static_cast<int>(std::clamp(std::nearbyint(milliseconds), 0.0, kMost));
}

std::string RaceTimeText(int milliseconds) {
  // 61230 gives "01:01:23"; the last digit is cut off, not rounded.
  return engine::Format("{0:D2}:{1:D2}:{2:D2}", milliseconds / 60'000 % 60,
                        milliseconds / 1000 % 60, milliseconds / 10 % 100);
}

}  // namespace zevrin::games::race
