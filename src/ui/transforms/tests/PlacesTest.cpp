/*
 * Tests where the camera followers, the constraints and the object helpers put or find things.
 * Each test builds a small scene, changes it between frames and compares the outcome with values
 * that can be worked out by hand. Several steps build on the state left by the one before, so
 * their order matters.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "ui/transforms/CameraFollowers.h"
#include "ui/transforms/Constraints.h"
#include "ui/transforms/GameObjectExt.h"

namespace zevrin::ui::transforms {
namespace {

using namespace engine;

// Leaves room for the rounding that rotations and square roots bring.
bool IsNear(const Vector3& a, const Vector3& b) {
  return Distance(a, b) < 1e-4f;
}

TEST(CameraFollowers, StayWithTheMainCameraWhenTheirsGoesOff) {
  TestWorld world;
  auto& board = world.Add<RectTransform>().Owner();
  auto& canvas = board.Add<Canvas>();
  board.Add<CanvasCameraSetter>();
  board.Add<CanvasCameraWorldSpaceOffset>().canvasLocalPosition = {0, 0, 2};
  auto& follower = world.Add<MainCameraFollower>();
  canvas.camera = &world.Add<Camera>();
  canvas.camera->SetEnabled(false);
  world.Frames();
  // The canvas's camera is off and no main camera exists yet, so the setter has emptied the field.
  EXPECT_FALSE(canvas.camera);

  auto& main = world.Add<Camera>();
  main.Owner().tag = "MainCamera";
  main.GetTransform().SetPositionAndRotation({0, 1, 0}, Quaternion::Euler(0, 90, 0));
  world.Frames(2);
  EXPECT_EQ(canvas.camera, &main);
  EXPECT_EQ(canvas.renderMode, RenderMode::World);
  // Turned by 90 degrees about y, the camera at (0, 1, 0) looks along x, so two metres ahead of it
  // is (2, 1, 0).
  EXPECT_TRUE(IsNear(board.GetTransform().Position(), {2, 1, 0}));
  EXPECT_TRUE(IsNear(follower.GetTransform().Forward(), Vector3::right));
  EXPECT_TRUE(IsVisibleFrom(Bounds{{5, 1, 0}, Vector3::one}, main));
  // The same box as before, but behind the camera.
  EXPECT_FALSE(IsVisibleFrom(Bounds{{-5, 1, 0}, Vector3::one}, main));
}

TEST(KeepScale, HoldsItsSizeBelowAScaledAndTurnedParent) {
  TestWorld world;
  auto& parent = SceneObject::Make("Parent").GetTransform();
  auto& keeper = SceneObject::Make("Child", &parent).Add<KeepScale>();
  world.Frames();
  parent.SetLocalScale({2, 4, 2});
  parent.SetRotation(Quaternion::Euler(0, 45, 0));
  world.Frames();
  // The local scale is one over the parent's: 1 / 2, 1 / 4, 1 / 2. The turn changes nothing, as
  // only the lengths of the axes count.
  EXPECT_TRUE(IsNear(keeper.GetTransform().LocalScale(), {0.5f, 0.25f, 0.5f}));

  // A new size alone doesn't change the object's matrix, so it isn't applied until something
  // moves.
  keeper.lossyScale = {2, 4, 2};
  world.Frames();
  EXPECT_TRUE(IsNear(keeper.GetTransform().LocalScale(), {0.5f, 0.25f, 0.5f})) << "nothing moved";
}

TEST(HipsConstraint, HangsBelowTheHeadOrPointsAtTheDesiredPlace) {
  TestWorld world;
  auto& hips = world.Add<HipsConstraint>();
  hips.hipsDesiredTransform = &SceneObject::Make("Desired").GetTransform();
  hips.headTransform = &SceneObject::Make("Head").GetTransform();
  hips.headTransform->SetPosition({0, 0.8f, 0});
  world.Frames();
  hips.headTransform->Move({0.6f, 0, 0});
  world.Frames();
  // The height was measured as 0.8 at the start. With full weight the goal moves sideways along
  // with the head, so the hips hang straight below it.
  EXPECT_TRUE(IsNear(hips.GetTransform().Position(), {0.6f, 0, 0}));
  hips.weight = 0;
  world.Frames();
  // Without weight the hips point from the head at (0.6, 0.8) to the origin, which is 1 away.
  // Going 0.8 of that way gives 0.6 - 0.48 = 0.12 and 0.8 - 0.64 = 0.16.
  EXPECT_TRUE(IsNear(hips.GetTransform().Position(), {0.12f, 0.16f, 0}));
  hips.SetEnabled(false);
  // Disabling puts back the local position from creation at once, with no frame in between.
  EXPECT_EQ(hips.GetTransform().Position(), Vector3{});
}

TEST(GameObjectExt, WalksInactiveObjectsTooDepthFirst) {
  TestWorld world;
  auto& root = SceneObject::Make("Root");
  auto& arm = SceneObject::Make("Arm", &root.GetTransform());
  auto& deep = SceneObject::Make("Hand", &arm.GetTransform());
  SceneObject::Make("Hand", &root.GetTransform());
  arm.SetActive(false);
  arm.layer = 2;
  // Arm comes before the other Hand and is searched to its depth first, even though it is
  // inactive.
  EXPECT_EQ(FindObject(root, "Hand"), &deep);
  EXPECT_EQ(FindObject(root, "hand"), nullptr);
  ReplaceLayerRecursive(root, 0, 5);
  // Arm keeps its layer 2, but the hand below it still goes from 0 to 5.
  EXPECT_EQ(std::tuple(root.layer, arm.layer, deep.layer), std::tuple(5, 2, 5));
}

}  // namespace
}  // namespace zevrin::ui::transforms
