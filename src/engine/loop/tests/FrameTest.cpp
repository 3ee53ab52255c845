/*
 * Runs whole frames and checks the work at their start, sleep between them, and the limit on fixed
 * steps. The clocks, phases and limit are shared by the process, so time is compared as
 * differences.
 */
#include "engine/loop/Frame.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/loop/Clock.h"
#include "engine/loop/Sleep.h"
#include "engine/loop/StepTime.h"

namespace engine {
namespace {

TEST(Frame, WorkAtItsStartMayAskForMoreSuchWork) {
  int done = 0;
  Frame::RunFirst([&] {
    if (done > 0) return;
    for (int i = 0; i < 100; ++i) Frame::RunFirst([&] { ++done; });
  });
  Frame::RunFirst([&] { ++done; });
  Frame::Run(0.01);
  // One from the second piece, and 100 from those that the first one added while the list was
  // being run.
  EXPECT_EQ(done, 101);
}

TEST(Frame, IsNoLongerForANightAsleep) {
  Frame::Run(0.01);
  const double now = Clock::Now(), unscaled = Clock::UnscaledNow();
  PassAsleep(8 * 3600);
  Frame::Run(0.02);
  EXPECT_DOUBLE_EQ(Clock::UnscaledDelta(), 0.02);
  EXPECT_NEAR(Clock::Now() - now, 0.02, 1e-9);
  EXPECT_NEAR(Clock::UnscaledNow() - unscaled, 8 * 3600 + 0.02, 1e-6);
}

TEST(Frame, LeavesOutFixedStepsThatThereIsNoTimeFor) {
  int steps = 0;
  Frame::Fill("FixedUpdate", "Physics", [&] {
    ++steps;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  });
  const auto stepsOfNext = [&] {
    steps = 0;
    Frame::Run(0.2);
    return steps;
  };
  EXPECT_EQ(stepsOfNext(), 10) << "as a test wants it";
  LimitStepTime(0.05);
  // Each step sleeps at least 0.02 s, so a fourth could begin only after 0.06 s, past the limit.
  EXPECT_THAT(stepsOfNext(), testing::AllOf(testing::Ge(1), testing::Le(3)));
  LimitStepTime(60);
  // 0.2 s at 1/50 s a step; steps owed from the frame before would make it more.
  EXPECT_EQ(stepsOfNext(), 10) << "what was left out isn't made up for";
}

}  // namespace
}  // namespace engine
