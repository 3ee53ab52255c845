/*
 * Lets timers run in a simulated world for set frames or seconds and compares the text of what
 * they raised. Listen() notes an event by its word or its value, and Heard() returns the notes in
 * order and begins afresh, so one comparison proves order and count together. Listeners are added
 * before the step whose events count.
 */
#include "ui/utility/Timers.h"

#include "engine/loop/Clock.h"
#include "ui/utility/tests/RelayTest.h"

namespace zevrin::ui::utility {
namespace {

using namespace engine;
using namespace std::chrono_literals;
using Timers = RelayTest;

TEST_F(Timers, ACountdownStartsAnewAndEndsOnce) {
  auto& timer = world.Add<DelayedEventBehaviour>();
  timer.delaySeconds = 0.625f;
  Listen(timer.onRemainingTimeUpdated);
  Listen(timer.onDelayedEvent, "due");
  world.Frames(1, 0.25);
  // The second trigger comes with 0.125 left, and 0.375 (0.625 - 0.25) is heard again: it starts
  // over instead of going on. Six frames are more than it needs, so a second "due" would show.
  for (const int frames : {1, 6}) {
    timer.TriggerDelayedEvent();
    world.Frames(frames, 0.25);
  }
  EXPECT_EQ(Heard(), "0.375 0.125 0.375 0.125 0 due ");
  // Without a delay the event comes in the call itself, with no frame between.
  timer.delaySeconds = 0;
  timer.TriggerDelayedEvent();
  EXPECT_EQ(Heard(), "due ");
}

TEST_F(Timers, RunSideBySideAndOnlyTheLastIsStopped) {
  world.Frames(1, 0.25);
  // Asleep until the listeners are there, because activation already starts a first timer.
  auto& timer = Asleep<TimerEngineEvent>();
  timer.defaultTimerDuration = 0.5f;
  Listen(timer.onTimerStart, "start");
  Listen(timer.onTimerProgress);
  Listen(timer.onTimerEnd, "end");
  timer.Owner().SetActive(true);
  timer.StartTimer();
  // This ends the timer of StartTimer() alone. The first goes on, by 0.25 / 0.5 a frame; if both
  // ran, 0.5 and 1 would come twice.
  timer.StopTimer();
  world.Frames(4, 0.25);
  EXPECT_EQ(Heard(), "start 0 start 0 0.5 1 end ");
}

TEST_F(Timers, ADelayedCallEndsWithItsComponent) {
  int calls = 0;
  for (const bool stays : {true, false}) {
    auto& runner = world.Add<Ear>();
    // Due after 1 s: the first runner is still active at 1.1 s, the second is switched off at 0.9
    // s.
    runner.StartRoutine(BehaviourExtension::Delay(runner, 1, [&] { ++calls; }));
    world.Seconds(0.9);
    runner.Owner().SetActive(stays);
    world.Seconds(0.2);
  }
  EXPECT_EQ(calls, 1);
}

TEST_F(Timers, ADateComesOnceAndWhatIsNoDateIsRefused) {
  FrameClock::SetUtc(std::chrono::sys_days(2030y / 1 / 31) + 12h + 57s);
  auto& timer = *Build(R"({"name": "Clock", "components": [{"type": "DateTimerBehaviour",
      "targetTimeStruct": {"year": 2031, "month": 1, "day": 1}}]})")
                     .Get<DateTimerBehaviour>();
  timer.SetTestTime();
  // Five seconds after the clock's 12:00:57, so the minute has to carry.
  EXPECT_EQ(timer.targetTimeStruct.dateTime(), DateTime({2030, 1, 31, 12, 1, 2}));
  for (const char* bad : {"soon", "[]", R"({"year": 2030, "month": 4, "day": 31})",
                          R"({"year": 2030, "month": 4, "day": 3, "hour": "late"})",
                          R"({"year": 2030, "month": 4, "day": 3, "millisecond": 2000000})"}) {
    EXPECT_ANY_THROW(Types::Call(timer, "SetTargetTime", {bad})) << bad;
  }
  // The month is still January, so no refused date with its month 4 was written even in part.
  EXPECT_EQ(timer.targetTimeStruct.month, 1);

  Listen(timer.onRemainingTimeSeconds);
  Listen(timer.onTimeHasCome, "now");
  // Of the 5 s, 3 and 1 are left after two frames; the third brings the event and the last two
  // nothing.
  world.Frames(5, 2);
  EXPECT_EQ(Heard(), "3 1 now ");
  Types::Call(timer, "SetTargetTime", {2040, 2, 29, 0, 0, 0, 0});
  EXPECT_EQ(timer.targetTimeStruct.year, 2040);
  EXPECT_FALSE(timer.IsEnabled());
}

TEST_F(Timers, AnObjectsEndIsToldOnceHoweverItComes) {
  const Ref<DestroyTimer> due = &world.Add<DestroyTimer>(), lasting = &world.Add<DestroyTimer>();
  // Zero means no end of its own: it outlasts the 2.9 s that finish the other.
  lasting->timeToDestroy = 0;
  Listen(due->onDestroy, "due");
  Listen(lasting->onDestroy, "asked");
  world.Seconds(0.9);
  EXPECT_TRUE(due);
  world.Seconds(2);
  lasting->DestroyNow();
  EXPECT_FALSE(lasting);
  EXPECT_EQ(Heard(), "due asked ");
}

TEST_F(Timers, ACycleStartsOver) {
  FrameClock::SetUtc(std::chrono::sys_days(2030y / 1 / 1));
  Listen(world.Add<TimeTest>().timerEvent);
  world.Frames(4, 4);
  // After 8 comes 12, which is heard as 2: what goes beyond the cycle of 10 is carried over.
  EXPECT_EQ(Heard(), "4 8 2 6 ");
}

}  // namespace
}  // namespace zevrin::ui::utility
