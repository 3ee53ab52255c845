#pragma once
#include <chrono>
#include <functional>
#include <string>

#include "engine/scene/Types.h"
#include "engine/text/DateTime.h"
#include "ui/utility/Relays.h"

// Events that come with time. Those that count game time end when their object is deactivated.

namespace zevrin::ui::utility {

namespace BehaviourExtension {
/// A routine that waits and then acts, for the caller to start on the component.
engine::Routine Delay(engine::Component& component, float delay, std::function<void()> action);
}  // namespace BehaviourExtension

/// Counts down when it is triggered, and tells each frame how far it is.
class DelayedEventBehaviour : public engine::Component {
 public:
  float delaySeconds = 1;
  engine::Event<> onDelayedEvent;
  engine::Event<float> onTimerUpdated;                    // seconds that have passed
  engine::Event<float> onRemainingTimeUpdated;            // seconds that are left
  engine::Event<float> onRemainingTimePercentageUpdated;  // the share that has passed, 0 to 1

  /// A countdown that is under way starts anew.
  void TriggerDelayedEvent();
  void LogTimer() const;

 private:
  engine::Routine CountDown();
  float timer_ = 0;
};
BOOST_DESCRIBE_STRUCT(DelayedEventBehaviour, (),
                      (delaySeconds, onDelayedEvent, onTimerUpdated, onRemainingTimeUpdated,
                       onRemainingTimePercentageUpdated, TriggerDelayedEvent, LogTimer))

/// Timers that tell their progress. Several may run side by side.
class TimerEngineEvent : public engine::Component {
 public:
  float defaultTimerDuration = 5;  // seconds
  bool startOnEnable = true;
  engine::Event<> onTimerStart;
  engine::Event<float> onTimerProgress;  // 0 to 1
  engine::Event<> onTimerEnd;

  void StartTimer();
  /// The one that was started last.
  void StopTimer() { last_.Stop(); }

 protected:
  void WhenEnabled() override {
    if (startOnEnable) StartTimer();
  }

 private:
  engine::Routine Count(float seconds);
  engine::RunningRoutine last_;
};
BOOST_DESCRIBE_STRUCT(TimerEngineEvent, (),
                      (defaultTimerDuration, startOnEnable, onTimerStart, onTimerProgress,
                       onTimerEnd, StartTimer, StopTimer))

/// A moment in UTC, as scenes and hosts write it.
struct DateTimeStruct {
  int year = 0;
  int month = 0;
  int day = 0;
  int hour = 0;
  int minute = 0;
  int second = 0;
  int millisecond = 0;

  static DateTimeStruct Of(const engine::DateTime& date);
  /// Throws std::out_of_range for a date that no calendar shows.
  engine::DateTime dateTime() const;
};
BOOST_DESCRIBE_STRUCT(DateTimeStruct, (), (year, month, day, hour, minute, second, millisecond))

/// Counts down to a moment of the wall clock, and switches itself off when that has come.
class DateTimerBehaviour : public engine::Component {
 public:
  DateTimeStruct targetTimeStruct;
  engine::Event<double> onRemainingTimeSeconds;
  engine::Event<> onTimeHasCome;

  /// These throw for what is no date, and the target stays as it was.
  void SetTargetTime(const DateTimeStruct& target);
  void SetTargetTime(int year, int month, int day, int hour, int minute, int second,
                     int millisecond);
  void SetTargetTime(const std::string& dateTimeJson);
  /// Five seconds after that moment, or after now.
  void SetTargetTime(const engine::DateTime& target);
  void SetTestTime();

 protected:
  void WhenCreated() override { targetTime_ = targetTimeStruct.dateTime(); }
  void EachFrame() override;

 private:
  engine::DateTime targetTime_;
};
BOOST_DESCRIBE_STRUCT(DateTimerBehaviour, (),
                      (targetTimeStruct, onRemainingTimeSeconds, onTimeHasCome, SetTestTime))

/// Ends its object after a while.
class DestroyTimer : public engine::Component {
 public:
  float timeToDestroy = 1;    // seconds from its start; 0: never
  engine::Event<> onDestroy;  // once, whoever ends it

  void DestroyNow();

 protected:
  void WhenStarted() override;
  void WhenDestroyed() override { TellOnce(); }

 private:
  void TellOnce();
  bool hasTold_ = false;
};
BOOST_DESCRIBE_STRUCT(DestroyTimer, (), (timeToDestroy, onDestroy, DestroyNow))

/// Tells each frame the seconds of the wall clock since it was enabled, starting over in cycles.
class TimeTest : public OnApplicationFocusBehaviour {
 public:
  float cycleTime = 10;
  engine::Event<float> timerEvent;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  std::chrono::system_clock::time_point since_;
};
BOOST_DESCRIBE_STRUCT(TimeTest, (OnApplicationFocusBehaviour), (cycleTime, timerEvent))

}  // namespace zevrin::ui::utility
