/*
 * Measures splines whose knots, scale and rotation change between the calls, and lets a cart
 * travel along a closed one. An empty path has the length 0 and answers with the origin.
 */
#include "engine/animation/Spline.h"

#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

TEST(Spline, EqualSharesAreEquallyLongAndFollowKnotsAndObject) {
  TestWorld world;
  auto& path = world.Add<SplineContainer>();
  EXPECT_EQ(path.Length(), 0);
  EXPECT_EQ(path.AtDistance(3).position, Vector3::zero);

  path.knots = {{{0, 0, 0}}, {{0, 0, 4}}, {{0, 0, 10}}};
  EXPECT_NEAR(path.Length(), 10, 1e-3);
  EXPECT_NEAR(path.Evaluate(0.5f).position.z, 5, 0.01);
  EXPECT_NEAR(path.AtDistance(99).position.z, 10, 1e-3);

  // The scale doubles z, so the length 10 becomes 20, and the turn lays the path along x.
  path.GetTransform().SetLocalScale({1, 1, 2});
  path.GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
  EXPECT_NEAR(path.Length(), 20, 1e-3);
  EXPECT_NEAR(path.AtDistance(5).position.x, 5, 0.01);
  EXPECT_NEAR(path.AtDistance(5).tangent.x, 1, 1e-3);
}

TEST(Spline, ACartGoesRoundAClosedPath) {
  TestWorld world;
  auto& path = world.Add<SplineContainer>();
  path.knots = {{{5, 0, 0}}, {{0, 0, 5}}, {{-5, 0, 0}}, {{0, 0, -5}}};
  path.closed = true;
  auto& cart = world.Add<DollyCart>();
  cart.path = &path;
  // One round takes a second, so 90 frames make one and a half and end opposite the first knot.
  cart.speed = path.Length();
  world.Frames(90);
  EXPECT_LT(Distance(cart.GetTransform().Position(), {-5, 0, 0}), 0.01);
  EXPECT_LT(Distance(cart.GetTransform().Forward(), {0, 0, -1}), 0.01);
}

}  // namespace
}  // namespace engine
