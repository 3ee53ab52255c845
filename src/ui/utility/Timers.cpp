/*
 * Raises events as time passes, by two measures. The routines add up Clock::Delta frame by frame,
 * while DateTimerBehaviour and TimeTest compare Clock::Utc with a stored moment. Each
 * SetTargetTime overload ends in the one for DateTimeStruct, which converts before it stores.
 */
#include "ui/utility/Timers.h"

#include <cmath>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"

namespace zevrin::ui::utility {

using engine::Clock, engine::DateTime, engine::Routine, engine::ToText;
using Seconds = std::chrono::duration<double>;

namespace {

// One step is thus 100 nanoseconds.
constexpr int kStepsInMillisecond = 10'000;

// Makes a reading problem an exception, so that SetTargetTime leaves before it touches the target.
struct StrictReader : engine::JsonReader {
  void WhenProblem(const std::string& text) override { throw std::invalid_argument(text); }
};

}  // namespace

// The action is taken by value: the coroutine keeps its own copy through the wait, where a
// reference could dangle.
Routine BehaviourExtension::Delay(engine::Component&, float delay, std::function<void()> action) {
  co_await engine::Delay(delay);
  action();
}

void DelayedEventBehaviour::TriggerDelayedEvent() {
  // Two countdowns at once would both add to timer_.
  StopRoutines();
  StartRoutine(CountDown());
}

void DelayedEventBehaviour::LogTimer() const {
  engine::LogInfo("[DelayedEventBehaviour] Timer: " + ToText(timer_) + " seconds", this);
}

Routine DelayedEventBehaviour::CountDown() {
  timer_ = 0;
  // With a delay of 1 and frames of 0.4 s, timer_ goes 0.4, 0.8, 1.2; the time left ends at 0 and
  // the share at 1. A delay of 0 skips the loop, and with it the division.
  while (timer_ < delaySeconds) {
    timer_ += static_cast<float>(Clock::Delta());
    onTimerUpdated.Raise(timer_);
    onRemainingTimeUpdated.Raise(std::max(0.f, delaySeconds - timer_));
    onRemainingTimePercentageUpdated.Raise(engine::Clamp01(timer_ / delaySeconds));
    co_await engine::NextFrame();
  }
  onDelayedEvent.Raise();
}

void TimerEngineEvent::StartTimer() {
  onTimerStart.Raise();
  last_ = StartRoutine(Count(defaultTimerDuration));
}

Routine TimerEngineEvent::Count(float seconds) {
  // Progress is told before time is added, so it begins at 0; the 1 is told after the loop.
  for (double passed = 0; passed < seconds;) {
    onTimerProgress.Raise(static_cast<float>(passed / seconds));
    passed += Clock::Delta();
    co_await engine::NextFrame();
  }
  onTimerProgress.Raise(1);
  onTimerEnd.Raise();
}

DateTimeStruct DateTimeStruct::Of(const DateTime& date) {
  const auto [year, month, day, hour, minute, second, fraction] = date.Split();
  // Whole-number division drops what is below a millisecond: 1,239,999 steps give 123.
  return {year, month, day, hour, minute, second, fraction / kStepsInMillisecond};
}

DateTime DateTimeStruct::dateTime() const {
  // Checked before it becomes a fraction of a second, as 1000 would already make a full one.
  if (millisecond < 0 || millisecond > 999) throw std::out_of_range("There is no such millisecond");
  return DateTime({year, month, day, hour, minute, second, millisecond * kStepsInMillisecond},
                  engine::DateKind::Utc);
}

void DateTimerBehaviour::SetTargetTime(const DateTimeStruct& target) {
  // This may throw, so it comes before anything is changed.
  targetTime_ = target.dateTime();
  targetTimeStruct = target;
  engine::LogInfo("[DateTimeBehaviour] Timer set to " + ToText(targetTime_), this);
}

void DateTimerBehaviour::SetTargetTime(int year, int month, int day, int hour, int minute,
                                       int second, int millisecond) {
  SetTargetTime(DateTimeStruct{year, month, day, hour, minute, second, millisecond});
}

void DateTimerBehaviour::SetTargetTime(const std::string& dateTimeJson) {
  DateTimeStruct target;
  StrictReader reader;
  engine::FromJson(engine::ParseJson(dateTimeJson), target, reader);
  SetTargetTime(target);
}

void DateTimerBehaviour::SetTargetTime(const DateTime& target) {
  SetTargetTime(DateTimeStruct::Of(target + std::chrono::seconds(5)));
}

void DateTimerBehaviour::SetTestTime() {
  SetTargetTime(DateTime(Clock::Utc()));
}

void DateTimerBehaviour::EachFrame() {
  const Seconds left = targetTime_ - DateTime(Clock::Utc());
  if (left.count() > 0) return onRemainingTimeSeconds.Raise(left.count());
  onTimeHasCome.Raise();
  SetEnabled(false);
}

void DestroyTimer::DestroyNow() {
  // A listener of onDestroy may end the object itself. The hold keeps this component readable for
  // the IsAlive check after that.
  const engine::Hold memory(this);
  TellOnce();
  if (IsAlive()) engine::DestroyNow(&Owner());
}

void DestroyTimer::WhenStarted() {
  if (timeToDestroy > 0) engine::Destroy(&Owner(), timeToDestroy);
}

void DestroyTimer::TellOnce() {
  // The flag is set before the event, so a listener that calls DestroyNow again doesn't hear it
  // twice.
  if (!std::exchange(hasTold_, true)) onDestroy.Raise();
}

void TimeTest::WhenEnabled() {
  since_ = Clock::Utc();
}

void TimeTest::EachFrame() {
  // With a cycle of 10, 23.5 seconds are told as 3.5.
  timerEvent.Raise(
      static_cast<float>(std::fmod(Seconds(Clock::Utc() - since_).count(), cycleTime)));
}

}  // namespace zevrin::ui::utility
