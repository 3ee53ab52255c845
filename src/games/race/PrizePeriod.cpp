/*
 * Asks for a room's current period and its fund, and turns the answers into text for events. Take
 * computes the time left once, from the end date and the UTC clock, and stores it in the static
 * timeDifference_. Tick counts that value down and doesn't ask the clock again, so Take has to
 * come first.
 */
#include "games/race/PrizePeriod.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"

namespace zevrin::games::race {

using engine::Culture, engine::DateTime, engine::Format, engine::LogInfo;
using namespace std::chrono_literals;

namespace {

std::string PeriodUrl(const std::string& what, const std::string& room) {
  const auto url = session::ApiUrl("/api/v1/skyrush/records/history/" + what +
                                   "?room_uid=" + engine::PercentEncode(room));
  LogInfo(url);
  return url;
}

// Hours aren't wrapped at 24: 4 days and 4 hours give "100:00:00". After the end the parts turn
// negative, as in "00:00:-30".
std::string CountdownText(engine::TimeSpan left) {
  return Format("{0:00}:{1:00}:{2:00}", left / 1h, left / 1min % 60, left / 1s % 60);
}

}  // namespace

std::string GetDrawingPeriodApiRequest::CreateUrl() {
  return PeriodUrl("current", room_uid);
}

void GetDrawingPeriodApiRequest::OnSuccessCallback(const DrawingPeriodResponse& response) {
  PeriodRequest::OnSuccessCallback(response);
  onSuccessPeriodID.Raise(response.data.id);
}

std::string GetRewardFundApiRequest::CreateUrl() {
  return PeriodUrl("reward-fund", room_uid);
}

void DrawingPeriodManager::Take(const DrawingPeriodResponse& answer) {
  const std::string& date = answer.data.date_end;
  LogInfo(Tag() + "On Success DrawingPeriod request " + date);
  const auto end = engine::ParseAnyDate(date, Culture::Invariant());
  if (!end) return engine::LogError(Tag() + "The end of the period is no date: " + date, this);

  // A date without a zone is taken as UTC as it stands; one that names its zone is converted
  // first.
  const bool namesZone = end->Kind() == engine::DateKind::Local;
  timeDifference_ = (namesZone ? end->ToUtc() : *end) - DateTime(engine::Clock::Utc());
  // Compares whole minutes: with 15 as the limit, 00:15:59 is still soon, and 00:16:00 isn't.
  const bool endsSoon = timeDifference_ / 1min <= _deltaMinutesToEnd;
  auto& event = endsSoon ? OnLastMinutesGrawingPeriodGet : OnBaseGrawingPeriodGet;
  event.Raise(CountdownText(timeDifference_));
}

engine::Routine DrawingPeriodManager::Tick() {
  for (int tick = 0; tick < _timeToShowTimerText; ++tick) {
    co_await engine::Delay(1);
    timeDifference_ -= 1s;
    _timerText->text = CountdownText(timeDifference_);
  }
  _drawingPeriod->SetActive(false);
}

void RewardFundManager::Take(const RewardFundResponse& answer) {
  LogInfo(Tag() + Format(Culture::Current(), "On Success RewardFund request {0}", answer.data));
  OnRewardFundSet.Raise(engine::ToText(answer.data));
}

}  // namespace zevrin::games::race
