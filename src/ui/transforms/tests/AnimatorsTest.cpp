/*
 * Tests the animator components and the fill gauge on a small puppet, with a controller loaded
 * from the test assets. The fixture builds the puppet and its bone, and each test adds the
 * component it is about, lets the world run for some frames and then reads the animator. Expected
 * values follow from the frame times and speeds set in the tests.
 */
#include <gmock/gmock.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/math/Random.h"
#include "engine/testing/TestWorld.h"
#include "ui/transforms/AnimatorExtentions.h"
#include "ui/transforms/FillController.h"
#include "ui/transforms/TransformsTypes.h"

namespace zevrin::ui::transforms {
namespace {

using namespace engine;

struct AnimatorsTest : testing::Test {
  AnimatorsTest() {
    RegisterAnimationTypes();
    RegisterTransformsTypes();
    Assets::AddFolder(TEST_ASSETS);
    animator.SetController(Assets::Load<AnimatorController>("animations/Puppet"));
  }

  TestWorld world;
  Animator& animator = world.Add<Animator>();
  SceneObject& puppet = animator.Owner();
  // Each member needs those declared above it. The bone exists before the constructor's body sets
  // the controller.
  Transform& bone = SceneObject::Make("Bone", &puppet.GetTransform()).GetTransform();
};

TEST_F(AnimatorsTest, WhatIsPutOnABoneStaysWhereItIsThroughTheRebinding) {
  auto& hat = SceneObject::Make("Hat", &puppet.GetTransform()).GetTransform();
  puppet.Add<AnimatorExtention>();
  animator.Play("Nod");
  world.Seconds(1);
  ASSERT_GT(bone.Position().y, 0.9f);
  hat.SetPosition({0, 3, 0});
  hat.SetParent(&bone);
  // The new parent changed the puppet's children, and the rebinding put the bone back to rest. The
  // hat must not follow it down, although it is now the bone's child.
  EXPECT_EQ(bone.Position(), Vector3{});
  EXPECT_TRUE(Same(hat.Position(), {0, 3, 0}));

  auto& late = SceneObject::Make("Late", &puppet.GetTransform());
  // A child made after the start is known to the animator only through another rebinding.
  EXPECT_EQ(animator.Bone("Late"), &late.GetTransform());
}

TEST_F(AnimatorsTest, GoesOnWhereItWasDeactivated) {
  puppet.Add<SaveAnimatorState>();
  animator.Play("Nod");
  world.Seconds(1);
  puppet.Add<AnimatorExt>().ToggleBool("IsAwake");
  animator.SetInteger("Mood", 3);
  animator.SetFloat("FillAmount", 0.25f);
  animator.SetTrigger("Jump");
  puppet.SetActive(false);
  world.Seconds(0.5);
  puppet.SetActive(true);
  world.Frames();
  EXPECT_TRUE(animator.CurrentState().IsName("Nod"));
  // One second of play has brought the state halfway, so it lasts two. Had the half second of
  // inactivity counted, this would be near 0.75.
  EXPECT_NEAR(animator.CurrentState().normalizedTime, 0.5, 0.03);
  EXPECT_TRUE(animator.GetBool("IsAwake") && animator.GetBool("Jump"));
  EXPECT_EQ(animator.GetInteger("Mood"), 3);
  EXPECT_EQ(animator.GetFloat("FillAmount"), 0.25f);
}

TEST_F(AnimatorsTest, AStateBeginsAtRandomOnlyTheFirstTime) {
  Random::Seed(7);
  const float drawn = Random::Range(0.f, 1.f);
  // The draw must lie clearly above 0, or the tolerance of 0.02 could not tell the two passes
  // apart.
  ASSERT_GT(drawn, 0.05f);
  // Seeding again makes the state behaviour draw the very number that was just read.
  Random::Seed(7);
  for (const float start : {drawn, 0.f}) {
    animator.Play("Sway");
    world.Frames(2);
    EXPECT_NEAR(animator.CurrentState().normalizedTime, start, 0.02);
    animator.Play("Rest");
    world.Frames();
  }
}

struct Gauge : Component {
  std::string told;
  void Start() { told += "start "; }
  void Progress(float amount) { told += ToText(amount) + " "; }
  void Full() { told += "full "; }
  void Stall() { told += "stall"; }
};

TEST_F(AnimatorsTest, AGaugeFillsEvenlyAndTellsOfIt) {
  auto& fill = puppet.Add<FillController>();
  auto& gauge = world.Add<Gauge>();
  fill.onStart.Add(&gauge, &Gauge::Start);
  fill.onProgress.Add(&gauge, &Gauge::Progress);
  fill.onFill.Add(&gauge, &Gauge::Full);
  fill.onStall.Add(&gauge, &Gauge::Stall);
  fill.fillAmount = fill.targetFillAmount = 0.25f;
  fill.fillSpeed = 4;
  world.Frames(2);
  EXPECT_EQ(animator.GetFloat("FillAmount"), 0.25f);
  fill.SetTargetFillAmount(2);
  // Each frame adds 4 / 16 = 0.25, so the amount goes to 0.5, 0.75 and 1. The fourth frame brings
  // no growth and raises the stall, and the last two are silent.
  world.Frames(6, 1.0 / 16);
  // The first amount comes before "start" because SetFillAmount raises its event before EachFrame
  // calls SetInProgress.
  EXPECT_EQ(gauge.told, "0.5 start 0.75 full stall");
  EXPECT_EQ(animator.GetFloat("FillAmount"), 1);

  auto& alone = world.Add<FillController>();
  world.Frames();
  // Its object has no animator, so it switched itself off when it started.
  EXPECT_FALSE(alone.IsEnabled());
}

}  // namespace
}  // namespace zevrin::ui::transforms
