#include "session/CommonClock.h"

#include <optional>

#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"

namespace zevrin::session {

using engine::DateTime, engine::TimeSpan;

namespace {

std::optional<TimeSpan> ahead;  // of this device's clock, at most

}  // namespace

DateTime CommonClock::Now() {
  return DateTime(engine::Clock::Utc()) + ahead.value_or(TimeSpan());
}

void CommonClock::Learn(const std::string& date, Moment asked) {
  const auto second = engine::ParseDate(date, "ddd, dd MMM yyyy HH:mm:ss 'GMT'");
  if (!second) return;
  const TimeSpan least = *second - DateTime(engine::Clock::Utc());
  const TimeSpan most = *second + std::chrono::seconds(1) - DateTime(asked);
  // Where two answers contradict each other, one of the clocks has been set meanwhile.
  if (!ahead || *ahead > most || *ahead < least) ahead = most;
}

}  // namespace zevrin::session
