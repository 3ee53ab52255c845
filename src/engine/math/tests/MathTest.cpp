/*
 * Checks the scalar, vector, color, curve, shape, random and noise functions against worked
 * values. Exact comparisons mark results that must not drift by even a rounding step, and the NEAR
 * and FLOAT_EQ forms allow for float error. Most tests stand alone, but the one for Random seeds a
 * generator that its static calls share, so the order of its calls matters.
 */
#include <gmock/gmock.h>

#include "engine/math/AnimationCurve.h"
#include "engine/math/Gradient.h"
#include "engine/math/Random.h"
#include "engine/math/Shapes.h"

namespace engine {
namespace {

constexpr auto kInfinity = std::numeric_limits<float>::infinity();
constexpr auto kNaN = std::numeric_limits<float>::quiet_NaN();

TEST(Numbers, RoundHalvesToEvenAndStayInRange) {
  // 2.5 and 3.5 are both ties, and each goes to its even neighbor rather than both going up.
  EXPECT_EQ(RoundToInt(2.5), 2);
  EXPECT_EQ(RoundToInt(3.5), 4);
  EXPECT_EQ(RoundToInt(-2.5), -2);
  EXPECT_EQ(FloorToInt(-0.5), -1);
  EXPECT_EQ(FloorToInt(1e30), std::numeric_limits<int>::max());
  // As a double this literal rounds up to 2^63, one more than the type can hold, so it has to be
  // limited before the cast.
  EXPECT_EQ(ToInteger<std::int64_t>(9223372036854775807.0),
            std::numeric_limits<std::int64_t>::max());
  EXPECT_EQ(ToInteger<std::uint64_t>(-1), 0u);
  EXPECT_EQ(ToInteger<int>(kNaN), 0);
}

TEST(Numbers, AnglesTurnTheShortWay) {
  EXPECT_EQ(DeltaAngle(350, 10), 20);
  // 350 - 10 is 340, and a full turn less makes it -20.
  EXPECT_EQ(DeltaAngle(10, 350), -20);
  // Half a turn is equally long both ways; the positive one is expected.
  EXPECT_EQ(DeltaAngle(0, 180), 180);
  EXPECT_EQ(Repeat(-30, 360), 330);
  // 2.5 runs 0.5 past the end at 2 and is folded back to 1.5.
  EXPECT_EQ(PingPong(2.5f, 2), 1.5f);
}

TEST(Vectors, KeepTheirExactEdges) {
  // The limit itself still counts as no length, because Normalized() asks for more than 1e-5.
  EXPECT_EQ(Normalized(Vector3{1e-5f, 0, 0}), Vector3::zero);
  EXPECT_EQ(Normalized(Vector3{2e-5f, 0, 0}), Vector3::right);
  EXPECT_TRUE(Same(Vector3{1, 1, 1}, Vector3{1, 1, 1.000009f}));
  EXPECT_FALSE(Same(Vector3::zero, Vector3{0, 0, 1.1e-5f}));
  EXPECT_EQ(ProjectOnPlane({1, 2, 3}, Vector3::zero), (Vector3{1, 2, 3}));
  EXPECT_EQ(ProjectOnPlane({1, 2, 3}, {0, 5, 0}), (Vector3{1, 0, 3}));
  EXPECT_EQ(Project({1, 2, 3}, Vector3::zero), Vector3::zero);
  EXPECT_EQ(Angle(Vector3::zero, Vector3::up), 0);
  EXPECT_FLOAT_EQ(Angle(Vector3::up, Vector3{0, -3, 0}), 180);
  EXPECT_FLOAT_EQ(SignedAngle(Vector3::forward, Vector3::right, Vector3::up), 90);
  EXPECT_FLOAT_EQ(SignedAngle(Vector3::right, Vector3::forward, Vector3::up), -90);
  EXPECT_FLOAT_EQ(SignedAngle(Vector2::right, Vector2::up), 90) << "counter-clockwise";
  EXPECT_EQ(ToText(Vector3{1, -2.5f, 1e6f}), "(1.00, -2.50, 1000000.00)");
}

TEST(Motion, ReachesTheTargetAndNeverPassesIt) {
  const Vector3 target{3, 0, 4};
  // The target is 5 away, so a step of 2.5 goes exactly halfway.
  EXPECT_EQ(MoveTowards(Vector3::zero, target, 2.5f), (Vector3{1.5f, 0, 2}));
  // Infinity times 0 is NaN, the step of an unlimited speed in a frame that took no time.
  for (const float step : {5.f, kInfinity, kInfinity * 0}) {
    EXPECT_EQ(MoveTowards(Vector3::zero, target, step), target) << step;
    EXPECT_EQ(MoveTowards(0.f, -4.f, step), -4) << step;
  }
  // The zero distance has to be noticed before the negative step is used.
  EXPECT_EQ(MoveTowards(target, target, -1), target);
}

TEST(Motion, SpringsSettleWithoutPassingTheTarget) {
  Vector3 place, velocity;
  float angle = 350, turning = 0;
  // 120 frames of 1/60 second are two seconds, ten times the smoothing time, which is enough to
  // settle.
  for (int frame = 0; frame < 120; ++frame) {
    const float before = place.x;
    place = SmoothDamp(place, {10, 0, 0}, velocity, 0.2f, kInfinity, 1 / 60.f);
    angle = SmoothDampAngle(angle, 20, turning, 0.2f, kInfinity, 1 / 60.f);
    EXPECT_GE(place.x, before);
    EXPECT_LE(place.x, 10);
    EXPECT_GE(angle, 350);
  }
  EXPECT_NEAR(place.x, 10, 1e-3);
  // From 350 the short way to 20 is 30 degrees forward, and the angle runs on to 380 instead of
  // wrapping.
  EXPECT_NEAR(angle, 380, 1e-3);

  velocity = {1, 0, 0};
  EXPECT_EQ(SmoothDamp(place, {}, velocity, 0.2f, kInfinity, 0), place) << "no time, no step";
  EXPECT_EQ(velocity, Vector3::right);
  // A smoothing time of 0 is raised to 0.0001, so the step divides by something and all but
  // arrives.
  EXPECT_NEAR(SmoothDamp(place, {}, velocity, 0, kInfinity, 1).x, 0, 1e-3) << "no smoothing";
  float speed = 0;
  float value = 0;
  // The target is far off, so one second at the top speed of 5 covers about 5.
  for (int frame = 0; frame < 60; ++frame) value = SmoothDamp(value, 100, speed, 0.1f, 5, 1 / 60.f);
  EXPECT_NEAR(value, 5, 0.6) << "no more than its top speed";
}

TEST(Colors, ReadTextAndCrossToLinearAndBack) {
  // Each short digit is doubled: 8 becomes 0x88, which is 136.
  EXPECT_EQ(ParseColor("#f80"), (Color{1, 136 / 255.f, 0, 1}));
  EXPECT_EQ(ParseColor("#FF880000"), (Color{1, 136 / 255.f, 0, 0}));
  // Missing marks, wrong digit counts and foreign characters are all refused, even a plus sign
  // that a number parser might take.
  for (const auto* bad : {"", "#", "f80", "#f8", "#12345", "#gg0000", "#+12345", "#1234567890"}) {
    EXPECT_EQ(ParseColor(bad), std::nullopt) << bad;
  }
  EXPECT_NEAR(SrgbToLinear(0.5f), 0.21404f, 1e-5);
  // Every byte has to survive the way to linear and back unchanged.
  for (int i = 0; i < 256; ++i) {
    const auto byte = static_cast<std::uint8_t>(i);
    const Color32 color{byte, 7, 255, byte};
    EXPECT_EQ(ToColor32(LinearToSrgb(SrgbToLinear(Color(color)))), color);
  }
  EXPECT_EQ(ToColor32({-1, 2, 0.5f, kNaN}).g, 255);
}

TEST(Curves, HoldTheirEndsAndPassTheirKeys) {
  EXPECT_FLOAT_EQ(AnimationCurve::Linear().Evaluate(0.3f), 0.3f);
  // A quarter of the way, 3t² - 2t³ is 0.15625, and 4 times that is 0.625.
  EXPECT_FLOAT_EQ(AnimationCurve::EaseInOut(0, 0, 2, 4).Evaluate(0.5f), 0.625f);
  // The infinite tangent holds 5 up to the next key, and of the two keys at time 2 the later one
  // counts.
  const AnimationCurve steps{{{1, 5, 0, kInfinity}, {2, 7, 0, 0}, {2, 8, 0, 0}, {3, 8, 0, 0}}};
  for (const auto& [time, value] : {std::pair(0.f, 5.f), {1.9f, 5.f}, {2.f, 8.f}, {9.f, 8.f}}) {
    EXPECT_EQ(steps.Evaluate(time), value) << time;
  }
  EXPECT_EQ(AnimationCurve{}.Evaluate(1), 0);

  const Gradient gradient{{{Color::red, 0.2f}, {Color::blue, 0.6f}}, {{0, 0}, {1, 1}}};
  // 0.4 is halfway between the color keys at 0.2 and 0.6, while alpha follows its own keys from 0
  // to 1.
  EXPECT_TRUE(Same(gradient.Evaluate(0.4f), Color{0.5f, 0, 0.5f, 0.4f}));
  EXPECT_TRUE(Same(gradient.Evaluate(0), Color{1, 0, 0, 0}));
}

TEST(Shapes, AreHitByRays) {
  const Bounds box = Bounds::Between({1, -1, -1}, {3, 1, 1});
  EXPECT_EQ(box.Hit({{}, Vector3::right}), 1);
  EXPECT_EQ(box.Hit({{2, 0, 0}, Vector3::up}), 0) << "from inside";
  EXPECT_EQ(box.Hit({{}, -Vector3::right}), std::nullopt);
  EXPECT_EQ(box.Hit({{0, 2, 0}, Vector3::right}), std::nullopt);
  EXPECT_EQ(box.ClosestPoint({9, 0, -9}), (Vector3{3, 0, -1}));
  // The boxes share only the face at x = 3, and that is enough.
  EXPECT_TRUE(box.Intersects(Bounds::Between({3, 0, 0}, {4, 1, 1})));

  // The normal of length 2 is normalized, which gives the plane y = 1; from y = 5 it is 4 away.
  const auto floor = Plane::Through({0, 1, 0}, {0, 2, 0});
  EXPECT_EQ(floor.Hit({{0, 5, 0}, -Vector3::up}), 4);
  EXPECT_EQ(floor.Hit({{0, 5, 0}, Vector3::up}), -4);
  EXPECT_EQ(floor.Hit({{0, 5, 0}, Vector3::right}), std::nullopt);
}

TEST(Random, StaysInRangeAndRepeatsFromASeed) {
  Random::Seed(7);
  const float first = Random::Value();
  std::array<int, 3> hits{};
  // The upper end is excluded, so -1, 0 and 1 become the indexes 0 to 2; at() would throw for
  // others.
  for (int i = 0; i < 3000; ++i) ++hits.at(Random::Range(-1, 2) + 1);
  EXPECT_THAT(hits, testing::Each(testing::Gt(900)));
  EXPECT_EQ(Random::Range(0, 0), 0);
  // This range is 2^31 wide, more than an int can hold.
  EXPECT_GE(Random::Range(std::numeric_limits<int>::min(), 0), std::numeric_limits<int>::min());
  EXPECT_LE(Length(Random::InsideUnitSphere()), 1);
  // The product of two unit quaternions lies between -1 and 1, so this fails when a rotation is
  // clearly too long.
  EXPECT_NEAR(Dot(Random::Rotation(), Random::Rotation()), 0, 1.0001);
  Random::Seed(7);
  EXPECT_EQ(Random::Value(), first);
}

TEST(Noise, IsSmoothAndFillsItsRange) {
  // The limits start crossed over, so that the sampled values replace them.
  float low = 1, high = 0;
  for (float x = -50; x < 50; x += 0.01f) {
    const float value = PerlinNoise(x, x / 3);
    EXPECT_NEAR(value, PerlinNoise(x + 0.001f, x / 3), 0.01);
    low = std::min(low, value);
    high = std::max(high, value);
  }
  EXPECT_LT(low, 0.2);
  EXPECT_GT(high, 0.8);
  EXPECT_NE(PerlinNoise(0.5f), PerlinNoise(1.5f));
}

}  // namespace
}  // namespace engine
