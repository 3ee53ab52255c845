/*
 * Presses keys, moves a mouse and tilts a stick, then checks what PawnInput makes of them: a look
 * rotation, and a move direction for the pawn it controls. Steer() hangs the input below the
 * current pawn, so a test that wants another pawn has to replace it first. Device changes count
 * only from the next frame on, which is why each is followed by one.
 */
#include "player/PawnInput.h"

#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

using ::testing::Contains;

using PawnInputTest = PawnTest;

TEST_F(PawnInputTest, KeysAndMouseSteerThePawn) {
  Steer();
  devices.keyboard.Press(Key::W);
  world.Seconds(1);
  EXPECT_THAT(At(), IsNear(Vector3{0, 0, 5.5f}, 0.2f));
  // The view turns a tenth of a degree for each unit of the mouse, so 900 make a right angle.
  devices.mouse.MoveBy({900, 0});
  world.Frames();
  EXPECT_THAT(pawn->LookRotation() * Vector3::forward, IsNear(Vector3::right, 0.01f));
  const Vector3 corner = At();
  world.Seconds(1);
  EXPECT_THAT(At() - corner, IsNear(Vector3{5.5f, 0, 0}, 0.2f)) << "forward is where he looks";
  EXPECT_NEAR(Yaw(), 90, 2);

  devices.keyboard.Release(Key::W);
  world.Seconds(1);
  const Vector3 end = At();
  world.Seconds(1);
  EXPECT_EQ(At(), end);
}

TEST_F(PawnInputTest, TheViewTurnsWithoutEndAndNodsWithinItsBounds) {
  auto& input = Steer();
  const auto look = [&](Vector2 by) {
    devices.mouse.MoveBy(by);
    world.Frames();
    return EulerAngles(input.GetLookRotation());
  };
  // The 300 degrees asked for stop at 25 upwards, which Euler angles show as 335. The bounded
  // value is the one kept, so 10 degrees back lead to 335 + 10 at once, with no surplus to undo
  // first.
  EXPECT_NEAR(look({0, 3000}).x, 360 - 25, 0.01);
  EXPECT_NEAR(look({0, -100}).x, 360 - 15, 0.01) << "it turns back at once";
  EXPECT_NEAR(look({0, -5000}).x, 70, 0.01);
  // 400 degrees are a full turn and 40 more.
  EXPECT_NEAR(look({4000, 0}).y, 40, 0.01);

  input.lookRotationSmoothRate = 5;
  devices.mouse.MoveBy({400, 0});
  // A rate of 5 over 0.1 s covers half of the way from 40 to 80 degrees, hence 60.
  world.Frames(1, 0.1);
  EXPECT_NEAR(Angle(input.GetLookRotation(), Quaternion::Euler(70, 60, 0)), 0, 0.5) << "half way";

  auto& head = SceneObject::Make("Head").GetTransform();
  head.SetRotation(Quaternion::Euler(10, 20, 30));
  input.rotationReference = &head;
  // With a reference the look is taken from it whole, its roll included, and the mouse is ignored.
  look({500, 0});
  EXPECT_TRUE(Same(input.GetLookRotation(), head.Rotation()));
  input.rotationReference = nullptr;
  world.Seconds(5);
  // The view goes back to the 80 degrees asked for before the reference came. The 500 units sent
  // meanwhile would have made it 130.
  EXPECT_NEAR(look({}).y, 80, 0.1) << "what the mouse did meanwhile is forgotten";
}

TEST_F(PawnInputTest, AStickTurnsHimAsFarInASecondHoweverSlowThePictures) {
  auto& pad = Input::Add("Gamepad");
  auto& input = Steer();
  world.Frames();
  // Sent once, the tilt stays until the pad reports another, so it holds for all three rounds.
  pad.Send("rightStick", Vector2{0.5f, 0});
  world.Frames();
  for (const int pictures : {60, 20, 10}) {
    const float before = EulerAngles(input.GetLookRotation()).y;
    // Each round lasts one second, in 60, 20 or 10 frames. Half a tilt has to turn him by 90
    // degrees each time, so the stick is scaled by time, unlike the mouse.
    world.Frames(pictures, 1.0 / pictures);
    EXPECT_NEAR(DeltaAngle(before, EulerAngles(input.GetLookRotation()).y), 90, 1) << pictures;
  }
}

TEST_F(PawnInputTest, BeginsWhereItsObjectLooksAndCanStartAnew) {
  pawn = &PawnAt({5, 0, 0}, 90);
  auto& input = Steer();
  world.Frames();
  EXPECT_THAT(pawn->LookRotation() * Vector3::forward, IsNear(Vector3::right, 0.01f));
  input.ResetLookRotation();
  world.Frames();
  // The reset look points against the direction in which the pawn was put.
  EXPECT_THAT(pawn->LookRotation() * Vector3::forward, IsNear(-Vector3::right, 0.01f));

  input.controlledPawn = nullptr;
  // Without a pawn the call has to do no more than leave its line in the log.
  input.ResetLookRotation();
  EXPECT_THAT(world.lines.Texts(), Contains("RotationReset"));
}

TEST_F(PawnInputTest, AnAddedDirectionOutlastsOneStepOfTheInput) {
  Steer();
  // The input writes the direction anew in each frame and would wipe this out at once, so an added
  // one has to survive exactly one such write.
  pawn->AddMoveDirection(Vector3::right);
  world.Frames();
  EXPECT_EQ(pawn->MoveDirection(), Vector3::right);
  world.Frames();
  EXPECT_EQ(pawn->MoveDirection(), Vector3::zero);
}

TEST_F(PawnInputTest, AnUnknownActionLeavesThePawnAsItWas) {
  auto& input = Steer();
  devices.keyboard.Press(Key::W);
  world.Frames();
  input.moveActionName = "Mve";
  devices.keyboard.Release(Key::W);
  world.Frames();
  // The key is up, but an action that can't be found mustn't be taken for one at rest: the last
  // direction stays, and the log tells of it.
  EXPECT_EQ(pawn->MoveDirection(), Vector3::forward);
  EXPECT_FALSE(world.lines.Texts().empty());
}

}  // namespace
}  // namespace zevrin::player
