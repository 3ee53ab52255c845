#pragma once
#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/Signal.h"

namespace quellin::wire {

/// Notices when nothing has come from the other side for too long.
class Timeout {
 public:
  explicit Timeout(const IDateTimeProvider& clock) : clock_(clock) {}

  void Start(TimeSpan after) {
    after_ = after;
    lastTime_ = clock_.UtcNow();
  }

  /// To be called regularly. Reports a silence again and again until something comes.
  void Check(bool hasSomethingCome, const Signal<const ConnectionException&>& onError) {
    const UtcTime now = clock_.UtcNow();
    if (hasSomethingCome) lastTime_ = now;
    if (hasSomethingCome || now - lastTime_ < after_) return;
    onError.Raise(ConnectionTimeoutException(
        after_, "Connection timeout: no valid message received in time"));
  }

 private:
  const IDateTimeProvider& clock_;
  TimeSpan after_{};
  UtcTime lastTime_;
};

}  // namespace quellin::wire
