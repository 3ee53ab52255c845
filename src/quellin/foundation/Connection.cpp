/*
 * Keeps the disconnect timeout as float milliseconds and converts it from and to TimeSpan; both
 * setters pass through the same lower limit.
 */
#include "quellin/foundation/Connection.h"

#include <algorithm>
#include <cmath>

namespace quellin {

const CustomPayload CustomPayload::Empty;

void ConnectionSettings::SetDisconnectTimeoutMilliseconds(float milliseconds) {
  // Negative values become zero, and so does NaN, because std::max returns its first argument when
  // the comparison is false.
  disconnectTimeoutMilliseconds_ = std::max(0.0f, milliseconds);
}

TimeSpan ConnectionSettings::DisconnectTimeout() const {
  return std::chrono::milliseconds(std::llround(disconnectTimeoutMilliseconds_));
}

void ConnectionSettings::SetDisconnectTimeout(TimeSpan timeout) {
  // A float holds whole milliseconds exactly up to 16777216, about 4.6 hours; longer timeouts may
  // be rounded.
  SetDisconnectTimeoutMilliseconds(std::chrono::duration<float, std::milli>(timeout).count());
}

}  // namespace quellin
