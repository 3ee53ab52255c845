/*
 * Checks what colliders report about themselves: bounds, nearest points, the body they belong to,
 * and whether copies, extreme sizes and slowed updates leave them intact. Shapes are judged from
 * outside, through their bounds or a ray, and frames are run only where a body has to fall or a
 * pace has to pass.
 */
#include "engine/physics/tests/PhysicsTest.h"
#include "engine/scene/Pace.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

using ColliderTest = PhysicsTest;

TEST_F(ColliderTest, KnowsItsBoundsAndItsNearestPoint) {
  auto& capsule = At<CapsuleCollider>({1, 2, 3});
  capsule.SetRadius(0.3f);
  EXPECT_THAT(capsule.GetBounds().Size(), IsNear(Vector3{0.6f, 2, 0.6f}, 1e-3f));
  EXPECT_THAT(capsule.GetBounds().center, IsNear(Vector3{1, 2, 3}, 1e-4f));
  // A point outside is drawn to the surface, at 1 + 0.3; one inside comes back unchanged.
  EXPECT_THAT(capsule.ClosestPoint({5, 2, 3}), IsNear(Vector3{1.3f, 2, 3}, 1e-3f));
  EXPECT_THAT(capsule.ClosestPoint({1.1f, 2, 3}), IsNear(Vector3{1.1f, 2, 3}, 1e-4f));

  auto& box = Box({}, {2, 2, 2});
  box.GetTransform().SetRotation(Quaternion::Euler(0, 45, 0));
  // The bounds follow the world's axes, so a side of 2 turned by 45 degrees spans 2 * 1.414 =
  // 2.828.
  EXPECT_THAT(box.GetBounds().Size(), IsNear(Vector3{2.828f, 2, 2.828f}, 0.01f));
  EXPECT_THAT(box.ClosestPoint({0, 3, 0}), IsNear(Vector3{0, 1, 0}, 1e-3f));
}

TEST_F(ColliderTest, BelongsToTheNearestBodyAboveIt) {
  auto& box = Box({});
  EXPECT_EQ(box.Body(), nullptr);
  auto& hull = Ball({0, 0, 2});
  auto& body = Body(hull);
  box.GetTransform().SetParent(&hull.GetTransform());
  EXPECT_EQ(box.Body(), &body);
  // A disabled body no longer counts as an owner, though it is still on the parent.
  body.SetEnabled(false);
  EXPECT_EQ(box.Body(), nullptr);
}

TEST_F(ColliderTest, CopiesAndSceneFilesKeepItsShape) {
  auto& original = At<CapsuleCollider>({});
  JsonReader reader;
  const auto read = [&](const char* member, const char* json) {
    const Type& type = Types::Get("CapsuleCollider");
    // Sets the members by name from JSON, past the setters, so the copy has to pick up values that
    // arrived this way.
    Types::Set(original, *type.FindMember(member), ParseJson(json), reader);
  };
  read("direction", "\"X\"");
  read("height", "4");
  read("center", "[0, 1, 0]");
  read("isTrigger", "true");
  const auto& copy = *Copy(original.Owner()).Get<CapsuleCollider>();
  // Lying along x, the height of 4 becomes the width, and the other sides are twice the default
  // radius.
  EXPECT_THAT(copy.GetBounds().Size(), IsNear(Vector3{4, 1, 1}, 1e-3f));
  EXPECT_EQ(copy.GetBounds().center.y, 1);
  EXPECT_TRUE(copy.IsTrigger());
}

TEST_F(ColliderTest, WildSizesStayShapes) {
  Floor();
  for (const float size : {0.f, -1.f, 1e-30f, 1e30f, NAN, INFINITY}) {
    auto& box = Box({0, 3, 0}, {size, size, size});
    box.Owner().Add<SphereCollider>().SetRadius(size);
    auto& capsule = box.Owner().Add<CapsuleCollider>();
    capsule.SetRadius(size);
    capsule.SetHeight(size);
    Body(box);
    // The body falls with these shapes for a moment, because a bad size would spread into its
    // position as NaN or infinity.
    world.Seconds(0.2);
    Physics::RaycastAll({0, 10, 0}, {0, -1, 0});
    EXPECT_TRUE(IsNumber(box.GetTransform().Position())) << size;
    DestroyNow(&box.Owner());
  }
}

TEST_F(ColliderTest, BelowASlowedPaceItCatchesUpAtTheNextBeat) {
  // Runs once for a bare collider and once for one on a kinematic body.
  for (const bool hasBody : {false, true}) {
    auto& pace = At<Pace>({0, 0, 5});
    pace.Owner().Add<BoxCollider>();
    if (hasBody) pace.Owner().Add<Rigidbody>().isKinematic = true;
    pace.stride = 0;
    world.Frames(3);
    pace.GetTransform().SetPosition({0, 0, 8});
    world.Frames(3);
    EXPECT_EQ(pace.GetTransform().Position().z, 8);
    // The transform is already at 8, but the ray still meets the old front at 5 - 0.5.
    EXPECT_NEAR(Physics::Raycast({}, Vector3::forward).value().distance, 4.5, 0.05);
    pace.stride = 3;
    // Four frames are more than one stride of 3, so a beat falls among them and the front moves to
    // 8 - 0.5.
    world.Frames(4);
    EXPECT_NEAR(Physics::Raycast({}, Vector3::forward).value().distance, 7.5, 0.05);
    DestroyNow(&pace.Owner());
  }
}

}  // namespace
}  // namespace engine
