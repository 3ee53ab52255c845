#pragma once
#include "quellin/foundation/DateTimeProvider.h"

namespace quellin {

/// Stands still until a test moves it.
class TestClock : public IDateTimeProvider {
 public:
  UtcTime UtcNow() const override { return now; }
  void Pass(TimeSpan time) { now += time; }

  UtcTime now{std::chrono::hours(1)};
};

}  // namespace quellin
