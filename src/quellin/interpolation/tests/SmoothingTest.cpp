/*
 * Runs the smoothing of numbers, vectors and rotations on a clock moved by hand. Checks the bounds
 * of the motion: it does not pass its target, keeps to the speed limit, turns the short way and
 * stays finite whatever it is given. Each call passes in the value that the last one returned
 * where a motion spans several frames, since the object remembers only time and velocity.
 */
#include "quellin/interpolation/Smoothing.h"

#include <gmock/gmock.h>

#include <limits>
#include <stdexcept>

#include "quellin/foundation/DiffingExtensions.h"

namespace quellin::interpolation {
namespace {

using engine::Quaternion, engine::Vector2, engine::Vector3;

constexpr double kFrame = 1 / 60.;

TEST(Smoothing, RisesToItsTargetAndNeverPassesIt) {
  Smoothing<float> smoothing;
  double time = 1000;
  // The object's own time starts at 0, so this is a step of 1000 seconds. With the value already
  // at its target it merely sets the clock.
  float shown = smoothing.Smooth(SmoothingSettings::Default, 0, 0, time);
  for (int i = 0; i < 30; ++i) {
    const float next = smoothing.Smooth(SmoothingSettings::Default, shown, 1, time += kFrame);
    EXPECT_GE(next, shown);
    EXPECT_LE(next, 1);
    shown = next;
  }
  EXPECT_FLOAT_EQ(shown, 1);
}

TEST(Smoothing, KeepsItsSpeedThroughAStepOfNoTime) {
  Smoothing<Vector2> smoothing;
  smoothing.Smooth(SmoothingSettings::Default, {3, 3}, {3, 3}, 10);
  smoothing.Smooth(SmoothingSettings::Default, {3, 3}, {3, 3}, 10);
  EXPECT_EQ(smoothing.CurrentVelocity(), Vector2::zero);  // and not 0 / 0
  EXPECT_THAT([&] { smoothing.Smooth(SmoothingSettings::Default, {}, {}, 9); },
              testing::ThrowsMessage<std::invalid_argument>(testing::StartsWith("deltaTime")));
  // 10 is still the last time accepted, so this is a step of no length and not one backwards.
  EXPECT_NO_THROW(smoothing.Smooth(SmoothingSettings::Default, {}, {}, 10));
}

TEST(Smoothing, LimitsTheSpeed) {
  const SmoothingSettings settings{0.1f, 90};
  Smoothing<Vector3> ways;
  Smoothing<Quaternion> turns;
  Vector3 place;
  Quaternion rotation = Quaternion::identity;
  // Less than half a turn, so there is only one short way to go.
  const Quaternion target = Quaternion::Euler(0, 170, 0);
  for (double time = 0; time < 1; time += kFrame) {
    place = ways.Smooth(settings, place, {1000, 0, 0}, time);
    rotation = turns.Smooth(settings, rotation, target, time);
  }
  // A second at the limit would make 90; setting off from rest costs some of that. The angle below
  // follows the same limit in degrees.
  EXPECT_NEAR(place.x, 80, 5);
  EXPECT_NEAR(Angle(Quaternion::identity, rotation), 80, 5);
}

TEST(Smoothing, TurnsTheShortWayAndBearsNonsense) {
  const Quaternion target = Quaternion::Euler(0, 20, 0);
  // Turning all four signs gives the same rotation, but following the numbers as they are would
  // lead the long way round, 340 degrees instead of 20.
  const Quaternion otherSpelling{-target.x, -target.y, -target.z, -target.w};
  Smoothing<Quaternion> smoothing;
  Quaternion shown =
      smoothing.Smooth(SmoothingSettings::Default, Quaternion::identity, Quaternion::identity, 0);
  for (int i = 1; i < 60; ++i) {
    shown = smoothing.Smooth(SmoothingSettings::Default, shown, otherSpelling, i * kFrame);
    EXPECT_LE(Angle(Quaternion::identity, shown), 20.1f);
  }
  EXPECT_TRUE(Same(shown, target));

  const Quaternion nonsense{std::numeric_limits<float>::quiet_NaN(), 0, 0, 1};
  double time = 1;
  const auto next = [&](const Quaternion& current, const Quaternion& to) {
    return smoothing.Smooth(SmoothingSettings::Default, current, to, time += kFrame);
  };
  // An unusable current value gives way to the target. If both are unusable the result is the
  // identity, and if only the target is, the current value stays.
  EXPECT_EQ(next(nonsense, target), target);
  EXPECT_EQ(next(nonsense, nonsense), Quaternion::identity);
  EXPECT_EQ(next(target, nonsense), target);

  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  // An infinite target yields the largest float, so that no infinity comes back as the next
  // current value.
  EXPECT_EQ(Smoothing<float>().Smooth(SmoothingSettings::Default, 0, kInfinity, 1),
            std::numeric_limits<float>::max());
}

TEST(Smoothing, ItsVelocityCanBeMovedToAnotherFrameOfReference) {
  Smoothing<Vector3> smoothing;
  smoothing.SetCurrentVelocity({1, 2, 3});
  EXPECT_EQ(smoothing.CurrentVelocity(), (Vector3{1, 2, 3}));
  // Value and target are both zero, so only the velocity set above can move it, and z has three
  // times the speed of x.
  const Vector3 shown = smoothing.Smooth(SmoothingSettings::Default, {}, {}, kFrame);
  EXPECT_GT(shown.z, shown.x);
}

}  // namespace
}  // namespace quellin::interpolation
