/*
 * Drives a figure's pawn and checks what reaches the animator of its model: speed, height,
 * sitting, gestures and pointing, besides things tied to bones and the chat bubble. The fixture
 * adds and links the components first; a test then sets its own values, activates the figure if it
 * needs it, and lets simulated time pass, since the values need time to settle.
 */
#include "avatar/FootstepEventHandler.h"
#include "avatar/HumanoidBoneAttachment.h"
#include "avatar/ZevAnimatorParametersSetter.h"
#include "avatar/ZevChatBubble.h"
#include "avatar/tests/FigureTest.h"
#include "player/PlayerTypes.h"

namespace zevrin::avatar {
namespace {

struct ZevAnimatorTest : FigureTest {
  ZevAnimatorTest() {
    player::RegisterPlayerTypes();
    Floor();
    pawn = &figure->Add<player::GlidelCapsulePawn>();
    pawn->Owner().Get<CapsuleCollider>()->SetCenter({0, 1, 0});
    sitting = &figure->Add<player::SittingBehaviour>();
    states = &model->Add<AnimatorStatesHandler>();
    handler = &model->Add<ZevAnimatorHandler>();
    feet = &model->Add<HumanoidFootPlacement>();
    feet->collisionMask = LayerMask::all;
    setter = &model->Add<ZevAnimatorParametersSetter>();
    setter->capsulePawn = pawn;
  }

  Ref<player::GlidelCapsulePawn> pawn;
  Ref<player::SittingBehaviour> sitting;
  Ref<AnimatorStatesHandler> states;
  Ref<ZevAnimatorHandler> handler;
  Ref<HumanoidFootPlacement> feet;
  Ref<ZevAnimatorParametersSetter> setter;
};

TEST_F(ZevAnimatorTest, TheModelMovesAsItsPawnDoes) {
  figure->SetActive(true);
  pawn->SetMoveDirection({0, 0, 1});
  world.Seconds(2);
  EXPECT_NEAR(animator->GetFloat("TravelingSpeed"), 5.5, 0.05);
  EXPECT_TRUE(animator->GetBool("isGrounded"));
  EXPECT_TRUE(feet->active);

  pawn->SetMoveDirection({});
  world.Frames(2);
  sitting->SetIsSitting(true, player::SittingMode::SittingOnChair);
  model->Send("OnExitLanding");
  world.Seconds(1);
  EXPECT_TRUE(animator->GetBool("isSitting"));
  EXPECT_NEAR(animator->GetFloat("SittingMode"), 2, 0.01);
  EXPECT_FALSE(feet->active);
  // Even in free fall a body loses only about 0.44 m in 0.3 s (half of 9.81 times 0.09), so more
  // than 2 of the 3 m are left.
  pawn->GetTransform().SetPosition({0, 3, 0});
  world.Seconds(0.3);
  EXPECT_GT(animator->GetFloat("Height"), 2);
  EXPECT_FALSE(animator->GetBool("isGrounded"));
}

TEST_F(ZevAnimatorTest, AGestureStartsOnceTheAvatarHasSettled) {
  pawn->actionId = 7;
  figure->SetActive(true);
  world.Seconds(0.5);
  // Asked for half a second after the start, gesture 8 is held back; at 1.1 s it has arrived, and
  // not the 7 the pawn began with. From then on a new number goes through at once.
  setter->SetActionID(8);
  EXPECT_EQ(animator->GetInteger("ActionID"), 0);
  world.Seconds(0.6);
  EXPECT_EQ(animator->GetInteger("ActionID"), 8);
  setter->SetActionID(9);
  EXPECT_EQ(animator->GetInteger("ActionID"), 9);
}

TEST_F(ZevAnimatorTest, PointsWhereThePlayerLooksWithinReach) {
  handler->handIKWeight = 1;
  figure->SetActive(true);
  setter->SetPointing(true);
  const auto look = [&](float yaw) {
    pawn->SetLookRotation(Quaternion::Euler(0, yaw, 0));
    world.Seconds(4);
    return animator->Bone("RightHand")->Position() - animator->Bone("RightUpperArm")->Position();
  };
  const Vector3 rest = look(0);
  EXPECT_TRUE(animator->GetBool("isPointing"));
  // The arm follows half of the view's turn: 30 degrees of look give 15 of arm.
  EXPECT_NEAR(SignedAngle(rest, look(30), Vector3::up), 15, 1);
  pawn->snapRotationAngle = 180;
  // Nobody calls SetPointing(false): a look too far to the side ends it.
  look(50);
  EXPECT_FALSE(animator->GetBool("isPointing"));
}

TEST_F(ZevAnimatorTest, ThingsFollowBones) {
  figure->SetActive(true);
  auto& hat = world.Add<HumanoidBoneAttachment>("Hat");
  hat.animator = animator;
  hat.humanBodyBone = "Head";
  hat.positionOffset = {0, 0.2f, 0};
  hat.applyPosition = true;
  pawn->SetMoveDirection({0, 0, 1});
  world.Seconds(1);
  const Vector3 head = animator->Bone("Head")->Position();
  // At about 5.5 m/s a lag of a hundredth of a second would already be 5.5 cm, so the hat has to
  // be placed after the bones have moved.
  EXPECT_THAT(hat.GetTransform().Position(), IsNear(head + Vector3{0, 0.2f, 0}, 1e-3f));
  EXPECT_GT(head.z, 4);
}

TEST_F(ZevAnimatorTest, AChatLineIsSeenForAWhile) {
  world.Seconds(3);
  auto& label = world.Add<Label>("Bubble");
  auto& bubble = label.Owner().Add<ZevChatBubble>();
  world.Frames();
  EXPECT_EQ(label.alpha, 0);
  bubble.ShowBubble();
  // The label is looked at 0.9, 1.5 and 2.1 s after ShowBubble(): full, half faded, gone.
  world.Seconds(0.9);
  EXPECT_EQ(label.alpha, 1);
  world.Seconds(0.6);
  EXPECT_NEAR(label.alpha, 0.5, 0.02);
  world.Seconds(0.6);
  EXPECT_EQ(label.alpha, 0);

  // Characters count, not bytes: ü takes two bytes in UTF-8, so a cut after three bytes would
  // split it. The ellipsis comes on top of the three.
  bubble.mostCharacters = 3;
  bubble.Say("Grün");
  world.Frames();
  EXPECT_EQ(label.text, "Grü…");
  EXPECT_EQ(label.alpha, 1);
}

}  // namespace
}  // namespace zevrin::avatar
