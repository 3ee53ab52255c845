/*
 * Checks the rays, shape casts and overlap queries of Physics against small scenes whose distances
 * can be worked out by hand. The tests place colliders with the fixture's helpers and ask at once,
 * with no frame run in between, so they also rely on queries seeing the latest changes.
 * MeshFloor() adds the one-sided case, a floor that is met from above only.
 */
#include "engine/physics/MeshCollider.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

const Vector3 kDown{0, -1, 0};

struct CastTest : PhysicsTest {
  /// A floor of two triangles, 20 m wide, seen from above.
  MeshCollider& MeshFloor(const Vector3& position) {
    auto& mesh = Assets::Make<Mesh>("floor");
    mesh.vertices = {{-10, 0, -10}, {-10, 0, 10}, {10, 0, 10}, {10, 0, -10}};
    // Both triangles go round so that their normals point up. With two corners swapped, rays from
    // above would pass through.
    mesh.triangles = {0, 1, 2, 0, 2, 3};
    auto& floor = At<MeshCollider>(position);
    floor.SetMesh(&mesh);
    return floor;
  }
};

TEST_F(CastTest, ARayFindsTheNearestPointWithItsNormal) {
  const auto& box = Box({0, 0, 5}, {2, 2, 2});
  Ball({0, 0, 10});
  // The direction is 3 long, yet the distance is 4, from 0 to the box's front at 5 - 1: the length
  // of the direction does not count.
  const auto hit = Physics::Raycast({0.5f, 0.5f, 0}, {0, 0, 3});
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->collider, &box);
  EXPECT_THAT(hit->point, IsNear(Vector3{0.5f, 0.5f, 4}, 1e-4f));
  EXPECT_THAT(hit->normal, IsNear(Vector3{0, 0, -1}, 1e-4f));
  EXPECT_NEAR(hit->distance, 4, 1e-4f);
  // 3.9 ends just short of the front at 4. Without a limit, RaycastAll() goes on through the box
  // to the ball.
  EXPECT_FALSE(Physics::Raycast({0, 0, 0}, {0, 0, 1}, 3.9f));
  EXPECT_EQ(Physics::RaycastAll({0, 0, 0}, {0, 0, 1}).size(), 2u);
}

TEST_F(CastTest, ShapesReportThePathOfTheirMiddle) {
  Floor();
  const auto ball = Physics::SphereCast({3, 5, 7}, 0.5f, kDown);
  const auto capsule = Physics::CapsuleCast({3, 6, 7}, {3, 5, 7}, 0.5f, kDown);
  const auto box = Physics::BoxCast({3, 5, 7}, {1, 0.5f, 1}, Quaternion::Euler(0, 30, 0), kDown);
  ASSERT_TRUE(ball && capsule && box);
  // The middle starts at 5 and stops 0.5 above the floor, after 4.5. For the capsule the lower end
  // at 5 decides, and the box's 0.5 is half its height.
  for (const auto& hit : {ball, capsule, box}) EXPECT_NEAR(hit->distance, 4.5f, 1e-3f);
  EXPECT_THAT(ball->point, IsNear(Vector3{3, 0, 7}, 1e-3f));
}

TEST_F(CastTest, MeetsNothingWithoutAWay) {
  Floor();
  // The floor is only 1 below, so a length or direction taken as valid by mistake would show up as
  // a hit.
  for (const float length : {0.f, -1.f, NAN}) {
    EXPECT_FALSE(Physics::Raycast({0, 1, 0}, kDown, length)) << length;
  }
  for (const Vector3& direction : {Vector3::zero, Vector3{0, NAN, 0}, Vector3{0, -INFINITY, 0}}) {
    EXPECT_FALSE(Physics::SphereCast({0, 1, 0}, 0.1f, direction));
  }
  EXPECT_FALSE(Physics::Raycast({0, NAN, 0}, kDown));
}

TEST_F(CastTest, IgnoresWhatItStartsIn) {
  const auto& floor = Floor();
  Box({0, 1, 0}, {2, 2, 2});
  Ball({0, 1, 0});
  EXPECT_EQ(Physics::Raycast({0, 1, 0}, kDown)->collider, &floor);
  EXPECT_EQ(Physics::SphereCast({0, 1, 0}, 0.2f, kDown)->collider, &floor);
  // The ball reaches from x = 0.9 to 1.3 and the box ends at x = 1, so even a partial overlap at
  // the start rules the box out.
  EXPECT_EQ(Physics::SphereCast({1.1f, 1, 0}, 0.2f, kDown)->collider, &floor) << "half inside";
}

TEST_F(CastTest, GoesByLayersAndTriggers) {
  auto& near = Box({0, 0, 2});
  auto& far = Box({0, 0, 4});
  near.Owner().layer = 3;
  EXPECT_EQ(Physics::Raycast({}, Vector3::forward, 10, LayerMask::Of(0))->collider, &far);
  EXPECT_EQ(Physics::Raycast({}, Vector3::forward, 10, LayerMask::Of(3))->collider, &near);
  // A plain mask still meets triggers; they are left out only on request. The near box is on layer
  // 3, so neither query can meet it instead.
  far.SetTrigger(true);
  EXPECT_TRUE(Physics::Raycast({}, Vector3::forward, 10, LayerMask::Of(0)));
  EXPECT_FALSE(Physics::Raycast({}, Vector3::forward, 10, {LayerMask::Of(0), Triggers::Ignored}));
}

TEST_F(CastTest, SeesAtOnceWhatChangedJustBefore) {
  auto& parent = SceneObject::Make("parent").GetTransform();
  auto& box = Box({0, 0, 5});
  // A miss reads as -1, which no real distance can be.
  const auto distance = [] {
    const auto hit = Physics::Raycast({}, Vector3::forward);
    return hit ? hit->distance : -1;
  };
  EXPECT_NEAR(distance(), 4.5f, 1e-4f);
  box.GetTransform().SetParent(&parent);
  // The box's middle moves to 1 + 5 = 6, less half its depth of 0.5 gives 5.5. With a depth of 2
  // it is 6 - 1 = 5.
  parent.SetPosition({0, 0, 1});
  EXPECT_NEAR(distance(), 5.5f, 1e-4f);
  box.SetSize({1, 1, 2});
  EXPECT_NEAR(distance(), 5, 1e-4f);
  // The parent's scale also stretches the offset: the middle is at 1 + 2 * 5 = 11 and half the
  // depth is 2, which leaves 9. Shifting the center by 1 then adds 2.
  parent.SetLocalScale({2, 2, 2});
  EXPECT_NEAR(distance(), 9, 1e-3f);
  box.SetCenter({0, 0, 1});
  EXPECT_NEAR(distance(), 11, 1e-3f);
  box.SetEnabled(false);
  EXPECT_EQ(distance(), -1);
  box.SetEnabled(true);
  parent.SetLocalScale({});
  EXPECT_EQ(distance(), -1) << "nothing is left to touch";
  // Back at scale 1 the sum is 1 + 5 + 1 - 1 = 6, and adding a body must not change it.
  parent.SetLocalScale(Vector3::one);
  Body(box);
  EXPECT_NEAR(distance(), 6, 1e-3f);
  DestroyNow(&box.Owner());
  EXPECT_EQ(distance(), -1);
}

TEST_F(CastTest, MeetsMeshesFromTheFront) {
  auto& floor = MeshFloor({0, 1, 0});
  const auto hit = Physics::Raycast({3, 5, -2}, {0.1f, -1, 0.1f});
  ASSERT_TRUE(hit);
  EXPECT_NEAR(hit->point.y, 1, 1e-3f);
  EXPECT_THAT(hit->normal, IsNear(Vector3::up, 1e-4f));
  // The ball comes down on the edge that both triangles share and stops at 5 - 1 - 1 = 3.
  EXPECT_NEAR(Physics::SphereCast({0, 5, 0}, 1, kDown)->distance, 3, 1e-3f);
  EXPECT_FALSE(Physics::Raycast({3, -5, -2}, Vector3::up));
  EXPECT_FALSE(Physics::SphereCast({3, 0.5f, -2}, 0.8f, kDown)) << "it starts in it";

  // The floor now reaches 5 to each side, so x = 4 is above it and x = 6 is not.
  floor.GetTransform().SetLocalScale({-0.5f, 1, 0.5f});
  EXPECT_TRUE(Physics::Raycast({4, 5, 4}, kDown)) << "a mirror image has its front above, too";
  EXPECT_FALSE(Physics::Raycast({6, 5, 0}, kDown));
}

TEST_F(CastTest, BearsMeshesThatMakeNoSense) {
  auto& mesh = Assets::Make<Mesh>("broken");
  auto& collider = At<MeshCollider>({});
  collider.SetMesh(&mesh);
  EXPECT_FALSE(Physics::Raycast({0, 5, 0}, kDown));
  mesh.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {NAN, 0, 0}, {1e30f, 0, 0}};
  // In turn: an index too large, a negative one, a single point, a NaN corner, a corner very far
  // out, one good triangle, and two indices left over. The good one must survive its neighbours.
  mesh.triangles = {0, 1, 99, 0, -1, 2, 0, 0, 0, 0, 1, 3, 0, 1, 4, 0, 1, 2, 0, 1};
  collider.SetMesh(&mesh);
  EXPECT_TRUE(Physics::Raycast({0.2f, 5, 0.2f}, kDown));
}

TEST_F(CastTest, OverlapsComeInTheOrderOfTheCollidersMaking) {
  auto& ball = Ball({1, 0, 0});
  auto& box = Box({0, 0, 0});
  auto& second = box.Owner().Add<SphereCollider>();
  auto& mesh = MeshFloor({});
  Ball({5, 0, 0});
  // The ball starts at x = 0.5 and the query reaches to 0.6, so all four are touched, though the
  // ball is not the nearest.
  EXPECT_THAT(Physics::OverlapSphere({0.4f, 0, 0}, 0.2f), ElementsAre(&ball, &box, &second, &mesh));
  // This box begins at x = 0.6 and y = 0.2, just clear of the cube, the second sphere and the
  // mesh.
  EXPECT_THAT(Physics::OverlapBox({0.7f, 1.2f, 0}, {0.1f, 1, 0.1f}), ElementsAre(&ball));
  // The capsule's lower end is 0.5 above the cube's top, so 0.45 falls short and 0.55 reaches it.
  EXPECT_THAT(Physics::OverlapCapsule({0, 2, 0}, {0, 1, 0}, 0.45f), IsEmpty());
  EXPECT_THAT(Physics::OverlapCapsule({0, 2, 0}, {0, 1, 0}, 0.55f), ElementsAre(&box, &second));
}

TEST_F(CastTest, StaysExactFarOutAndOverLongWays) {
  // The top is at -50 + 100 / 2 = 0, so the ray travels 900 to a face 2000 wide.
  Box({5000, -50, 5000}, {2000, 100, 2000});
  const auto hit = Physics::Raycast({5300, 900, 4700}, kDown);
  ASSERT_TRUE(hit);
  EXPECT_NEAR(hit->point.y, 0, 0.01f);
}

}  // namespace
}  // namespace engine
