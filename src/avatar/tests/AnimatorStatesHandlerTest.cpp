/*
 * Checks how movement, look direction and ground contact reach the animator as parameters, and how
 * the states it plays come back as messages to other components. The tests set wishes on the
 * handler, let time pass so that smoothed values settle, and read the parameters; or they play a
 * state by name and read what two diaries have noted. One diary sits on the figure above the model
 * and one beside the handler, since different messages go to each. Boxes serve as walls and
 * ledges.
 */
#include "avatar/AnimatorStatesHandler.h"

#include "avatar/tests/FigureTest.h"

namespace zevrin::avatar {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct AnimatorStatesHandlerTest : FigureTest {
  AnimatorStatesHandlerTest() {
    above = &figure->Add<Diary>();
    beside = &model->Add<Diary>();
    handler = &model->Add<AnimatorStatesHandler>();
    handler->climbLayerMask = LayerMask::all;
    handler->lookRot = Quaternion::identity;
    // Activated after the components are added and set, so they start with these values.
    figure->SetActive(true);
    world.Frames();
    // Throws away what was noted during the start, so tests see what they cause themselves.
    beside->Take();
  }

  // The second frame lets the handler react to the state that the first one has entered.
  void Play(const char* state) {
    animator->Play(state);
    world.Frames(2);
  }
  float Get(const char* parameter) const { return animator->GetFloat(parameter); }

  Ref<Diary> above, beside;
  Ref<AnimatorStatesHandler> handler;
};

TEST_F(AnimatorStatesHandlerTest, TellsTheAnimatorWhereThePawnGoes) {
  // The upward part must not count as walking, nor is a wish of 0.1 m/s enough for it.
  handler->SetMoveDir({0, 5, 1});
  handler->SetDesiredSpeed(0.1f);
  handler->SetSittingMode(3);
  world.Seconds(2);
  EXPECT_FALSE(animator->GetBool("isWalking")) << "0.1 m/s is none";
  EXPECT_NEAR(Get("SittingMode"), 3, 0.01);

  handler->SetDesiredSpeed(4);
  handler->SetMoveDir({1, 0, 0});
  world.Seconds(2);
  EXPECT_TRUE(animator->GetBool("isWalking"));
  EXPECT_NEAR(Get("TravelingSpeed"), 4, 0.01);
  EXPECT_NEAR(Get("MoveDirX"), 1, 0.01);
  EXPECT_NEAR(Get("MoveDirY"), 0, 0.01);
  // At twice the size a step covers twice the ground, so 4 m/s plays as 2.
  model->GetTransform().SetLocalScale({2, 2, 2});
  world.Seconds(2);
  EXPECT_NEAR(Get("TravelingSpeed"), 2, 0.01) << "large steps";

  // The height stays between 0 and 4: -1 becomes 0, 2 is passed on and 7 becomes 4.
  for (const auto& [distance, height] : {std::pair{-1.f, 0.f}, {2.f, 2.f}, {7.f, 4.f}}) {
    handler->SetGroundDistance(distance);
    world.Seconds(1);
    EXPECT_NEAR(Get("Height"), height, 0.01);
  }
  // Moves the model itself instead of setting a wish: 0.05 m in each of 60 frames a second makes 3
  // m/s.
  for (int i = 0; i < 60; ++i) {
    model->GetTransform().Move({0.05f, 0, 0});
    world.Frames();
  }
  EXPECT_NEAR(Get("RealSpeed"), 3, 0.05);
  EXPECT_NEAR(Get("RealSpeedX"), 3, 0.05);
}

TEST_F(AnimatorStatesHandlerTest, KnowsWhereTheModelLooks) {
  // The 30 degrees of pitch must vanish, leaving the heading.
  handler->lookRot = Quaternion::Euler(30, 90, 0);
  world.Frames();
  EXPECT_THAT(handler->LookDirOnGround(), IsNear(Vector3::right, 1e-3f));
  handler->lookMoveSync = true;
  // Without a move direction the model's own forward counts, with its tilt. Once there is one, it
  // takes over and is brought to length 1.
  model->GetTransform().SetRotation(Quaternion::Euler(10, 0, 0));
  world.Frames();
  EXPECT_THAT(handler->LookDirOnGround(), IsNear(model->GetTransform().Forward(), 1e-3f));
  handler->SetMoveDir({0, 0, -2});
  world.Frames();
  EXPECT_THAT(handler->LookDirOnGround(), IsNear(-Vector3::forward, 1e-3f));
}

TEST_F(AnimatorStatesHandlerTest, ATurnGoesOnPastHalfACircleAndDoesNotTremble) {
  const auto look = [&](float angle) {
    handler->lookRot = Quaternion::Euler(0, angle, 0);
    world.Frames();
    return Get("LookAngle");
  };
  // The angle is set before the turn begins, which takes it over as its start.
  look(150);
  Play("Turn");
  EXPECT_NEAR(Get("LookAngle"), 150, 0.01);
  // From 150 to -170 is 40 degrees further the same way, so the angle runs on to 190 instead of
  // jumping to -170.
  EXPECT_NEAR(look(-170), 190, 0.01);
  // -167 would be 193, just 3 more, and is ignored; -160 makes 200, which is 10 more than the
  // value held, and is taken.
  EXPECT_NEAR(look(-167), 190, 0.01) << "hardly more";
  EXPECT_NEAR(look(-160), 200, 0.01);
  EXPECT_NEAR(look(20), 200, 0.01) << "it never turns back";
  EXPECT_NEAR(Get("AngularSpeed"), 0, 0.01);
  Play("Stand");
  EXPECT_NEAR(Get("LookAngle"), 0, 0.01);
}

TEST_F(AnimatorStatesHandlerTest, TellsTheOthersWhatTheModelDoes) {
  handler->SetIsGrounded(true);
  // Five frames on the ground give one message, as it is sent on a change.
  world.Frames(5);
  EXPECT_THAT(beside->Take(), ElementsAre("OnGrounded True"));
  model->Send("OnJump");
  Play("Jump");
  // The pair of landing messages spans the whole jump: one comes with Jump, none with Land, and
  // the other when Stand begins.
  EXPECT_THAT(above->Take(), ElementsAre("OnEnterLanding"));
  Play("Land");
  EXPECT_TRUE(animator->GetBool("isLanding"));
  EXPECT_THAT(above->Take(), IsEmpty());
  Play("Stand");
  EXPECT_THAT(above->Take(), ElementsAre("OnExitLanding"));
  EXPECT_THAT(world.lines.Texts(), Contains("End Jumping"));
  Play("Climb");
  Play("Stand");
  EXPECT_THAT(beside->Take(), ElementsAre("OnClimbing True", "OnClimbing False"));
}

TEST_F(AnimatorStatesHandlerTest, StopsBeforeWallsThatItLooksAt) {
  // The wall's face is at z = 0.5, right in the way of the wished direction.
  auto& wall = Box({0, 2, 1}, {4, 4, 1});
  handler->SetMoveDir({0, 0, 1});
  handler->SetDesiredSpeed(4);
  const auto speed = [&] {
    world.Seconds(2);
    return Get("TravelingSpeed");
  };
  EXPECT_NEAR(speed(), 0, 0.01);
  // He still wants to go to the wall but looks 40 degrees aside, and then it doesn't hold him.
  handler->lookRot = Quaternion::Euler(0, 40, 0);
  EXPECT_NEAR(speed(), 4, 0.01);
  handler->lookRot = Quaternion::identity;
  wall.Owner().tag = "Player";
  EXPECT_NEAR(speed(), 4, 0.01) << "that is only somebody";
}

TEST_F(AnimatorStatesHandlerTest, FindsALedgeToClimb) {
  // Reaches from the ground to 1 + 1 = 2 m, the height that the log line names.
  Box({0, 1, 1}, {4, 2, 1});
  handler->SetIsGrounded(true);
  // This jump comes before a frame has passed with the box in place; the next one follows after
  // two frames and finds it.
  handler->SetJump();
  world.Frames(2);
  EXPECT_FALSE(handler->CanClimb()) << "nothing was in the way of that jump";
  handler->SetJump();
  EXPECT_TRUE(animator->GetBool("DoJump"));
  world.Frames(2);
  EXPECT_TRUE(handler->CanClimb());
  // A reference into the controller, so changing the tag takes the climbing state away while the
  // game runs. It is put back below for the rest of the test.
  std::string& tag =
      std::ranges::find(animator->Controller()->layers[0].states, "Climb", &AnimatorState::name)
          ->tag;
  tag = "Fly";
  world.Frames(2);
  EXPECT_FALSE(handler->CanClimb()) << "it doesn't know how";
  tag = "Climb";
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Climb height 2")));

  model->GetTransform().SetRotation(Quaternion::Euler(0, 30, 0));
  Play("Climb");
  world.Seconds(2);
  EXPECT_NEAR(Angle(model->GetTransform().Rotation(), Quaternion::identity), 0, 1) << "it faces it";
  Play("Stand");

  // Its underside is at 2.7 - 0.2 = 2.5, half a metre above the ledge.
  Box({0, 2.7f, 1}, {4, 0.4f, 2.5f});
  world.Frames(2);
  EXPECT_FALSE(handler->CanClimb()) << "there is no room on it";
}

TEST_F(AnimatorStatesHandlerTest, PlaysAWalkAsFastAsThePawnGoes) {
  auto& mover = world.Add<Diary>();
  // Takes the root motion in the model's place, which is why the model itself must stay at zero.
  handler->onRootMotionDelta.Wired().push_back({&mover, "Write", "moved"});
  handler->SetDesiredSpeed(3);
  handler->syncAnimSpeed = true;
  Play("Walk");
  for (int i = 0; i < 5; ++i) {
    // 3 m/s asked of a clip that goes 2 m/s gives 1.5. A wish of 10 would give 5 but is held at 3,
    // and leaving the walk brings back 1.
    EXPECT_NEAR(animator->speed, 1.5, 0.01) << "the clip goes 2 m/s";
    world.Frames();
  }
  handler->SetDesiredSpeed(10);
  world.Frames();
  EXPECT_NEAR(animator->speed, 3, 0.01);
  Play("Stand");
  EXPECT_EQ(animator->speed, 1);
  EXPECT_FALSE(mover.Take().empty());
  EXPECT_EQ(model->GetTransform().LocalPosition(), Vector3::zero) << "others move it";
}

TEST_F(AnimatorStatesHandlerTest, BearsModelsWithoutAnimatorOrFeet) {
  auto& lone = SceneObject::Make("Lone").Add<AnimatorStatesHandler>();
  EXPECT_FALSE(lone.IsEnabled());
  EXPECT_THAT(world.lines.Texts(), ElementsAre("NO ANIMATOR ATTACHED"));
  // These must bear having no animator at all.
  lone.SetJump();
  lone.RebindAnimator();

  auto& thing = SceneObject::Make("Thing");
  thing.Add<Animator>().SetController(animator->Controller());
  thing.Add<AnimatorStatesHandler>().SetDesiredSpeed(2);
  world.Seconds(1);
  EXPECT_GT(thing.Get<Animator>()->GetFloat("TravelingSpeed"), 1.9f);
  // The line is still the one about the missing animator; missing feet aren't worth another.
  EXPECT_EQ(world.lines.Texts().size(), 1u);
}

}  // namespace
}  // namespace zevrin::avatar
