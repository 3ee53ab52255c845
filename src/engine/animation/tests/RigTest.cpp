/*
 * Adds solvers, constraints and a clip player to a test world and checks where the bones are after
 * some frames. The fixture builds a straight chain of two bones, each 1 long, with a target and a
 * hint beside it.
 */
#include "engine/animation/Rig.h"

#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

struct RigTest : ::testing::Test {
  RigTest() { RegisterAnimationTypes(); }

  Transform& Bone(Transform* parent, const Vector3& offset) {
    auto& bone = SceneObject::Make("Bone", parent).GetTransform();
    bone.SetLocalPosition(offset);
    return bone;
  }

  TestWorld world;
  Transform& root = Bone(nullptr, {});
  Transform& mid = Bone(&root, {0, 1, 0});
  Transform& tip = Bone(&mid, {0, 1, 0});
  Transform& target = Bone(nullptr, {1, 0.5f, 0.5f});
  Transform& hint = Bone(nullptr, {0, 0, -5});
};

TEST_F(RigTest, BringsTipsToTheirTargets) {
  target.SetRotation(Quaternion::Euler(0, 30, 0));
  auto& arm = world.Add<TwoBoneIK>();
  arm.root = &root, arm.mid = &mid, arm.tip = &tip, arm.target = &target, arm.hint = &hint;
  world.Frames();
  EXPECT_LT(Distance(tip.Position(), target.Position()), 1e-4);
  EXPECT_TRUE(Same(tip.Rotation(), target.Rotation()));
  EXPECT_LT(mid.Position().z, 0) << "the joint is on the hint's side";

  // Both solvers would move the same bones, so the first one is switched off. The target is about
  // 1.56 from the root and within the chain's reach of 2.
  arm.SetEnabled(false);
  target.SetPosition({0, 1, 1.2f});
  auto& chain = world.Add<ChainIK>();
  chain.root = &root, chain.tip = &tip, chain.target = &target;
  world.Frames(5);
  EXPECT_LT(Distance(tip.Position(), target.Position()), 0.01);
}

TEST_F(RigTest, ConstraintsWeighWithTheirRig) {
  auto& rig = world.Add<Rig>();
  auto& follower = SceneObject::Make("Follower", &rig.GetTransform());
  auto& constraint = follower.Add<ParentConstraint>();
  // The missing source doesn't count, not even with its weight: x is (1 * 1 + 3 * 0) / 4 = 0.25
  // and z is (0.5 - 15) / 4 = -3.625.
  constraint.sources = {{&target, 1}, {&hint, 3}, {nullptr, 5}};
  rig.weight = 0;
  world.Frames();
  EXPECT_EQ(follower.GetTransform().Position(), Vector3::zero);
  rig.weight = 1;
  world.Frames();
  EXPECT_TRUE(Same(follower.GetTransform().Position(), {0.25f, 0.125f, -3.625f}));

  auto& hips = world.Add<OverrideTransform>();
  hips.constrainedObject = &root;
  hips.position = {0, 2, 0};
  hips.weight = 0.5f;
  world.Frames();
  EXPECT_EQ(root.Position(), Vector3(0, 1, 0));
}

TEST_F(RigTest, AClipPlaysWithoutAController) {
  auto& clip = Assets::Make<AnimationClip>("Rise");
  // A track without a path moves the object that has the player.
  clip.tracks = {{.times = {0, 1}, .position = {{}, {0, 4, 0}}}};
  auto& player = root.Owner().Add<ClipPlayer>();
  player.clip = &clip;
  player.Play();
  world.Seconds(0.5);
  EXPECT_NEAR(root.Position().y, 2, 0.1);
  world.Seconds(1);
  EXPECT_EQ(root.Position().y, 4);
  EXPECT_FALSE(player.IsPlaying());
  // Play goes on from the time that was set, so the height is 4 * 0.75 = 3 and not 0.
  player.SetTime(0.75f);
  player.Play();
  world.Frames();
  EXPECT_NEAR(root.Position().y, 3, 0.1);
}

}  // namespace
}  // namespace engine
