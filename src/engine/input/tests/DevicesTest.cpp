/*
 * Moves made-up devices and checks what the touch list, the older queries and the keyboard's
 * strokes report. What a device is told arrives with the next frame, so tests tell it something,
 * run frames and then look. Several tests put more than one change before a frame, since that is
 * where order matters.
 */
#include <gmock/gmock.h>

#include "engine/input/LegacyInput.h"
#include "engine/input/TestDevices.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

std::string Describe(const Touch& touch) {
  // In the order of TouchPhase, whose value is the index here.
  static constexpr const char* kPhases[] = {"began", "moved", "stays", "ended"};
  return ToText(touch.id) + ' ' + kPhases[static_cast<int>(touch.phase)] + ' ' +
         ToText(touch.position.x);
}

struct DevicesTest : ::testing::Test {
  TestWorld world;
  // Declared after the world, so it is destroyed first and removes its devices while the world
  // still exists.
  TestDevices devices;

  std::vector<std::string> Touches() const {
    std::vector<std::string> touches;
    for (const auto& touch : TouchList::Active()) touches.push_back(Describe(touch));
    return touches;
  }
};

TEST_F(DevicesTest, ATouchBeginsAndEndsInDifferentFramesAndStaysUntilItsLast) {
  auto& screen = devices.touchscreen;
  screen.Begin(7, {10, 10});
  world.Frames();
  EXPECT_THAT(Touches(), IsEmpty()) << "nobody has switched the list on";
  TouchList::SwitchOn();
  // No frame has passed since the list was empty: the switch only hides touches, which are
  // recorded all the same.
  EXPECT_THAT(Touches(), ElementsAre("7 began 10"));
  // Three changes for one frame. Finger 8 may only begin in it, and the later move of finger 7 is
  // held back as well, so 7 still stays at 10.
  screen.Begin(8, {50, 50});
  screen.End(8, {52, 50});
  screen.Move(7, {20, 10});
  world.Frames();
  EXPECT_THAT(Touches(), ElementsAre("7 stays 10", "8 began 50"));
  EXPECT_FALSE(screen.Get("touch1/tap").IsPressed());
  world.Frames();
  EXPECT_THAT(Touches(), ElementsAre("7 moved 20", "8 ended 52"));
  // The finger slipped 2 pixels in no more than a moment, and at least 10 are allowed, so it was a
  // tap.
  EXPECT_TRUE(screen.Get("touch1/tap").WasPressed());
  world.Frames();
  EXPECT_THAT(Touches(), ElementsAre("7 stays 20"));
  // Finger 7 is still down. Begin therefore ends the old touch at 20 and puts the new one in
  // another place, which is why both show up in one frame.
  screen.Begin(7, {80, 10});
  world.Frames();
  EXPECT_THAT(Touches(), ElementsAre("7 ended 20", "7 began 80")) << "its release was never told";
  screen.End(7, {80, 10});
  // The first frame shows the touch as ended; only the second has none.
  world.Frames(2);
  EXPECT_THAT(Touches(), IsEmpty());
  // The switch is shared by the whole program and would stay on for later tests.
  TouchList::SwitchOn(false);
}

TEST_F(DevicesTest, PartsOfAStickFollowTheWholeAndTheWholeItsParts) {
  InputDevice& gamepad = Input::Add("Gamepad");
  gamepad.Send("leftStick", Vector2{-0.6f, 0.8f});
  gamepad.Send("dpad/up", 1);
  gamepad.Send("dpad/right", 1);
  world.Frames();
  // Case doesn't matter in a path. Each direction is a positive number of its own: x = -0.6 makes
  // left 0.6, and a direction pointing the other way reads 0, not a negative number.
  EXPECT_EQ(gamepad.Get("leftstick/LEFT").Read<float>(), 0.6f);
  EXPECT_EQ(gamepad.Get("leftStick/down").Read<float>(), 0);
  // Up and right together would be 1.41 long; the whole is brought back to 1.
  EXPECT_NEAR(Length(gamepad.Get("dpad").Read<Vector2>()), 1, 1e-6);
  EXPECT_THROW(gamepad.Send("wheel", 1), std::invalid_argument);
  EXPECT_THROW(Input::Add("Piano"), std::invalid_argument);
}

TEST_F(DevicesTest, OlderQueriesAskTheSameDevices) {
  auto& keyboard = devices.keyboard;
  keyboard.Press(Key::D);
  keyboard.Press(Key::Digit0);
  keyboard.Press(Key::LeftShift);
  devices.mouse.MoveBy({30, -10});
  world.Frames();
  // The raw axis jumps to 1 while the smoothed one has come only 0.05 far after one frame. The
  // mouse's 30 pixels read as 3.
  EXPECT_EQ(LegacyInput::RawAxis("Horizontal"), 1);
  EXPECT_NEAR(LegacyInput::Axis("Horizontal"), 0.05, 1e-6);
  EXPECT_EQ(LegacyInput::Axis("Mouse X"), 3);
  EXPECT_TRUE(LegacyInput::WentDown(KeyCode::Alpha0));
  EXPECT_TRUE(LegacyInput::IsHeld(static_cast<KeyCode>(304)));
  EXPECT_TRUE(LegacyInput::HasAnyGoneDown());
  world.Seconds(1);
  EXPECT_EQ(LegacyInput::Axis("Horizontal"), 1);
  keyboard.Release(Key::D);
  keyboard.Press(Key::A);
  world.Frames();
  EXPECT_NEAR(LegacyInput::Axis("Horizontal"), -0.05, 1e-6) << "turning back starts at the middle";
  EXPECT_THROW(LegacyInput::Axis("Sideways"), std::invalid_argument);

  devices.touchscreen.Begin(1, {40, 60});
  world.Frames();
  EXPECT_TRUE(LegacyInput::WentDown(0)) << "a finger counts as the mouse";
  EXPECT_EQ(LegacyInput::MousePosition(), Vector2(40, 60));
  EXPECT_FALSE(LegacyInput::IsHeld(-1));
}

TEST_F(DevicesTest, OlderQueriesFollowTheStickThatIsPushed) {
  InputDevice& gamepad = Input::Add("Gamepad");
  InputDevice& left = Input::Add("OculusTouchController", {"LeftHand"});
  InputDevice& right = Input::Add("OculusTouchController", {"RightHand"});
  // Sends a push, lets it arrive and returns the older vertical axis, so each expectation below is
  // one step.
  const auto push = [&](InputDevice& device, const char* stick, float forward) {
    device.Send(stick, Vector2{0, forward});
    world.Frames();
    return LegacyInput::RawAxis("Vertical");
  };
  EXPECT_EQ(push(right, "primary2DAxis", 1), 0) << "that one turns him";
  EXPECT_EQ(push(left, "primary2DAxis", 0.5f), 0.5f);
  // The larger push wins whatever its sign: -1 beats the 0.5 that the left controller still holds.
  EXPECT_EQ(push(gamepad, "leftStick", -1), -1);
  // With the gamepad at rest the left controller's 0.5 counts again, though it wasn't sent anew.
  EXPECT_EQ(push(gamepad, "leftStick", 0), 0.5f);
}

TEST_F(DevicesTest, WithoutDevicesNothingIsHeld) {
  // Walks a copy, because Remove changes the list of devices.
  for (InputDevice* device : std::vector(Input::Devices())) Input::Remove(*device);
  world.Frames();
  EXPECT_FALSE(Input::Current<Keyboard>());
  EXPECT_FALSE(LegacyInput::IsAnyHeld());
  EXPECT_EQ(LegacyInput::RawAxis("Mouse X"), 0);
  EXPECT_EQ(LegacyInput::MouseScroll(), Vector2::zero);
}

TEST_F(DevicesTest, TypingComesInOrderAndForOneFrame) {
  auto& keyboard = devices.keyboard;
  // Text and keys share one list, so a Backspace can't overtake the letter before it.
  keyboard.Type("ä");
  keyboard.Press(Key::Backspace);
  world.Frames();
  ASSERT_EQ(keyboard.Strokes().size(), 2u);
  EXPECT_EQ(keyboard.Strokes()[0].text, "ä");
  EXPECT_EQ(keyboard.Strokes()[1].key, Key::Backspace);
  world.Frames();
  EXPECT_THAT(keyboard.Strokes(), IsEmpty());
}

}  // namespace
}  // namespace engine
