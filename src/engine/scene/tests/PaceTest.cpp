/*
 * Checks that Pace gives the components below it fewer frames without losing time, by comparing a
 * slowed Stopwatch with a free one in the same world.
 */
#include "engine/scene/Pace.h"

#include <gmock/gmock.h>

#include "engine/loop/Clock.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

struct Stopwatch : Component {
  void EachPhysicsStep() override { ++physicsSteps; }
  void EachFrame() override {
    ++steps;
    seconds += Clock::Delta();
    if (fails) throw std::runtime_error("It fails");
  }
  void EachFrameLate() override { ++lateSteps; }

  int physicsSteps = 0, steps = 0, lateSteps = 0;
  double seconds = 0;
  bool fails = false;
};

struct PaceTest : ::testing::Test {
  Stopwatch& Below(const Component& above) {
    return SceneObject::Make("Limb", &above.GetTransform()).Add<Stopwatch>();
  }

  TestWorld world;
  // The order of these members counts: the world comes first, and slowed is made below pace.
  Pace& pace = world.Add<Pace>();
  Stopwatch& slowed = Below(pace);
  Stopwatch& free = world.Add<Stopwatch>();
};

TEST_F(PaceTest, WhoLivesInFewerFramesLosesNoTime) {
  pace.stride = 4;
  world.Frames(40);
  EXPECT_EQ(slowed.steps, 10);
  EXPECT_EQ(slowed.lateSteps, 10);
  EXPECT_EQ(slowed.physicsSteps, free.physicsSteps);
  for (const int stride : {7, 3, 1}) {
    // Ending with a stride of 1 pays out the time still owed, so both sums cover the same 70
    // frames.
    pace.stride = stride;
    world.Frames(10);
  }
  EXPECT_NEAR(slowed.seconds, free.seconds, 1e-9);
  EXPECT_NEAR(free.seconds, 70.0 / 60, 1e-9);
}

TEST_F(PaceTest, SlowFramesMakeNobodyWaitLong) {
  pace.stride = 8;
  // With frames of a quarter second, a stride of 8 would mean waits of two seconds; each frame is
  // expected to step instead.
  world.Frames(8, 0.25);
  EXPECT_EQ(slowed.steps, 8);
}

TEST_F(PaceTest, TheNearestCountsAndOneThatIsOffOrGoneSlowsNobody) {
  auto& inner = SceneObject::Make("Hand", &pace.GetTransform()).Add<Pace>();
  const Stopwatch& finger = Below(inner);
  pace.stride = 0;
  world.Frames(30);
  EXPECT_EQ(slowed.steps, 0);
  EXPECT_EQ(finger.steps, 30);
  pace.SetEnabled(false);
  world.Frames(2);
  DestroyNow(&pace);
  world.Frames(2);
  EXPECT_EQ(slowed.steps, 4);
}

TEST_F(PaceTest, AStepThatFailsLeavesTheClockAsItWas) {
  pace.stride = 4;
  slowed.fails = true;
  world.Frames(12);
  // A slowed step sees a longer delta. If the exception left it in place, the free one would count
  // more than 12 / 60 = 0.2 seconds.
  EXPECT_NEAR(free.seconds, 0.2, 1e-9);
}

}  // namespace
}  // namespace engine
