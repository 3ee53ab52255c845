/*
 * Drives the touch components with a simulated touchscreen, mouse and keyboard, and checks what
 * they send to devices, events and transforms. The fixture lays a panel over the whole screen, and
 * each test adds the component it needs to that panel or to the world. Down, Move and Up change
 * the touchscreen and then run frames, since the components see input only as frames pass. The
 * expected numbers follow from the screen of 800 by 600 and the components' default settings,
 * unless a test sets others.
 */
#include "engine/input/LegacyInput.h"
#include "engine/platform/Host.h"
#include "engine/platform/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiTypes.h"
#include "player/tests/Heard.h"
#include "player/tests/PawnTest.h"
#include "player/touch/CustomDeviceOnScreen.h"
#include "player/touch/GesturePanels.h"
#include "player/touch/OnScreenSticks.h"
#include "player/touch/PointerSettings.h"
#include "player/touch/TargetLookRotationY.h"
#include "player/touch/TouchTypes.h"

namespace zevrin::player::touch {
namespace {

using ::testing::ElementsAre, ::testing::FloatNear, ::testing::IsEmpty, ::testing::SizeIs;

/// A panel that fills a screen of 800 by 600.
struct TouchTest : PawnTest {
  TouchTest() {
    RegisterUiTypes();
    RegisterTouchTypes();
    Screen::Set(800, 600);
    events = &world.Add<EventSystem>();
    panel = &SceneObject::Make("Panel", &world.Add<Canvas>().GetTransform());
    panel->Add<RectTransform>().SetSizeDelta({800, 600});
    // The image gives the panel a Graphic, which the stick needs in order to look below itself.
    panel->Add<Image>();
    world.Frames();
  }

  RectTransform& Piece() {
    return SceneObject::Make("Piece", &panel->GetTransform()).Add<RectTransform>();
  }
  void Down(int finger, Vector2 place) {
    devices.touchscreen.Begin(finger, place);
    world.Frames();
  }
  void Move(int finger, Vector2 place) {
    devices.touchscreen.Move(finger, place);
    // Two frames pass, so whatever is raised each frame is heard twice for one move.
    world.Frames(2);
  }
  void Up(int finger, Vector2 place) {
    devices.touchscreen.End(finger, place);
    world.Frames(2);
  }
  static float Value(const char* control) {
    return Input::Current("Gamepad")->Get(control).Read<float>();
  }

  Ref<EventSystem> events;
  Ref<SceneObject> panel;
};

TEST_F(TouchTest, TheStickComesToTheFingerAndSprintsBeyondItsRange) {
  // Inactive during the set-up, so that the stick has its pictures and paths when it wakes and
  // re-anchors them.
  panel->SetActive(false);
  auto& stick = panel->Add<OnScreenStickPanel>();
  stick.controlPath = "<Gamepad>/leftStick";
  stick.sprintRange = 100;
  stick.stickBackgroundGraphics = &Piece();
  stick.stickGraphics = &Piece();
  stick.sprintButton = &Piece().Owner().Add<OnScreenButton>();
  stick.sprintButton->controlPath = "<Gamepad>/rightShoulder";
  panel->SetActive(true);
  world.Frames();
  const Vector3 rest = stick.stickBackgroundGraphics->Position();

  Down(1, {500, 400});
  EXPECT_THAT(stick.stickBackgroundGraphics->Position(), IsNear(Vector3{500, 400, 0}, 0.01f));
  // With ranges of 50 and 100, 25 gives half, 70 is held at 50 and gives 1, and 120 is held at 100
  // and gives 2. The knob therefore stands at 525, 550 and 600, and only the last pull holds the
  // shoulder button.
  for (const auto& [way, value] : {std::pair{25.f, 0.5f}, {70, 1}, {120, 2}}) {
    Move(1, {500 + way, 400});
    EXPECT_NEAR(Value("leftStick/x"), value, 1e-4);
    EXPECT_NEAR(stick.stickGraphics->Position().x, 500 + 50 * value, 0.01);
    EXPECT_EQ(Value("rightShoulder"), way > 100);
  }
  Up(1, {620, 400});
  EXPECT_EQ(Value("leftStick/x"), 0);
  EXPECT_EQ(Value("rightShoulder"), 0);
  EXPECT_THAT(stick.stickGraphics->Position(), IsNear(rest, 0.01f));

  Down(1, {500, 400});
  Move(1, {620, 400});
  ASSERT_EQ(Value("rightShoulder"), 1);
  // Disabled while the finger is still down, so the button and the pictures must be put back
  // without a pointer's leaving.
  stick.SetEnabled(false);
  world.Frames();
  EXPECT_EQ(Value("rightShoulder"), 0) << "a stick that has gone sprints no more";
  EXPECT_THAT(stick.stickGraphics->Position(), IsNear(rest, 0.01f));
}

// The button lies on the panel and the stick on another one above it, so a click can reach the
// button only by being passed on.
TEST_F(TouchTest, AFingerThatOnlyTapsMeansWhatLiesBelowTheStick) {
  const auto& clicks = Hear(panel->Add<Button>().OnClick);
  auto& over = SceneObject::Make("Over", panel->GetTransform().Parent());
  over.SetActive(false);
  over.Add<RectTransform>().SetSizeDelta({800, 600});
  over.Add<Image>();
  auto& stick = over.Add<OnScreenStickPanel>();
  stick.controlPath = "<Gamepad>/leftStick";
  stick.stickBackgroundGraphics = stick.stickGraphics = &Piece();
  over.SetActive(true);
  world.Frames();

  Down(1, {500, 400});
  EXPECT_THAT(clicks, IsEmpty());
  // Lifted 3 pixels aside without a drag being told, so it is still a tap.
  Up(1, {503, 400});
  EXPECT_THAT(clicks, SizeIs(1));
  Down(1, {500, 400});
  Move(1, {560, 400});
  // Back where it began, but the drag in between has already ruled out a click.
  Up(1, {500, 400});
  EXPECT_THAT(clicks, SizeIs(1)) << "he has used the stick";
}

// Notes only the beginning and the end, as the number of drags between them doesn't matter.
struct Dragged : engine::Component, engine::DragHandler {
  std::string steps;
  void OnBeginDrag(const engine::PointerEvent&) override { steps += "begin "; }
  void OnDrag(const engine::PointerEvent&) override {}
  void OnEndDrag(const engine::PointerEvent&) override { steps += "end "; }
};

// The box fills the view behind the panel and handles drags, so it is taken instead of the stick.
// Switching the panel off must end the drag, and the finger's leaving afterwards must not end it a
// second time.
TEST_F(TouchTest, AThingThatIsDraggedInPlaceOfTheStickIsLetGoWithIt) {
  auto& camera = world.Add<Camera>();
  camera.GetTransform().SetPosition({0, 5, -5});
  auto& thing = Box({0, 5, 0}, {20, 20, 1}).Owner().Add<Dragged>();
  panel->SetActive(false);
  auto& stick = panel->Add<OnScreenStickPanel>();
  stick.controlPath = "<Gamepad>/leftStick";
  stick.stickBackgroundGraphics = stick.stickGraphics = &Piece();
  panel->SetActive(true);
  world.Frames();
  Down(1, {500, 400});
  Move(1, {560, 400});
  EXPECT_EQ(thing.steps, "begin ");
  panel->SetActive(false);
  Up(1, {560, 400});
  EXPECT_EQ(thing.steps, "begin end ");
}

TEST_F(TouchTest, AStickInTheWorldLeansToItsHandle) {
  auto& holder = SceneObject::Make("Holder").GetTransform();
  // A quarter turn makes the stick's own forward point along the world's x, so a handle on that
  // side moves leftStick/y. This shows that the direction is taken in the stick's own frame.
  holder.SetRotation(Quaternion::Euler(0, 90, 0));
  auto& stick = SceneObject::Make("Stick", &holder).Add<SpatialController>();
  stick.GetTransform().SetLocalRotation(Quaternion::identity);
  stick.controlPath = "<Gamepad>/leftStick";
  stick.movementRange = 0.5f;
  stick.sprintRange = 0.9f;
  stick.handleTransform = &SceneObject::Make("Handle").GetTransform();
  auto& moves = Hear(stick.onMovement);
  // The handle at {3, 4, 0} has a level share of 3/5, which is held at 0.5 and gives 1. Level with
  // the stick it is 1, beyond 0.9, so 0.9 / 0.5 gives 1.8. Straight above gives 0.
  for (const auto& [handle, forward] :
       {std::pair{Vector3{3, 4, 0}, 1.f}, {{1, 0, 0}, 1.8f}, {{0, 1, 0}, 0}}) {
    stick.handleTransform->SetPosition(handle);
    world.Frames(2);
    EXPECT_NEAR(Value("leftStick/y"), forward, 1e-4);
  }
  // Three handle positions but two events: going from the first to the second is still the same
  // movement.
  EXPECT_THAT(moves, ElementsAre(true, false));

  // Away from the holder, the stick doesn't follow its move to 5. Going back restores the local
  // position, which brings it there.
  stick.ChangeParent();
  holder.SetPosition({5, 0, 0});
  EXPECT_EQ(stick.GetTransform().Position().x, 0);
  stick.ResetParent();
  EXPECT_EQ(stick.GetTransform().Position().x, 5);
}

TEST_F(TouchTest, TheCustomDeviceFollowsTheKeyboardWhileThereIsOne) {
  CustomDeviceOnScreen::RegisterLayout();
  auto& added = Input::Add(CustomDeviceOnScreen::kLayout);
  const auto device = *CustomDeviceOnScreen::current();
  // The first button is set from code and the third comes from the key, so both ways are seen
  // together.
  CustomDeviceOnScreen::customButton1 = true;
  devices.keyboard.Press(Key::Digit3);
  world.Frames(2);
  EXPECT_TRUE(device.firstButton().IsPressed() && device.thirdButton().IsPressed());
  EXPECT_FALSE(device.secondButton().IsPressed());
  EXPECT_LT(Length(device.stick().Read<Vector2>()), 0.01);

  Input::Remove(devices.keyboard);
  world.Frames(2);
  // Losing the keyboard leaves the button in its last state.
  EXPECT_TRUE(device.thirdButton().IsPressed());
  Input::Remove(added);
  EXPECT_FALSE(CustomDeviceOnScreen::current());
}

TEST_F(TouchTest, OnlyTheFirstFingerDragsAndAFlickGlidesOn) {
  auto& swipe = panel->Add<SwipePanelBehaviour>();
  auto& places = Hear(swipe.OnDragPosition);
  Down(1, {100, 100});
  Down(2, {100, 300});
  Move(2, {200, 300});
  // The second finger's moves leave the offset alone, so nothing is told yet.
  EXPECT_THAT(places, IsEmpty());
  Up(2, {200, 300});
  Move(1, {200, 100});
  // The panel's centre is {400, 300}, and 100 pixels at a sensitivity of 0.1 add 10.
  EXPECT_THAT(places, ElementsAre(Vector2{410, 300}));
  Up(1, {200, 100});
  // Long enough, at a damping of 10 per second, for the glide to have all but stopped: the last
  // two places hardly differ.
  world.Seconds(3);
  EXPECT_GT(places.back().x, 420);
  EXPECT_NEAR(places.back().x, places[places.size() - 2].x, 0.001);
}

TEST_F(TouchTest, TwoFingersPinchInStepsAndTurn) {
  auto& swipe = panel->Add<SwipePanelBehaviour>();
  swipe.pointerPrefab = &Piece();
  auto& pinches = Hear(swipe.OnPinch);
  auto& turns = Hear(swipe.OnRotate);
  Down(1, {100, 100});
  Down(2, {200, 100});
  // The diagonal is 1000 and the fingers start 100 apart. At 350 they have spread by 0.15, less
  // than the step of 0.2; at 450 by 0.25, which is told and becomes the new start. At 600 it is
  // 0.15 again, so there is one pinch in all.
  for (const float x : {350, 450, 600}) Move(2, {x, 100});
  EXPECT_THAT(pinches, ElementsAre(FloatNear(0.25f, 1e-4f)));
  turns.clear();
  // The second finger goes from the right of the first to straight above it, a quarter turn
  // anticlockwise. The second frame adds no turn, hence the 0.
  Move(2, {100, 590});
  EXPECT_THAT(turns, ElementsAre(FloatNear(-90, 0.01f), FloatNear(0, 0.1f)));

  // The marker of the second finger was made last, so it is the panel's last child.
  const Transform& marker = *panel->GetTransform().Children().back();
  EXPECT_THAT(marker.Position(), IsNear(Vector3{100, 590, 0}, 0.01f));
  swipe.SetEnabled(false);
  EXPECT_EQ(swipe.pointersCount(), 0);
  EXPECT_FALSE(marker.Owner().IsActive());
}

TEST_F(TouchTest, FingersAreToldAsTextAlsoWhenTheyArePassedOn) {
  // The listener is on an object of its own, away from the panel, so it hears of fingers only
  // through PassOnPointerEvent.
  auto& touches = world.Add<TouchPanel>();
  panel->Add<PassOnPointerEvent>().newTarget = &touches.Owner();
  auto& states = Hear(panel->Add<ButtonOnPointerIvent>().OnButtonState);
  auto& counts = Hear(touches.onPointerDownChaned);
  auto& infos = Hear(touches.onPointersInfo);
  auto& angles = Hear(touches.onRotate);
  Down(1, {300, 100});
  EXPECT_THAT(infos.back(), ::testing::EndsWith(" : (300.00, 100.00) \n"));
  // One finger has no direction to another, so no angle is told.
  EXPECT_THAT(angles, IsEmpty());
  Down(2, {400, 100});
  EXPECT_EQ(angles.back(), "90.000");
  Move(2, {200, 100});
  EXPECT_EQ(angles.back(), "-90.000");
  Up(2, {200, 100});
  EXPECT_THAT(counts, ElementsAre(1, 2, 1));
  // The first finger stays down to the end, so only one release is heard.
  EXPECT_THAT(states, ElementsAre(true, true, false));
}

TEST_F(TouchTest, ADragTurnsByItsShareOfTheScreen) {
  auto& thing = SceneObject::Make("Thing").GetTransform();
  panel->Add<RotationPanel>().transformToRotate = &thing;
  Down(1, {100, 100});
  Move(1, {120, 100});
  // The first move only begins the drag, which is counted from 120. The 25 pixels after it are
  // worth 1920 / 800 = 2.4 degrees each, which makes 60.
  Move(1, {145, 100});
  EXPECT_NEAR(thing.Angles().y, 60, 0.01);
}

TEST_F(TouchTest, FacingChangesTheYawAlone) {
  auto& sign = world.Add<TargetLookRotationY>();
  sign.GetTransform().SetRotation(Quaternion::Euler(10, 0, 20));
  sign.findMainCamera = sign.lookAway = true;
  // There is no main camera yet, so this frame must pass without a target.
  world.Frames();
  PhysicsTest::At<Camera>({5, 3, 0}).Owner().tag = "MainCamera";
  world.Frames();
  // The camera is towards x, so looking away means a yaw of 270. Its height of 3 must not show in
  // the pitch, and the roll of 20 stays.
  EXPECT_THAT(sign.GetTransform().Angles(), IsNear(Vector3{10, 270, 20}, 0.01f));
}

struct Wheel : Component, ScrollHandler {
  void OnScroll(const PointerEvent& event) override { turned = event.scroll.y; }
  float turned = 0;
};

TEST_F(TouchTest, TheWheelIsAdjustedOnlyWhereItMustBe) {
  auto& wheel = panel->Add<Wheel>();
  const auto notch = [&] {
    // Lets components just added start, and scenes just loaded be heard of, before the wheel
    // turns.
    world.Frames(2);
    devices.mouse.MoveTo({100, 100});
    devices.mouse.Turn({0, 1});
    world.Frames();
    return wheel.turned;
  };
  InputSystemUIScrollDeltaFix::Begin();
  events->Owner().Add<WebGLScrollSpeedFix>();
  events->Owner().Add<SimulatePointerSetting>();
  // On neither of the two hosts the wheel's step arrives unchanged, though both corrections are in
  // place.
  EXPECT_EQ(notch(), 1);
  EXPECT_FALSE(LegacyInput::SimulatesMouseWithTouches());
  hostSystem = HostSystem::MacOs;
  // Begin has already run, so the correction reaches the event system through the loading of
  // another scene.
  Scenes::Load(
      "Next", [] {}, LoadMode::Additive);
  EXPECT_EQ(notch(), 0.3f);
  hostSystem = HostSystem::Web;
  // The earlier one acted at its start, when the host was another, and doesn't look again; a new
  // one is needed.
  events->Owner().Add<WebGLScrollSpeedFix>();
  EXPECT_EQ(notch(), 12);
}

}  // namespace
}  // namespace zevrin::player::touch
