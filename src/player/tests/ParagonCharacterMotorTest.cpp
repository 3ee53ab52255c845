/*
 * Drives the motor by keys and watches two things: how far its object goes, and which parameters
 * it sets on the animated model. The fixture builds a hero of its own beside the pawn it inherits,
 * and the tests of movement use only that hero. The last test needs neither and compares two
 * helpers that follow a target's rotation.
 */
#include "player/ParagonCharacterMotor.h"

#include "player/CopyLocalRotation.h"
#include "player/SpringAim.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

struct ParagonCharacterMotorTest : PawnTest {
  ParagonCharacterMotorTest() {
    auto& controller = Assets::Make<AnimatorController>("Locomotion");
    // The controller has to know these parameters beforehand, as the test later goes through all
    // of the model's bools and expects just one to be set.
    for (const char* direction : {"Forward", "Right", "Left", "Backward"}) {
      controller.bools["Moving" + std::string(direction)] = false;
    }
    controller.floats = {{"TravelingSpeed", 0.f}, {"AngularSpeed", 0.f}};
    auto& object = SceneObject::Make("Hero");
    // The object sleeps while it is put together, so its components wake only when the actions,
    // the model and its controller are in place.
    object.SetActive(false);
    object.GetTransform().SetPosition({10, 0, 0});
    object.Add<CharacterController>();
    // Nobody adds this collider here: it comes with the CharacterController, which therefore has
    // to be added first.
    object.Get<CapsuleCollider>()->SetCenter({0, 1, 0});
    object.Add<PlayerInput>().actions = Assets::Load<InputAsset>("input/ZevrinInputAsset");
    model = &SceneObject::Make("Model", &object.GetTransform()).Add<Animator>();
    model->SetController(&controller);
    motor = &object.Add<ParagonCharacterMotor>();
    object.SetActive(true);
    world.Seconds(0.5);
  }
  // DeltaAngle() brings the angle to the range around zero, so 359 degrees count as -1 and can be
  // compared with 0.
  float Facing() const { return DeltaAngle(0, EulerAngles(model->GetTransform().Rotation()).y); }

  Ref<Animator> model;
  Ref<ParagonCharacterMotor> motor;
};

TEST_F(ParagonCharacterMotorTest, GoesAndTellsWhereTo) {
  const struct {
    Key key;
    const char* direction;
    float facing;
    Vector3 way;
  } cases[] = {{Key::W, "MovingForward", 0, {0, 0, 5}},
               {Key::S, "MovingBackward", 0, {0, 0, -5}},
               {Key::D, "MovingRight", 0, {5, 0, 0}},
               {Key::A, "MovingLeft", 0, {-5, 0, 0}}};
  for (const auto& each : cases) {
    devices.keyboard.Press(each.key);
    // The first second is for getting up to speed, so the way measured in the next is a full 5 m.
    world.Seconds(1);
    const Vector3 from = motor->GetTransform().Position();
    world.Seconds(1);
    EXPECT_THAT(motor->GetTransform().Position() - from, IsNear(each.way, 0.1f)) << each.direction;
    for (const auto& parameter : model->Parameters()) {
      if (parameter.kind != ParameterKind::Bool) continue;
      EXPECT_EQ(parameter.value != 0, parameter.name == each.direction) << parameter.name;
    }
    EXPECT_NEAR(Facing(), each.facing, 1) << each.direction;
    EXPECT_NEAR(model->GetFloat("TravelingSpeed"), 5, 0.05);
    devices.keyboard.Release(each.key);
    // He has to stand again, or the next direction would begin with the rest of this one.
    world.Seconds(0.5);
  }
}

TEST_F(ParagonCharacterMotorTest, JumpsOnceItStands) {
  motor->Jump();
  world.Frames(10);
  const float high = motor->GetTransform().Position().y;
  EXPECT_GT(high, 0.5f);
  // This jump is asked for in the air and kept until he lands. Without it he would be down long
  // before the next check, more than a second after the first jump.
  motor->Jump();
  world.Seconds(0.9);
  EXPECT_GT(motor->GetTransform().Position().y, 0) << "it remembers";
  world.Seconds(1.5);
  EXPECT_NEAR(motor->GetTransform().Position().y, 0, 0.02);
}

TEST_F(ParagonCharacterMotorTest, AHeldThingLeadsTheTurnOfItsTarget) {
  auto& target = SceneObject::Make("Hand").GetTransform();
  auto& aim = world.Add<SpringAim>("Lamp");
  aim.targetTransform = &target;
  auto& copy = world.Add<CopyLocalRotation>("Copy");
  copy.sourceTransform = &target;
  const auto lead = [&] {
    // The aim's rotation as seen from the target: positive when it is further along in the turn.
    const Quaternion ahead = Inverse(target.Rotation()) * aim.GetTransform().Rotation();
    return DeltaAngle(0, EulerAngles(ahead).y);
  };
  for (int i = 0; i < 60; ++i) {
    target.Turn({0, 3, 0});
    world.Frames();
  }
  // At 3 degrees a frame, the lead settles at about half a frame's turn.
  EXPECT_NEAR(lead(), 1.5, 0.5);
  EXPECT_TRUE(Same(copy.GetTransform().LocalRotation(), target.LocalRotation()));
  // A jerk of 170 degrees mustn't throw the held thing far ahead, so the lead is bounded at about
  // 5 degrees. Once the target rests, it fades away.
  target.Turn({0, 170, 0});
  world.Frames();
  EXPECT_LT(lead(), 5.1f);
  world.Seconds(2);
  EXPECT_NEAR(lead(), 0, 0.1);
}

}  // namespace
}  // namespace zevrin::player
