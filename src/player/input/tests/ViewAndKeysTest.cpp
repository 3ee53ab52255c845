/*
 * Tests camera zoom and obstacles, the legacy input module, snapping to a head and the keyboard
 * shown in the world. Most of them let simulated time pass and then read positions or recorded
 * events. The camera tests share a follow camera made by `Zoom` and read its distance through
 * `DistanceAfter`, which first runs the world for the given time.
 */
#include "engine/animation/AnimationTypes.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Host.h"
#include "engine/ui/UiTypes.h"
#include "player/input/CameraZoom.h"
#include "player/input/InWorldKeyboard.h"
#include "player/input/LegacyInputModule.h"
#include "player/input/PlayerInputTypes.h"
#include "player/input/SnapToHeadBehaviour.h"
#include "player/tests/Heard.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player::input {
namespace {

using ::testing::ElementsAre;

struct ViewAndKeysTest : PawnTest {
  ViewAndKeysTest() {
    RegisterUiTypes();
    RegisterAnimationTypes();
    RegisterPlayerInputTypes();
  }

  /// Five metres behind the pawn.
  CameraZoomVirtual& Zoom() {
    auto& object = SceneObject::Make("Follow");
    // Inactive until the camera, its target and the start value are set, so that the components
    // first become active with all of them in place.
    object.SetActive(false);
    object.Add<ThirdPersonFollow>();
    auto& zoom = object.Add<CameraZoomVirtual>();
    zoom.virtualCamera = &object.Add<VirtualCamera>();
    zoom.virtualCamera->follow = &pawn->GetTransform();
    zoom.startZoomValue = 5;
    zoom.sensitivity = 2;
    object.SetActive(true);
    return zoom;
  }
  // The camera stands behind its target on the negative z axis, so z = -5 reads as a distance of
  // 5.
  float DistanceAfter(double seconds) {
    world.Seconds(seconds);
    return -camera.GetTransform().Position().z;
  }

  CameraBrain& camera = world.Add<CameraBrain>();
};

TEST_F(ViewAndKeysTest, TheWheelZoomsWithinBounds) {
  auto& zoom = Zoom();
  auto& closest = Hear(zoom.onZoomMin);
  // With a sensitivity of 2, 0.05 notches are too little to count. One notch goes from 5 to 3; two
  // would go to -1 and stop at the lower bound, 1; nine back would go to 19 and stop at 10.
  for (const auto& [notches, distance] : {std::pair{0.05f, 5.f}, {1, 3}, {2, 1}, {-9, 10}}) {
    devices.mouse.Turn({0, notches});
    EXPECT_NEAR(DistanceAfter(0.1), distance, 0.01);
  }
  // True belongs to the arrival at 1, and the false after it to leaving that bound.
  EXPECT_THAT(closest, ElementsAre(false, true, false));

  // Here half a notch counts as one full step: 10 - 2 = 8. The long wait would show any further
  // steps.
  hostSystem = HostSystem::MacOs;
  devices.mouse.Turn({0, 0.5f});
  EXPECT_NEAR(DistanceAfter(1), 8, 0.01) << "one step, and none while the wheel rests";
}

TEST_F(ViewAndKeysTest, AStepTakesItsTimeAndEndsThoughInputIsForbidden) {
  auto& zoom = Zoom();
  zoom.dampSmoothTime = 1;
  auto& proxy = world.Add<CameraZoomProxy>();
  proxy.cameraZoomVirtual = &zoom;
  CameraZoomProxy::AddZoom(4);
  // Halfway through a step from 5 to 9 that takes one second.
  EXPECT_NEAR(DistanceAfter(0.5), 7, 0.1);
  // Counts from where the camera is now, not from where it was going: 7 - 4 = 3.
  CameraZoomProxy::AddZoom(-4);
  zoom.AllowInput(false);
  // Ignored because input is forbidden, while the step already begun runs on to 3.
  CameraZoomProxy::AddZoom(4);
  EXPECT_NEAR(DistanceAfter(2), 3, 0.1);
  zoom.AllowInput(true);
  // A disabled proxy passes nothing on, so the static call that follows leaves the distance at 3.
  proxy.SetEnabled(false);
  CameraZoomProxy::AddZoom(4);
  EXPECT_NEAR(DistanceAfter(2), 3, 0.1);
}

TEST_F(ViewAndKeysTest, TheCameraIsWhereTheLatestVirtualOneIs) {
  Zoom();
  auto& other = PhysicsTest::At<VirtualCamera>({0, 0, -20});
  // The virtual camera made last wins until its priority drops below that of the other, which
  // stands 5 away.
  EXPECT_EQ(DistanceAfter(0.1), 20);
  other.priority = 0;
  EXPECT_NEAR(DistanceAfter(0.1), 5, 0.01);
}

TEST_F(ViewAndKeysTest, TheCameraStaysInFrontOfWallsButNotOfPeople) {
  constexpr int kPeople = 3;
  const Ref stage = Zoom().virtualCamera->Owner().Get<ThirdPersonFollow>();
  stage->shoulderOffset = {0, 1.5f, 0};
  stage->obstacles = ~LayerMask::Of(kPeople);
  // Neither box may bring the camera closer: this one is on a layer left out of the obstacles, the
  // next is a trigger.
  Box({0, 1.5f, -2}).Owner().layer = kPeople;
  Box({0, 1.5f, -2.5f}).SetTrigger(true);
  EXPECT_NEAR(DistanceAfter(0.1), 5, 0.01);
  auto& wall = Box({0, 1.5f, -3}, {4, 3, 0.2f});
  // The wall's near face is at 2.9, half its thickness of 0.2 before its centre, and the camera
  // keeps another 0.2 from it.
  EXPECT_NEAR(DistanceAfter(0.1), 2.7f, 0.02);
  wall.GetTransform().SetPosition({0, 1.5f, -0.45f});
  // The same sum close up: 0.45 - 0.1 - 0.2 = 0.15.
  EXPECT_NEAR(DistanceAfter(0.1), 0.15f, 0.02) << "with his back to it";
  EXPECT_GT(camera.GetTransform().Angles().x, 10) << "it looks down to him";
  wall.Owner().SetActive(false);
  EXPECT_NEAR(DistanceAfter(0.1), 5, 0.01);
  EXPECT_EQ(camera.GetTransform().Angles().x, 0);
}

TEST_F(ViewAndKeysTest, TheCameraStaysBehindWhoeverStandsBelowAnAwning) {
  auto& view = *Zoom().virtualCamera;
  auto& eye = SceneObject::Make("Eye").GetTransform();
  eye.SetPosition({0, 1.5f, 0});
  view.follow = &eye;
  view.Owner().Get<ThirdPersonFollow>()->shoulderOffset = {0, 1, 0};
  // The shoulder is at 1.5 + 1 = 2.5, just below the awning's centre. The tilt lowers the rear
  // edge to about 2.4, so a line straight back from the shoulder runs into it; the camera must
  // keep its full distance all the same.
  Box({0, 2.6f, -0.5f}, {3, 0.05f, 1.6f}).GetTransform().SetRotation(Quaternion::Euler(-14, 0, 0));
  EXPECT_NEAR(DistanceAfter(0.1), 5, 0.01);
}

TEST_F(ViewAndKeysTest, TheModuleTellsThePhasesOfAKeyOnceItIsAllowed) {
  auto& module = world.Add<LegacyInputModule>();
  auto& phases = Hear(module.OnJumpKey);
  devices.keyboard.Press(Key::W);
  world.Seconds(1);
  // W is held, but nothing is read before input is allowed.
  EXPECT_EQ(module.MoveDirection(), Vector3::zero);
  module.IsAllowInput = true;
  devices.keyboard.Press(Key::Space);
  world.Frames(2);
  devices.keyboard.Release(Key::Space);
  world.Frames(2);
  using enum KeyPhase;
  // The first frame gives Pressed and Hold, the second Hold, the one after the release Up, and the
  // last nothing.
  EXPECT_THAT(phases, ElementsAre(KeyInfo{Pressed}, KeyInfo{Hold}, KeyInfo{Hold}, KeyInfo{Up}));
  EXPECT_EQ(module.MoveDirection(), Vector3::forward);
}

TEST_F(ViewAndKeysTest, AnObjectStaysAtTheHeadWhileTheAnimatorRuns) {
  auto& body = SceneObject::Make("Body");
  auto& hips = SceneObject::Make("Hips", &body.GetTransform()).GetTransform();
  auto& head = SceneObject::Make("Head", &hips).GetTransform();
  head.SetPositionAndRotation({0, 2, 0}, Quaternion::Euler(0, 90, 0));
  auto& snap = world.Add<SnapToHeadBehaviour>();
  snap.animator = &body.Add<Animator>();
  snap.offset = Vector3::forward;
  world.Frames();
  snap.animator->SetEnabled(false);
  head.SetPosition({});
  world.Frames();
  // The head is turned by 90 degrees about y, so the forward offset points along x. The head's
  // later move to the origin isn't followed, as the animator was off by then.
  EXPECT_THAT(snap.GetTransform().Position(), IsNear(Vector3{1, 2, 0}, 0.001f));
}

TEST_F(ViewAndKeysTest, InAHeadsetAKeyboardComesForTheSelectedField) {
  auto& handler = world.Add<InWorldKeyboardInputHandler>();
  EXPECT_FALSE(handler.IsEnabled()) << "without a keyboard";
  auto& keyboard = world.Add<InWorldKeyboard>();
  keyboard.Close();
  // The handler switched itself off for want of a keyboard, so it has to be enabled again now that
  // there is one.
  handler.SetEnabled(true);
  auto& field = world.Add<InputField>();
  auto& submitted = Hear(field.OnSubmit);
  field.Select();
  world.Frames();
  EXPECT_FALSE(keyboard.IsShown());
  // Selecting the field wasn't enough; the keyboard appears once a headset is among the devices.
  Input::Add("XRHMD");
  world.Frames();
  EXPECT_TRUE(keyboard.IsShown());

  keyboard.Type("grüß");
  keyboard.Backspace();
  // Backspace has left "grü", so the limit leaves room for three more characters. The pasted line
  // break becomes a space, and of "n tea" only "n t" fits.
  field.characterLimit = 6;
  Clipboard::Set("n\ntea");
  keyboard.Paste();
  keyboard.Enter();
  world.Frames();
  EXPECT_THAT(submitted, ElementsAre("grün t")) << "as if he had typed it";
  EXPECT_EQ(field.Given(), "") << "nor did anybody else set what is left";
  EXPECT_FALSE(keyboard.IsShown());
}

}  // namespace
}  // namespace zevrin::player::input
