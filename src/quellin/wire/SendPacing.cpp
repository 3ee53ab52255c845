#include "quellin/wire/SendPacing.h"

#include <algorithm>
#include <cmath>

namespace quellin::wire {

void SendPacing::SetFrequency(std::uint8_t packetsPerSecond) {
  const std::lock_guard lock(mutex_);
  frequency_ = std::max<std::uint8_t>(1, packetsPerSecond);
}

std::uint8_t SendPacing::Frequency() const {
  const std::lock_guard lock(mutex_);
  return frequency_;
}

void SendPacing::Restart() {
  const std::lock_guard lock(mutex_);
  lastSendTime_ = nextSendTime_ = clock_.UtcNow();
}

bool SendPacing::IsDue() const {
  const std::lock_guard lock(mutex_);
  return clock_.UtcNow() >= nextSendTime_;
}

// A late packet makes the next wait shorter, one sent before its time makes it longer. Only after a
// long pause does the rhythm begin anew.
void SendPacing::OnSent() {
  const std::lock_guard lock(mutex_);
  const TimeSpan interval = std::chrono::milliseconds(std::lround(1000.0 / frequency_));
  const UtcTime now = clock_.UtcNow();
  const bool isInRhythm = now - lastSendTime_ < 2 * interval;
  nextSendTime_ = isInRhythm ? now + interval - (now - nextSendTime_) % interval : now;
  lastSendTime_ = now;
}

}  // namespace quellin::wire
