/*
 * Plays samples through an interpolator at 60 frames a second and checks the shown value and the
 * delay when samples come late, get lost, stop or restart with another clock. The fixture stamps a
 * sample with the frame it was sent on and passes the current frame as its arrival, so the age of
 * a sample becomes its latency. Its regular samples lie three frames apart, which fits the rate of
 * 20 it is built with: 3 / 60 = 0.05 seconds. Smaller tests cover teleport distance, samples
 * without a frame, and settings.
 */
#include "quellin/interpolation/BindingInterpolator.h"

#include <gmock/gmock.h>

#include <limits>

namespace quellin::interpolation {
namespace {

using engine::Quaternion, engine::Vector2, engine::Vector3;

/// A number that arrives from elsewhere and is shown at 60 frames a second.
struct Shown {
  InterpolationSettings& settings = InterpolationSettings::CreateDefault();
  BindingInterpolator<float> interpolator{settings, 20};
  int frame = 0;
  float value = 0;

  void Receive(float sample, int age = 6, bool stopped = false) {
    // With the usual age of 6 a sample has travelled 6 / 60 = 0.1 seconds.
    interpolator.AppendSample(sample, stopped, frame - age, frame);
  }
  /// Shows the next frame and returns how far the value went.
  float Step() {
    const float before = value;
    value = interpolator.PerformInterpolation(value, ++frame / 60.);
    return value - before;
  }
  /// A value that grows by one each frame, sampled every third one.
  void Run(int frames) {
    while (frames-- > 0) {
      // The value equals the frame on which it was sent, so the current frame minus the shown
      // value tells the delay in frames.
      if (frame % 3 == 0) Receive(frame - 6);
      Step();
    }
  }
};

TEST(BindingInterpolator, ShowsAnEvenWayAlthoughSamplesComeLateOrNever) {
  Shown shown;
  // Extra frames of travel, so samples take 6 to 8 frames. As they are sent three frames apart and
  // the delays differ by 2 at most, none overtakes another.
  const int delays[] = {0, 2, 1, 2, 0, 1, 2, 0};
  for (int i = 0; shown.frame < 300; ++i) {
    const int sent = i * 3;
    const int arrives = sent + 6 + delays[i % 8];
    while (shown.frame < arrives) {
      const float way = shown.Step();
      // The first 60 frames are not judged, which gives the delay time to settle.
      if (shown.frame < 60) continue;
      EXPECT_GT(way, 0.5f) << shown.frame;
      EXPECT_LT(way, 1.5f) << shown.frame;
    }
    // One sample in seven is lost, which leaves a gap of six frames to bridge.
    if (i % 7 != 3) shown.Receive(sent, shown.frame - sent);
  }
  // One interval, the way through the network and a frame.
  EXPECT_NEAR(shown.interpolator.Delay(), 0.05 + 0.115 + 1 / 60., 0.02);
}

TEST(BindingInterpolator, HaltsSixIntervalsAfterTheNewestSample) {
  Shown shown;
  shown.Run(60);
  const Sample<float> newest = *shown.interpolator.GetLastSample();
  while (!shown.interpolator.IsStopped()) {
    shown.Step();
    // Bounds the loop, so that an interpolator that never stops fails the test instead of hanging
    // it.
    ASSERT_LT(shown.frame, 200);
  }
  EXPECT_NEAR(shown.interpolator.Time() - newest.time, 0.25, 0.02);
  // Exact, although playback time has gone beyond the newest sample by now.
  EXPECT_EQ(shown.value, newest.value);
  EXPECT_EQ(shown.Step(), 0);
}

TEST(BindingInterpolator, SetsOffFromRestWithoutAJump) {
  Shown shown;
  shown.Receive(0, 6, true);
  for (int i = 0; i < 300; ++i) EXPECT_EQ(shown.Step(), 0);
  EXPECT_TRUE(shown.interpolator.IsStopped());

  const int start = shown.frame;
  float largest = 0;
  while (shown.frame < start + 60) {
    if (shown.frame % 3 == 0) shown.Receive(shown.frame - start);
    largest = std::max(largest, std::abs(shown.Step()));
  }
  // The value grows by 1 a frame, so the limit leaves some room for catching up but none for a
  // leap.
  EXPECT_LT(largest, 1.6f);
  EXPECT_GT(shown.value, 35);

  // It comes to rest at the last value, not beyond it.
  const float last = 61;
  shown.Receive(last, 3, true);
  for (int i = 0; i < 30; ++i) {
    shown.Step();
    EXPECT_LE(shown.value, last);
  }
  EXPECT_EQ(shown.value, last);
}

TEST(BindingInterpolator, GoesOnWhenTheNetworkClockStartsAnew) {
  for (const bool isOtherServer : {false, true}) {
    Shown shown;
    shown.frame = 60'000;
    shown.Run(60);
    if (isOtherServer) shown.interpolator.Reset();
    // The clock falls from frame 60,060 to 300. Without the Reset, the interpolator has to notice
    // this from the samples alone.
    shown.frame = 300;
    shown.Run(60);
    // At frame 360 the value trails the frame number by the delay, converted to frames.
    EXPECT_NEAR(shown.value, 360 - 60 * shown.interpolator.Delay(), 4);
  }

  // Also for the owner, who only asks for what he has to send.
  BindingInterpolator<int> sent(InterpolationSettings::CreateDefault(), 20);
  // The drop from 6006 to 600 is the new clock. Each value equals its own frame, so an answer from
  // the old clock would show at once.
  for (const int frame : {6000, 6003, 6006, 600, 603})
    sent.AppendSample(frame, false, frame, frame);
  EXPECT_EQ(sent.GetValueAt(603 / 60.), 603);
}

TEST(BindingInterpolator, JumpsOverLongWays) {
  Shown shown;
  shown.settings.maxDistance = 100;
  shown.Run(30);
  const double delay = shown.interpolator.Delay();
  shown.Receive(1000);
  // The newest sample before was 21, and 979 is more than the limit of 100. The older samples go,
  // so there is nothing left to blend from.
  EXPECT_EQ(shown.interpolator.buffer.Count(), 1);
  EXPECT_EQ(shown.interpolator.Delay(), delay);
  shown.Step();
  EXPECT_EQ(shown.value, 1000);
}

TEST(BindingInterpolator, MeasuresLongWaysInTheUnitOfTheValue) {
  auto& settings = InterpolationSettings::CreateDefault();
  settings.maxDistance = 4;
  const auto isFar = [&](auto a, auto b) {
    return BindingInterpolator<decltype(a)>(settings, 20).IsBeyondTeleportDistance(a, b);
  };
  // The limit itself counts as far: a distance of 4 is beyond it, 3 is not.
  EXPECT_TRUE(isFar(10, 14));
  EXPECT_FALSE(isFar(10, 13));
  // This difference does not fit into an int, so it cannot be measured in the type of the values.
  EXPECT_TRUE(isFar(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
  EXPECT_TRUE(isFar(Vector2{0, 0}, Vector2{0, 4}));
  // Measured straight, sqrt(9 + 4) is about 3.6; adding up the components would give 5.
  EXPECT_FALSE(isFar(Vector3{3, 0, 0}, Vector3{0, 0, 2}));
  // For rotations the limit is an angle in degrees.
  EXPECT_TRUE(isFar(Quaternion::identity, Quaternion::Euler(0, 5, 0)));
  EXPECT_FALSE(isFar(Quaternion::identity, Quaternion::Euler(0, 3, 0)));
  // Unlike a float, a double is not held against the limit.
  EXPECT_FALSE(isFar(0., 1000.));
  // Zero turns the check off; taken as a distance it would make every change a jump.
  settings.maxDistance = 0;
  EXPECT_FALSE(isFar(0.f, 1000.f));
}

TEST(BindingInterpolator, NeedsTheTimeOfASampleOnlyAtRest) {
  Shown shown;
  constexpr int kNoFrame = AbsoluteSimulationFrame::Invalid;
  // Nothing is buffered yet, so this sample is taken even without a frame.
  shown.interpolator.AppendSample(5, false, kNoFrame, 0);
  shown.Step();
  EXPECT_EQ(shown.value, 5);

  shown.Run(30);
  const Sample<float> newest = *shown.interpolator.GetLastSample();
  shown.interpolator.AppendSample(99, false, kNoFrame, shown.frame);
  // With samples in the buffer, one that neither has a frame nor stops is ignored.
  EXPECT_EQ(shown.interpolator.GetLastSample()->value, newest.value);
  shown.interpolator.AppendSample(99, true, kNoFrame, shown.frame);
  EXPECT_EQ(shown.interpolator.GetLastSample()->value, 99);
  // A stopping sample without a frame is placed one interval, 0.05 seconds, after the newest.
  EXPECT_DOUBLE_EQ(shown.interpolator.GetLastSample()->time, newest.time + 0.05);
}

TEST(BindingInterpolator, AValueAtRestWaitsForASlowNetworkAtOnce) {
  Shown shown;
  shown.Receive(0, 6, true);
  shown.Step();
  // One interval and one frame: the latency of a sample at rest does not count yet.
  EXPECT_NEAR(shown.interpolator.Delay(), 0.05 + 1 / 60., 1e-9);
  shown.frame += 60;
  shown.Receive(1, 30);
  // Thirty frames of travel add 30 / 60 = 0.5 seconds in one go, since no motion is under way that
  // a sudden change of delay could disturb.
  EXPECT_NEAR(shown.interpolator.Delay(), 0.05 + 0.5 + 1 / 60., 1e-9);
  EXPECT_EQ(shown.interpolator.Delay(), shown.interpolator.TargetDelay());
}

TEST(BindingInterpolator, KeepsOnlyTheNewestValueWithoutInterpolation) {
  BindingInterpolator<Text> interpolator(InterpolationSettings::Empty(), 20);
  for (const char* text : {"one", "two"}) {
    interpolator.AppendSample(std::make_shared<std::string>(text), false, 60, 60);
  }
  EXPECT_EQ(interpolator.buffer.Count(), 1);
  EXPECT_EQ(*interpolator.GetLastSample()->value, "two");
}

TEST(BindingInterpolator, OutlivesTheReleaseOfItsSettings) {
  Shown shown;
  // From here on shown.settings refers to a released object, so the rest of the test may only use
  // the interpolator.
  engine::Assets::Release(&shown.settings);
  shown.Run(60);
  EXPECT_GT(shown.value, 40);
}

TEST(BindingInterpolator, UsesTheUsualRateWithoutOneOfItsOwn) {
  BindingInterpolator<bool> interpolator(InterpolationSettings::Empty(), 0);
  // A rate of 0 falls back to 20, hence the interval of 1 / 20 = 0.05.
  EXPECT_EQ(interpolator.SampleRate(), 20);
  EXPECT_EQ(interpolator.MeasuredSampleInterval(), 0.05);
}

TEST(InterpolationResult, ReadsAsText) {
  const BindingInterpolator<bool> interpolator(InterpolationSettings::Empty(), 10);
  EXPECT_EQ(interpolator.CalculateInterpolationPercentage(0, true).ToString(),
            "1:Value: False, Stopped: False Time: 0 2:Value: False, Stopped: False Time: 0 t:-1 "
            "delay:0 targetDelay:0.016666666666666666 networkLatency0 measuredSampleInterval:0.1 "
            "isStopped:True");
}

}  // namespace
}  // namespace quellin::interpolation
