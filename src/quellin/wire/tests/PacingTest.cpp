/*
 * Checks the parts that measure and pace traffic: the first two tests run on samples and a clock
 * set by hand, while the timer test waits for real callbacks from another thread.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "quellin/wire/LatencyCollection.h"
#include "quellin/wire/PeriodicTimer.h"
#include "quellin/wire/SendPacing.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::wire {
namespace {

using namespace std::chrono_literals;

TEST(LatencyCollection, IsStableWhenEnoughSamplesAgree) {
  struct Case {
    std::vector<int> latencies;
    int average;
    bool isStable;
  };
  // At most ten samples count: after eleven, the 900 has left the average. Two samples are too few
  // to be stable, and 10, 266 and 522 lie too far apart.
  for (const auto& [latencies, average, isStable] : std::vector<Case>{
           {{}, 0, false},
           {{40, 40}, 40, false},
           {{40, 40, 40}, 40, true},
           {{23, 40, 57, 40}, 40, true},
           {{10, 266, 522}, 266, false},
           {{4999, 4999, 4999, 4999, 4999, 4999, 4999, 4999, 4999, 4999, 4999}, 4999, true},
           {{900, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1}, 1, true},  // the oldest is forgotten
       }) {
    LatencyCollection collection;
    for (const int latency : latencies) collection.AddLatency(latency);
    EXPECT_EQ(collection.Ping().averageLatencyMs, average);
    EXPECT_EQ(collection.Ping().isStable, isStable) << average;
  }
}

TEST(SendPacing, KeepsTheRhythmWhenFramesDoNot) {
  TestClock clock;
  SendPacing pacing(clock);
  pacing.Restart();
  int sent = 0;
  for (int frame = 0; frame < 60 * 10; ++frame) {  // ten seconds
    if (pacing.IsDue()) {
      pacing.OnSent();
      ++sent;
    }
    // Three frames take 20 + 15 + 15 = 50 ms, so 200 sends in ten seconds are one per 50 ms.
    clock.Pass(frame % 3 == 0 ? 20ms : 15ms);
  }
  EXPECT_NEAR(sent, 200, 1);
}

TEST(PeriodicTimer, CallsUntilItGoes) {
  std::atomic<int> calls = 0;
  {
    const PeriodicTimer timer(1ms, [&] {
      ++calls;
      calls.notify_all();
      // The exception must not end the timer, or the wait for three calls would hang.
      throw std::runtime_error("goes on all the same");
    });
    while (calls < 3) calls.wait(calls);
  }
  const int last = calls;
  std::atomic<int> others = 0;
  // Five calls of a second timer leave time for a stray call of the first to show up.
  const PeriodicTimer other(1ms, [&] {
    ++others;
    others.notify_all();
  });
  while (others < 5) others.wait(others);
  EXPECT_EQ(calls, last);
}

}  // namespace
}  // namespace quellin::wire
