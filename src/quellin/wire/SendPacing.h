#pragma once
#include <cstdint>
#include <mutex>

#include "quellin/foundation/DateTimeProvider.h"

namespace quellin::wire {

/// Says when the next packet is due, so that they leave as often as the server wants them. From
/// every thread.
class SendPacing {
 public:
  explicit SendPacing(const IDateTimeProvider& clock) : clock_(clock) {}

  void SetFrequency(std::uint8_t packetsPerSecond);  // 0 counts as 1
  std::uint8_t Frequency() const;

  /// The next packet is due at once.
  void Restart();
  bool IsDue() const;
  void OnSent();

 private:
  const IDateTimeProvider& clock_;
  mutable std::mutex mutex_;
  std::uint8_t frequency_ = 20;
  UtcTime lastSendTime_;
  UtcTime nextSendTime_;
};

}  // namespace quellin::wire
