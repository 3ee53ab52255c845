#include "session/CommonClock.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "engine/web/WebRequest.h"
#include "session/Environment.h"

namespace zevrin::session {

using engine::DateTime, engine::TimeSpan;

namespace {

// By how much this device's clock is behind: something between these.
struct Behind {
  TimeSpan least, most;
};
std::optional<Behind> known;
bool isSharpening = false;

bool IsSharp() {
  return known && known->most - known->least <= std::chrono::milliseconds(50);
}

}  // namespace

DateTime CommonClock::Now() {
  return DateTime(engine::Clock::Utc()) + (known ? known->most : TimeSpan());
}

void CommonClock::Learn(const std::string& date, Moment asked) {
  const auto second = engine::ParseDate(date, "ddd, dd MMM yyyy HH:mm:ss 'GMT'");
  if (!second) return;
  const Behind told{*second - DateTime(engine::Clock::Utc()),
                    *second + std::chrono::seconds(1) - DateTime(asked)};
  if (told.most < told.least) return;  // this device's clock was set meanwhile
  if (!known) known = told;
  // Where it contradicts what was known, one of the clocks has been set since, or goes wrong.
  known->least = std::clamp(known->least, told.least, told.most);
  known->most = std::clamp(known->most, told.least, told.most);
}

engine::Task<> CommonClock::Sharpen() {
  constexpr int kMostQuestions = 10;
  if (std::exchange(isSharpening, true)) co_return;
  for (int i = 0; i < kMostQuestions && !IsSharp(); ++i) {
    if (known) {
      // At the turn of a second, the answer tells in which half of the doubt the truth lies.
      const DateTime guess = DateTime(engine::Clock::Utc()) + (known->least + known->most) / 2;
      const std::chrono::duration<double> left =
          TimeSpan(std::chrono::seconds(1)) - guess.TimeOfDay() % std::chrono::seconds(1);
      co_await engine::RealDelay(left.count());
    }
    engine::WebRequest request("HEAD", ApiUrl("/"));
    request.SetTimeout(5);
    const auto asked = engine::Clock::Utc();
    request.Send();
    co_await request.Completion();
    const std::string date = request.Header("Date");
    if (date.empty()) break;
    Learn(date, asked);
  }
  isSharpening = false;
}

}  // namespace zevrin::session
