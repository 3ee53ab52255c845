/*
 * Checks the lock of ZevPawnInput and its numbered actions. The input starts locked, so a test
 * that wants to steer has to unlock it first.
 */
#include "player/ZevPawnInput.h"

#include "engine/platform/Application.h"
#include "player/tests/Heard.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

using ZevPawnInputTest = PawnTest;

TEST_F(ZevPawnInputTest, ALockStopsThePawnAndLosingTheFocusDoesNot) {
  auto& input = Steer<ZevPawnInput>();
  const auto wayAfterAFrame = [&] {
    world.Frames();
    return pawn->MoveDirection();
  };
  devices.keyboard.Press(Key::W);
  EXPECT_EQ(wayAfterAFrame(), Vector3::zero);
  input.LockInput(false);
  EXPECT_EQ(wayAfterAFrame(), Vector3::forward);
  Application::SetFocus(false);
  devices.keyboard.Release(Key::W);
  // The key was let go while the window had no focus, and the pawn goes on as before.
  EXPECT_EQ(wayAfterAFrame(), Vector3::forward);
  input.LockInput(true);
  // No frame has run, so the lock itself has to stop the pawn. It has to do so again when it is
  // locked already, as the second call shows.
  EXPECT_EQ(pawn->MoveDirection(), Vector3::zero);
  pawn->AddMoveDirection(Vector3::forward);
  input.LockInput(true);
  EXPECT_EQ(pawn->MoveDirection(), Vector3::zero);
  auto& build = *input.playerInput->actions->FindAction("Build");
  EXPECT_FALSE(build.IsEnabled());
  // Even with the action enabled behind its back, the locked input mustn't place anything.
  build.Enable();  // by somebody else
  devices.mouse.Press(MouseButton::Left);
  world.Frames();
  EXPECT_THAT(world.lines.Texts(), ::testing::Not(::testing::Contains("OnObjectPlace")));
}

TEST_F(ZevPawnInputTest, OneDigitAFrameIsANumberedAction) {
  auto& input = Steer<ZevPawnInput>();
  input.isActive = true;
  auto& actions = Hear(input.onActionTriggered);
  devices.keyboard.Press(Key::Digit7);
  // Both keys go down in the same frame, and the 3 is told though the 7 was pressed first. The
  // second frame shows that the 7 isn't made up for later. Digit 0 stands for 10.
  devices.keyboard.Press(Key::Digit3);
  world.Frames(2);
  devices.keyboard.Press(Key::Digit0);
  world.Frames();
  input.PerformAction(4);
  EXPECT_THAT(actions, ::testing::ElementsAre(3, 10, 4));
}

}  // namespace
}  // namespace zevrin::player
