/*
 * Pins down the conventions of quaternions and matrices: which way a turn goes, the order of Euler
 * angles and the depth range of projections. Expected turns are mostly built with
 * Quaternion::Euler(), so the first test, which checks it against plain axes, carries the others.
 * Later tests go back and forth between forms, from angles to turns and from parts to matrices,
 * and compare the ends.
 */
#include <gmock/gmock.h>

#include "engine/math/Matrix4x4.h"

namespace engine {
namespace {

constexpr auto kInfinite = std::numeric_limits<float>::infinity();

/// Turns and places are equal when they look equal.
MATCHER_P(Is, expected, ToText(expected)) {
  *result_listener << ToText(arg);
  // Same() leaves room for rounding, while the exact tests below use EXPECT_EQ instead.
  return Same(arg, expected);
}

TEST(Rotation, FollowsTheHandOfTheWorld) {
  // Seen from above, a positive turn about y is clockwise, from forward to right.
  EXPECT_THAT(Quaternion::Euler(0, 90, 0) * Vector3::forward, Is(Vector3::right));
  EXPECT_THAT(Quaternion::Euler(0, 90, 0) * Vector3::right, Is(-Vector3::forward));
  EXPECT_THAT(Quaternion::Euler(90, 0, 0) * Vector3::forward, Is(-Vector3::up));
  EXPECT_THAT(Quaternion::Euler(0, 0, 90) * Vector3::right, Is(Vector3::up));
  // Applied to a vector, the product turns about z first, then x, then y.
  EXPECT_THAT(
      Quaternion::Euler(10, 20, 30),
      Is(Quaternion::Euler(0, 20, 0) * Quaternion::Euler(10, 0, 0) * Quaternion::Euler(0, 0, 30)));
}

TEST(Rotation, AnglesReadBackWithExactQuarterTurns) {
  // With x at 90 or 270 the y and z turns share one axis and many triples fit; the whole turn is
  // expected in y, with z at 0.
  for (float x : {0.f, 90.f, 270.f}) {
    for (float y : {0.f, 90.f, 180.f, 270.f}) {
      EXPECT_EQ(EulerAngles(Quaternion::Euler(x, y, 0)), (Vector3{x, y, 0}));
      EXPECT_EQ(EulerAngles(Quaternion::Euler(x, 0, 0) * Quaternion::Euler(0, 0, 0)).x, x);
    }
  }
  // Angles come back within one turn: -90 as 270, and 450 as 90.
  EXPECT_EQ(EulerAngles(Quaternion::Euler(0, -90, 450)), (Vector3{0, 270, 90}));
  EXPECT_EQ(EulerAngles(Quaternion{}), Vector3::zero);
  const Vector3 odd = EulerAngles(Quaternion::Euler(-10, 725, 359));
  EXPECT_NEAR(odd.x, 350, 1e-3);
  EXPECT_NEAR(odd.y, 5, 1e-3);
  EXPECT_NEAR(odd.z, 359, 1e-3);
}

TEST(Rotation, AnglesOfAnyTurnMakeTheSameTurn) {
  for (float x = -180; x <= 180; x += 15) {
    for (float y = 0; y < 360; y += 35) {
      for (float z = 0; z < 360; z += 45) {
        const auto turn = Quaternion::Euler(x, y, z);
        // Compares turns, not angles, because different triples can make the same turn: (180, 0,
        // 0) equals (0, 180, 180).
        EXPECT_LT(Angle(turn, Quaternion::Euler(EulerAngles(turn))), 5e-3) << x << " " << y;
      }
    }
  }
}

TEST(Rotation, LooksAlongWhateverItIsGiven) {
  // Without a direction there is nothing to look along, and no turn is expected.
  EXPECT_EQ(Quaternion::LookRotation(Vector3::zero), Quaternion::identity);
  EXPECT_THAT(Quaternion::LookRotation({5, 0, 0}), Is(Quaternion::Euler(0, 90, 0)));
  EXPECT_THAT(Quaternion::LookRotation(-Vector3::forward), Is(Quaternion::Euler(0, 180, 0)));
  // Looking forward with up pointing down is half a roll about z.
  EXPECT_THAT(Quaternion::LookRotation(Vector3::forward, -Vector3::up),
              Is(Quaternion::Euler(0, 0, 180)));
  EXPECT_THAT(Quaternion::LookRotation({0, 2, 0}) * Vector3::forward, Is(Vector3::up))
      << "along its own up any turn will do";
  // The three targets are the same direction, its opposite, where any perpendicular axis would do,
  // and the same direction at twice the length.
  for (const Vector3 to : {Vector3{1, 2, 3}, Vector3{-1, -2, -3}, Vector3{2, 4, 6}}) {
    const Vector3 from{1, 2, 3};
    EXPECT_THAT(Quaternion::FromTo(from, to) * Normalized(from), Is(Normalized(to)));
  }
}

TEST(Rotation, BlendsTheShortWayAndFromNothingToTheTarget) {
  // Ten degrees either side of 0, so halfway is no turn at all; averaging 350 and 10 as plain
  // numbers would end at 180.
  const auto start = Quaternion::Euler(0, 350, 0), end = Quaternion::Euler(0, 370, 0);
  for (const auto blend : {Lerp, Slerp, SlerpUnclamped}) {
    EXPECT_THAT(blend(start, end, 0.5f), Is(Quaternion::identity));
    EXPECT_THAT(blend(Quaternion{}, end, 0.01f), Is(end));
    EXPECT_THAT(blend(end, end, 0.3f), Is(end));
  }
  // A factor of 7 is limited to 1 here; only the unclamped form below goes past the end.
  EXPECT_THAT(Lerp(start, end, 7), Is(end));
  EXPECT_THAT(Slerp(start, end, 7), Is(end));
  // 350 plus 1.5 times 20 is 380, the same as 20.
  EXPECT_THAT(SlerpUnclamped(start, end, 1.5f), Is(Quaternion::Euler(0, 20, 0)));
}

TEST(Rotation, TurnsByAtMostTheStep) {
  const auto start = Quaternion::identity, end = Quaternion::Euler(0, 90, 0);
  EXPECT_THAT(RotateTowards(start, end, 30), Is(Quaternion::Euler(0, 30, 0)));
  EXPECT_EQ(RotateTowards(start, end, kInfinite), end);
  // The vector has length 2 and must keep it, though the target has length 1.
  EXPECT_THAT(RotateTowards(Vector3{0, 0, 2}, Vector3::right, 90), Is(Vector3{2, 0, 0}));
  // Opposite vectors leave the axis open, so only z is checked: after 90 of 180 degrees nothing
  // points forward.
  EXPECT_THAT(RotateTowards(Vector3{0, 0, 2}, -Vector3::forward, 90).z,
              testing::FloatNear(0, 1e-5));
  // For so small an angle the cosine of its half rounds to 1 in a float, so the angle has to come
  // from the sine part.
  const auto [degrees, axis] = ToAngleAxis(Quaternion::AngleAxis(1e-4f, {0, 3, 0}));
  EXPECT_NEAR(degrees, 1e-4f, 1e-9);
  EXPECT_THAT(axis, Is(Vector3::up));
}

TEST(Matrix, GivesBackWhatPlacedIt) {
  // A mirrored axis could also be explained by another axis and another rotation; the minus sign
  // is expected back on x.
  const Vector3 position{1, 2, 3}, scale{-2, 3, 4};
  const auto rotation = Quaternion::Euler(10, 200, 30);
  const auto matrix = Matrix4x4::Place(position, rotation, scale);
  EXPECT_THAT(PositionOf(matrix), Is(position));
  EXPECT_THAT(RotationOf(matrix), Is(rotation));
  EXPECT_THAT(ScaleOf(matrix), Is(scale));
  EXPECT_THAT(TransformPoint(matrix, {1, 1, 1}), Is(position + rotation * scale));
  EXPECT_THAT(TransformVector(matrix, {1, 1, 1}), Is(rotation * scale));
  EXPECT_THAT(TransformPoint(Inverse(matrix) * matrix, {7, 8, 9}), Is(Vector3{7, 8, 9}));
  // A scale of 0 flattens everything on one axis, which cannot be undone; the default matrix
  // stands for that.
  EXPECT_EQ(Inverse(Matrix4x4::Place(position, rotation, {1, 0, 1})), Matrix4x4{});
}

TEST(Matrix, ProjectsNearAndFarToTheEnds) {
  // At 90 degrees and a near distance of 1 the view is 1 high and 2 wide each way from its middle,
  // the same near corner as the orthographic box has.
  for (const auto& m :
       {Matrix4x4::Perspective(90, 2, 1, 10), Matrix4x4::Orthographic(-2, 2, -1, 1, 1, 10)}) {
    EXPECT_THAT(ProjectPoint(m, {2, 1, -1}), Is(Vector3{1, 1, -1}));
    // The view looks along -z, and depth runs from -1 at the near plane to 1 at the far one.
    EXPECT_NEAR(ProjectPoint(m, {0, 0, -10}).z, 1, 1e-5);
  }
}

}  // namespace
}  // namespace engine
