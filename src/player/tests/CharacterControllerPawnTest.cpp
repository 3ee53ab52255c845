/*
 * Drives a second body, the walker, with directions, jumps and falls, lets simulated time pass,
 * and compares its speed, place and animator values with expected figures. The fixture puts it
 * aside from the pawn and lets it settle first. Steps within a test build on the speed and state
 * that earlier ones left, so their order matters. The last test uses the pawn instead, to measure
 * the distance to the ground.
 */
#include "player/CharacterControllerPawn.h"

#include "engine/loop/Clock.h"
#include "player/CapsulePawnAnimationController.h"
#include "player/PawnMover.h"
#include "player/PawnSprintAbility.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

using ::testing::Contains;

struct CharacterControllerPawnTest : PawnTest {
  CharacterControllerPawnTest() {
    auto& object = world.Add<CapsuleCollider>("Walker").Owner();
    object.GetTransform().SetPosition({5, 0, 0});
    object.Get<CapsuleCollider>()->SetCenter({0, 1, 0});
    object.Add<PawnMover>();
    // The pawn component comes along with PawnMover, so that must be added before this lookup.
    walker = object.Get<CharacterControllerPawn>();
    world.Seconds(0.5);
  }
  void Go(const Vector3& direction, double seconds = 1) {
    walker->SetMoveDirection(direction);
    world.Seconds(seconds);
  }
  Vector3 Place() const { return walker->GetTransform().Position(); }

  Ref<CharacterControllerPawn> walker;
};

TEST_F(CharacterControllerPawnTest, ItsSpeedDependsOnTheWay) {
  // The sprint begun in the second case lasts until the backward one. With a walking speed of 5.5
  // it gives 8.8 forward and half of that, 4.4, for half a push; backward is 0.9 * 5.5 = 4.95.
  const struct {
    const char* what;
    Vector3 direction;
    float speed;
  } cases[] = {{"hardly pushed", {0, 0, 0.3f}, 0},
               {"forward", {0, 0, 1}, 8.8f},
               {"aside, while it sprints", {1, 0, 0}, 5.5f},
               {"half", {0, 0, 0.5f}, 4.4f},
               {"backward", {0, 0, -1}, 4.95f},
               {"forward again, the sprint has ended", {0, 0, 1}, 5.5f}};
  for (const auto& each : cases) {
    if (each.speed > 8) {
      world.Frames();
      walker->SetMoveDirection(each.direction);
      walker->Sprint(true);
    }
    Go(each.direction, 0.5);
    EXPECT_NEAR(walker->CurrentSpeed(), each.speed, 0.01) << each.what;
  }
  EXPECT_GT(Place().z, 4);
}

TEST_F(CharacterControllerPawnTest, JumpsAndNeedsAMomentAfterTheLanding) {
  Go({0, 0, 1});
  walker->Jump();
  // 4.43 is sqrt(2 * 9.81 * 1), the start of a jump one metre high.
  EXPECT_NEAR(walker->VerticalSpeed(), 4.43, 0.01);
  EXPECT_THAT(world.lines.Texts(),
              Contains("Do Jump verticalSpeed = " + ToText(walker->VerticalSpeed())));
  world.Frames(3);
  walker->SetMoveDirection({});
  const float speed = walker->CurrentSpeed();
  world.Seconds(0.25);
  EXPECT_GT(Place().y, 0.5f);
  EXPECT_NEAR(walker->CurrentSpeed(), speed - 0.5, 0.05);
  // A jump in the air must be ignored. About 0.6 of the 0.9 seconds of flight are left here, while
  // a second jump from this height would take about 1.07, more than the wait allows.
  walker->Jump();
  EXPECT_TRUE(world.Until([&] { return walker->Controller().IsGrounded(); }, 1));

  // Starts the pause after a landing: no speed after 0.25 seconds, the full 5.5 after 0.45.
  walker->OnGrounded();
  Go({0, 0, 1}, 0.25);
  EXPECT_EQ(walker->CurrentSpeed(), 0);
  world.Seconds(0.2);
  EXPECT_NEAR(walker->CurrentSpeed(), 5.5, 0.01);
}

TEST_F(CharacterControllerPawnTest, AFallBeginsSlowlyWhateverTheLastOneWas) {
  walker->GetTransform().SetPosition({5, 6, 0});
  world.Seconds(2);
  EXPECT_NEAR(Place().y, 0, 0.05);
  walker->GetTransform().SetPosition({5, 6, 0});
  // Free fall covers about 0.05 metres in this time. With the speed of the last fall, nearly 11 at
  // its end, it would be a metre lower.
  world.Seconds(0.1);
  EXPECT_NEAR(Place().y, 5.95, 0.03);
}

TEST_F(CharacterControllerPawnTest, CanSprintByAnotherWalkingSpeed) {
  auto& ability = walker->Owner().Add<PawnSprintAbility>();
  world.Frames();
  ability.sprintSpeed = 9;
  ability.Sprint(true);
  EXPECT_EQ(walker->walkSpeed, 9);
  ability.StopSprint();
  EXPECT_EQ(walker->walkSpeed, 5.5f);
}

TEST_F(CharacterControllerPawnTest, ItsAnimatorKeepsItGroundedForAMoment) {
  auto& controller = Assets::Make<AnimatorController>("Locomotion");
  controller.bools = {{"IsGrounded", false}};
  controller.floats = {
      {"GroundSpeed", 0.f}, {"GroundVelocityY", 0.f}, {"DeltaRotationY", 0.f}, {"Height", 0.f}};
  controller.triggers = {"Jump"};
  auto& animator = walker->Owner().Add<Animator>();
  animator.SetController(&controller);
  auto& shows = walker->Owner().Add<CapsulePawnAnimationController>();
  shows.pawn = walker;
  shows.animator = &animator;
  shows.characterForward = &SceneObject::Make("North").GetTransform();

  Go({0, 0, 1});
  EXPECT_TRUE(animator.GetBool("IsGrounded"));
  EXPECT_NEAR(animator.GetFloat("GroundSpeed"), 5.5, 0.1);
  EXPECT_NEAR(animator.GetFloat("GroundVelocityY"), 5.5, 0.1);
  EXPECT_NEAR(animator.GetFloat("Height"), 0, 0.05);

  Go({});
  for (int i = 0; i < 60; ++i) {
    walker->GetTransform().Turn({0, 1.5f, 0});
    world.Frames();
  }
  EXPECT_NEAR(animator.GetFloat("DeltaRotationY"), 18, 0.5);

  walker->GetTransform().SetPosition({5, 4, 0});
  world.Frames(2);
  // Counted from two frames after the lift; the flag holds for about 0.1 seconds more.
  const double left = Clock::Now();
  EXPECT_TRUE(world.Until([&] { return !animator.GetBool("IsGrounded"); }, 1));
  EXPECT_NEAR(Clock::Now() - left, 0.1, 0.02);
  walker->GetTransform().SetPosition({5, 0, 0});
  world.Frames(2);
  EXPECT_TRUE(animator.GetBool("IsGrounded"));
  walker->Jump();
  EXPECT_TRUE(animator.GetBool("Jump"));
}

TEST_F(CharacterControllerPawnTest, FindsTheGroundBelowABody) {
  auto& body = *pawn->capsule;
  body.SetHeight(2);
  body.SetCenter({0, 1, 0});
  const Vector3 down{0, -9.81f, 0};
  // The capsule is 2 high with its centre at 1, so its foot is at the transform and the height is
  // the gap below it. The tolerance of 0.1 lies between the 0.05 and 0.15 tried.
  const auto check = [&](float height, float lean) {
    pawn->GetTransform().SetPositionAndRotation({0, height, 0}, Quaternion::Euler(lean, 0, 0));
    return GroundDistanceUtility::CheckGroundDistance(body, 0.1f, LayerMask::Of(0), down);
  };
  EXPECT_TRUE(check(0.05f, 0).isGrounded);
  EXPECT_NEAR(check(0.05f, 0).distance, 0.05, 0.001);
  EXPECT_FALSE(check(0.15f, 0).isGrounded);
  EXPECT_NEAR(check(1, 0).distance, 1, 0.001);
  EXPECT_NEAR(check(9, 0).distance, 20, 0.001) << "nothing within reach";
  EXPECT_FALSE(check(0, 31).isGrounded) << "it leans too much";
}

}  // namespace
}  // namespace zevrin::player
