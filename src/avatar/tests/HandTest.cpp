/*
 * Moves a small hand built by the test, first from controller values and then from tracked joints,
 * and reads the result off the animator and the bones. The fixture replaces the figure's animator
 * with one of its own, and the tests hang the bones they need below it. SetupFromBone has to find
 * those bones before a frame can pose them, and the animator stays off while tracking has the
 * hand.
 */
#include "avatar/HandAnim.h"
#include "avatar/RpmHandDriver.h"
#include "avatar/tests/FigureTest.h"
#include "engine/animation/AnimatorController.h"

namespace zevrin::avatar {
namespace {

struct HandTest : FigureTest {
  HandTest() {
    auto& controller = Assets::Make<AnimatorController>("Hand");
    controller.floats = {{"Flex", 0}, {"Pinch", 0}};
    controller.layers.resize(3);
    for (auto& layer : controller.layers) layer.states.push_back({.name = "Rest"});
    animator = &world.Add<Animator>("LeftHand");
    animator->SetController(&controller);
    hand = &animator->GetTransform();
  }

  // Hangs the names one below the other and returns the last. A further call starts at the hand
  // again, so it adds a new finger and doesn't lengthen the former one.
  Transform& AddBones(std::initializer_list<const char*> names) {
    Transform* at = hand.Get();
    for (const auto* name : names) at = &SceneObject::Make(name, at).GetTransform();
    return *at;
  }

  Ref<Transform> hand;
};

TEST_F(HandTest, FollowsTheControllerSmoothly) {
  auto& anim = animator->Owner().Add<HandAnim>();
  anim.readInput = false;
  anim._gripTarget = anim._thumbTarget = 1;
  anim._triggerTarget = anim._pointTarget = 0.25f;
  // A frame of 0.1 s moves the value by at most 0.4, and it stops at its target: 0.4, 0.8, then
  // 1.0 instead of 1.2.
  for (const float grip : {0.4f, 0.8f, 1.0f}) {
    world.Frames(1, 0.1);
    EXPECT_FLOAT_EQ(animator->GetFloat("Flex"), grip);
  }
  EXPECT_FLOAT_EQ(animator->GetFloat("Pinch"), 0.25);
  // The weights run against the values: 1 gives 0, and 0.25 gives 0.75.
  EXPECT_FLOAT_EQ(animator->LayerWeight(1), 0);
  EXPECT_FLOAT_EQ(animator->LayerWeight(2), 0.75);
  anim.readInput = true;  // without a controller
  world.Frames(1, 0.1);
  EXPECT_FLOAT_EQ(animator->GetFloat("Flex"), 0.6f);
}

TEST_F(HandTest, BonesFollowATrackedHand) {
  AddBones({"LeftPalm"});
  auto& tip = AddBones({"LeftHandThumb1", "LeftHandThumb2", "LeftHandThumb3", "LeftHandThumb4"});
  AddBones({"LeftHandPinky0"});
  auto& driver = world.Add<RpmHandDriver>();
  driver.SetupFromBone(hand);
  // The palm, four thumb bones and Pinky0, in this order, so the thumb's tip has index 4.
  ASSERT_EQ(driver.jointTransformReferences.size(), 6);
  EXPECT_EQ(driver.jointTransformReferences[4].joint, HandJoint::ThumbTip);
  EXPECT_EQ(driver.jointTransformReferences[5].joint, HandJoint::LittleMetacarpal);

  tip.SetLocalPosition({0, 0, 0.03f});
  world.Frames();
  EXPECT_EQ(tip.LocalPosition().z, 0.03f);  // somebody else's while the hand is not tracked
  driver.OnEnableOverride();
  world.Frames();
  EXPECT_FALSE(animator->IsEnabled());
  // The tip was moved after SetupFromBone, so this holds only if the poses are taken from the
  // bones later than that.
  EXPECT_EQ(tip.LocalPosition().z, 0.03f);
  driver.JointLocalPoses[4].position.z = 0.02f;
  world.Frames();
  EXPECT_EQ(tip.LocalPosition().z, 0.02f);
  driver.OnDisableOverride();
  world.Frames();
  EXPECT_TRUE(animator->IsEnabled());

  driver.SetupFromBone({});
  world.Frames();
  EXPECT_FALSE(driver.Owner().IsActive());
}

TEST_F(HandTest, TrackedJointsAreSeenFromTheJointBefore) {
  AddBones({"LeftPalm"});
  auto& knuckle = AddBones({"LeftHandThumb1", "LeftHandThumb2"});
  auto& object = SceneObject::Make("Driver");
  object.SetActive(false);
  auto& tracking = object.Add<HandTrackingEvents>();
  auto& driver = object.Add<RpmHandDriver>();
  driver.handTrackingEvents = &tracking;
  driver.SetupFromBone(hand);

  TrackedHand seen;
  const Quaternion right = Quaternion::Euler(0, 90, 0);
  // The hand is turned 90 degrees about y, so the world's x is the wrist's z: 5.02 - 5 gives 0.02
  // and 5.05 - 5.02 gives 0.03. The common turn cancels out and leaves the 30 degrees.
  seen[HandJoint::Wrist] = {{5, 1, 0}, right};
  seen[HandJoint::ThumbMetacarpal] = {{5.02f, 1, 0}, right};
  seen[HandJoint::ThumbProximal] = {{5.05f, 1, 0}, right * Quaternion::Euler(30, 0, 0)};
  tracking.Report(seen);
  world.Frames();
  EXPECT_FALSE(animator->IsEnabled());
  EXPECT_THAT(knuckle.Parent()->LocalPosition(), IsNear(Vector3{0, 0, 0.02f}, 1e-4));
  EXPECT_THAT(knuckle.LocalPosition(), IsNear(Vector3{0, 0, 0.03f}, 1e-4));
  EXPECT_NEAR(knuckle.LocalAngles().x, 30, 0.01);
  tracking.ReportLost();
  world.Frames();
  EXPECT_TRUE(animator->IsEnabled());
}

TEST_F(HandTest, OlderModelsHaveNoBonesInThePalm) {
  AddBones({"LeftHandIndex1", "LeftHandIndex2"});
  auto& driver = world.Add<RpmHandDriver>();
  driver.SetupFromBone(hand);
  ASSERT_EQ(driver.jointTransformReferences.size(), 2);
  EXPECT_EQ(driver.jointTransformReferences[0].joint, HandJoint::IndexProximal);
}

}  // namespace
}  // namespace zevrin::avatar
