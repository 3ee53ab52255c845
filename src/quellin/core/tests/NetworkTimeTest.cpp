/*
 * Steps a network clock by hand and tells it which frame the server is at. The first server frame
 * sets the clock. Later ones change the speed at which it runs, or set it anew when the distance
 * is too great. Times are passed as a growing total, and the fixture records resets and fixed
 * steps in the order in which they are raised.
 */
#include "quellin/core/NetworkTime.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/core/IClient.h"
#include "quellin/foundation/Log.h"

namespace quellin::core {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr double kFrame = 1.0 / 60;

class NetworkTimeTest : public testing::Test {
 protected:
  NetworkTimeTest() {
    // Lets a new time scale take full effect at the next step, so tests can compare exact values.
    time.smoothTimeScaleChange = false;
    time.OnTimeReset.Add([this] { events.push_back("reset"); });
    time.OnFixedNetworkUpdate.Add([this] { events.push_back("fixed"); });
    time.OnLateFixedNetworkUpdate.Add([this] { events.push_back("late"); });
  }

  void Pass(double seconds, bool stopApplyingServerFrames = false) {
    now += seconds;
    time.Step(now, stopApplyingServerFrames);
  }
  void Receive(std::int64_t serverFrame, Ping ping = {}) {
    time.SetServerSimulationFrame(serverFrame, ping);
  }

  double now = 0;
  NetworkTime time{Log::GetLogger<NetworkTimeTest>()};
  std::vector<std::string> events;
};

TEST_F(NetworkTimeTest, CountsSixtyFramesASecondWhateverTheStepsAre) {
  // Half a microsecond short of a frame still counts as one.
  Pass(kFrame - 5e-7);
  EXPECT_EQ(time.ClientSimulationFrame(), 1);
  for (int i = 0; i < 1000; ++i) Pass(0.0371);
  EXPECT_NEAR(static_cast<double>(time.ClientSimulationFrame()), now * 60, 1);
  EXPECT_NEAR(time.TimeAsDouble(), now, 1e-5);
}

TEST_F(NetworkTimeTest, ALongStepIsCutAndAPauseIsNotMadeUpFor) {
  time.maximumDeltaTime = 0.05;
  Pass(0.1);
  // 0.1 seconds would be 6 frames, but the step is cut to 0.05, which is 3.
  EXPECT_EQ(time.ClientSimulationFrame(), 3);
  time.pause = true;
  Pass(10);
  time.pause = false;
  // The ten paused seconds must not be added by the first step after the pause.
  Pass(0);
  EXPECT_EQ(time.ClientSimulationFrame(), 3);
}

TEST_F(NetworkTimeTest, TheFirstFrameOfAServerSetsTheClock) {
  Pass(1);
  Receive(1000);
  EXPECT_EQ(time.ClientSimulationFrame(), 1000);
  EXPECT_EQ(time.ConnectionSimulationFrame(), 1000);
  EXPECT_LT(time.SessionTimeAsDouble(), kFrame);
  EXPECT_THAT(events, ElementsAre("reset"));
  // Two frames of difference neither move the clock nor reset it again.
  Receive(1002);
  EXPECT_EQ(time.ClientSimulationFrame(), 1000);
  EXPECT_THAT(events, ElementsAre("reset"));

  Receive(1100);
  ASSERT_GT(time.TargetTimeScale(), 1);
  // With false the reset raises no event, and the target set by frame 1100 is dropped.
  time.Reset(0, false);
  EXPECT_EQ(time.TargetTimeScale(), 1) << "there is nobody to catch up with";
  EXPECT_EQ(time.SessionTimeAsDouble(), 0);
  EXPECT_THAT(events, ElementsAre("reset"));
}

TEST_F(NetworkTimeTest, SteersTowardsTheServerAndJumpsWhenTooFarAway) {
  const struct {
    int ahead;
    double target;
  } cases[] = {{3, 1}, {4, 0.96}, {-3, 1}, {-20, 1.2}, {50, 0.5}, {256, 0.5}, {-256, 1.5}};
  Receive(1000);
  for (const auto& [ahead, target] : cases) {
    Receive(1000 - ahead);
    EXPECT_DOUBLE_EQ(time.TargetTimeScale(), target) << ahead;
    EXPECT_EQ(time.ClientSimulationFrame(), 1000);
    // A step of no length applies the target but leaves the frame at 1000 for the next case.
    Pass(0);
    EXPECT_EQ(time.NetworkTimeScaleAsDouble(), time.TargetTimeScale());
  }
  // 256 frames were still steered. At 257 the clock jumps, backwards too.
  Receive(1000 - 257);
  EXPECT_EQ(time.ClientSimulationFrame(), 743);
}

TEST_F(NetworkTimeTest, CanAimAtWhereTheServerIsNow) {
  time.accountForPing = true;
  Receive(1000);
  Receive(990, {.isStable = false, .latestLatencyMs = 60});
  EXPECT_EQ(time.TargetTimeScale(), 1) << "nobody knows how far away it is";
  Receive(990, {.isStable = true, .latestLatencyMs = 60});
  // 60 ms are 3.6 frames, of which 3 count. The server is taken to be at 993, so the client is 7
  // ahead: 1 - 0.07.
  EXPECT_DOUBLE_EQ(time.TargetTimeScale(), 0.93);
}

TEST_F(NetworkTimeTest, CatchesUpWithADriftingServerAndNeverGoesBack) {
  time.smoothTimeScaleChange = true;
  time.multiClientMode = true;
  Receive(1000);
  double last = time.TimeAsDouble();
  // One minute, in which the server gains 36 frames.
  for (int frame = 1; frame <= 60 * 60; ++frame) {
    Pass(kFrame);
    // The server's clock is 1 % faster, and every tenth packet comes late.
    if (frame % 3 == 0) Receive(1000 + frame * 101 / 100 - (frame % 30 == 0 ? 6 : 0));
    ASSERT_GE(time.TimeAsDouble(), last);
    last = time.TimeAsDouble();
  }
  EXPECT_NEAR(static_cast<double>(time.ClientSimulationFrame()), 1000 + 60 * 60 * 1.01, 8);
  // The one reset is from the first frame, so the drift was made up by speed alone, without a
  // jump.
  EXPECT_THAT(events, ElementsAre("reset"));
}

TEST_F(NetworkTimeTest, FixedStepsComeInTurnWhateverListenersThrow) {
  const engine::CaughtLines lines;
  // Added after the fixture's listener. What it throws is logged, and the late event still
  // follows.
  time.OnFixedNetworkUpdate.Add([] { throw std::runtime_error("tripped"); });
  time.fixedTimeStep = 0.02;
  Pass(0.05);
  EXPECT_THAT(events, ElementsAre("fixed", "late", "fixed", "late"));
  // Two steps take 0.04 of the 0.05 seconds. The remaining 0.01 is kept and completes a third step
  // below.
  EXPECT_EQ(time.ClientFixedSimulationFrame(), 2);
  Pass(0.01);
  EXPECT_EQ(time.ClientFixedSimulationFrame(), 3);
  EXPECT_THAT(lines.Texts().at(0), HasSubstr("tripped"));

  time.Reset(600);
  // 600 frames are 10 seconds, or 500 steps of 0.02.
  EXPECT_EQ(time.ClientFixedSimulationFrame(), 500);
}

TEST_F(NetworkTimeTest, FramesOfTheServerCanWait) {
  Receive(1000);
  // From here on, server frames are stored but not applied.
  Pass(0, true);
  Receive(1010);
  Receive(1020);
  EXPECT_EQ(time.ServerSimulationFrame(), 1000);
  Pass(0);
  // Of the two stored frames the newest counts. It is 20 ahead of the client, hence the scale of
  // 1.2.
  EXPECT_EQ(time.ServerSimulationFrame(), 1020);
  EXPECT_DOUBLE_EQ(time.TargetTimeScale(), 1.2);
}

}  // namespace
}  // namespace quellin::core
