/*
 * Tests FlyingCamera by pressing simulated keys and mouse buttons and comparing where the camera
 * ends up. Click takes hold of the mouse, Escape lets it go; bookmarks, circling and GoForward are
 * tried without a click. Frames must pass between press and release, or the camera would not see
 * the key.
 */
#include "ui/motion/FlyingCamera.h"

#include "engine/input/Cursor.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Preferences.h"
#include "ui/motion/tests/MotionTest.h"

namespace zevrin::ui::motion {
namespace {

using namespace engine;

struct Flying : MotionTest {
  void Click() {
    devices.mouse.Press(MouseButton::Left);
    world.Frames();
    devices.mouse.Release(MouseButton::Left);
  }
  void Hold(std::vector<Key> keys, int frames = 1) {
    for (const Key key : keys) devices.keyboard.Press(key);
    world.Frames(frames);
    for (const Key key : keys) devices.keyboard.Release(key);
    // This frame lets the release be noticed, so that the next press counts as a new one.
    world.Frames();
  }

  TestDevices devices;
  FlyingCamera& flier = world.Add<FlyingCamera>();
  Transform& own = flier.GetTransform();
};

TEST_F(Flying, TakesKeysAndMouseBetweenAClickAndEscape) {
  // Rates this high all but remove the easing, so that distances and angles can be compared
  // exactly.
  flier.accelerationRate = flier.decelerationRate = flier.rotationLerpSpeed = 1000;
  Hold({Key::W}, 10);
  Click();
  EXPECT_EQ(Cursor::Lock(), CursorLock::Locked);
  Hold({Key::W, Key::D}, 12);
  Hold({Key::E, Key::LeftShift}, 12);
  // The first W, before the click, adds nothing. In the same 12 frames the camera gets 1 along x
  // and z but, with shift, 3 upwards.
  EXPECT_THAT(own.Position(), IsAt(1, 3, 1));
  devices.mouse.MoveBy({10, -5});
  world.Frames();
  // The mouse turns it by 2.4 degrees a unit: 10 sideways gives 24, and -5 gives 12, with the sign
  // reversed.
  EXPECT_THAT(own.Angles(), IsAt(12, 24, 0));
  Hold({Key::Escape});
  Hold({Key::W}, 10);
  EXPECT_THAT(own.Position(), IsAt(1, 3, 1));
  EXPECT_EQ(Cursor::Lock(), CursorLock::None);
}

TEST_F(Flying, SpeedAndFieldOfViewHaveLimits) {
  float& field = flier.Owner().Get<Camera>()->fieldOfView;
  field = 118;
  flier.fovLerpSpeed = 1000;
  flier.targetSpeed = 100;
  Click();
  for (const Key key : {Key::Equals, Key::Minus, Key::PageUp}) Hold({key});
  // At the limit of 100 a faster speed is refused, then the slower one divides by 1.2. Without the
  // limit the two would cancel out to 100.
  EXPECT_NEAR(flier.targetSpeed, 83.333f, 0.01f);
  EXPECT_EQ(field, 120);
}

TEST_F(Flying, JumpsOrFliesToABookmark) {
  own.SetPositionAndRotation({10, 0, 0}, Quaternion::Euler(0, 90, 0));
  Hold({Key::LeftCtrl, Key::Digit0});
  EXPECT_THAT(Preferences::Text(Scenes::Active().Name() + "_Cam0"),
              testing::StartsWith(R"({"position":{"x":10,)"));
  own.SetPositionAndRotation({}, Quaternion::identity);
  Hold({Key::Digit3});
  Hold({Key::LeftAlt, Key::Digit0});
  EXPECT_LT(own.Position().x, 1);
  world.Seconds(12);
  // The flight slows down towards its end and is still a little short after 12 seconds; the jump
  // below lands exactly.
  EXPECT_NEAR(own.Position().x, 9.7f, 0.05f);
  Hold({Key::Digit0});
  EXPECT_THAT(own.Position(), IsAt(10, 0, 0));
  EXPECT_THAT(own.Forward(), IsAt(1, 0, 0));

  Preferences::Reserve("Host");
  devices.keyboard.Press(Key::LeftCtrl);
  world.Frames();
  flier.UpdateCameraInfo("Host");
  EXPECT_FALSE(Preferences::Has("Host")) << "a scene names the key";
}

TEST_F(Flying, CirclesWhatLiesAheadUntilEscape) {
  own.SetPosition({0, 1, 0});
  Hold({Key::T});
  world.Seconds(1);
  EXPECT_THAT(own.Position(), IsAt(0, 1, 0));
  Place({0, 1, 1.5f}).Owner().Add<BoxCollider>();
  Hold({Key::T});
  world.Frames(90);
  Hold({Key::Escape});
  world.Seconds(1);
  // The centre is the near face of the box, at z 1, not its middle at 1.5. A quarter of the circle
  // around it leads from z 0 to x 1, z 1, looking back along x.
  EXPECT_LT(Length(own.Position() - Vector3{1, 1, 1}), 0.05f);
  EXPECT_LT(Angle(own.Forward(), -Vector3::right), 3);
}

TEST_F(Flying, GoesStraightOnUntilItIsStopped) {
  flier.GoForward();
  world.Seconds(2);
  flier.Stop();
  world.Seconds(1);
  EXPECT_NEAR(own.Position().z, 9.6f, 0.2f);
}

}  // namespace
}  // namespace zevrin::ui::motion
