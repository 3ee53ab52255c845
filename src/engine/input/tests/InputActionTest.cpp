/*
 * Plays the program's own input asset with made-up devices and checks the values, phases and
 * notices of its actions. The fixture loads the asset and enables all of it; a test then changes a
 * device, runs a frame so that the change arrives, and reads the action. Some tests leave out the
 * frame on purpose, where removing a device or switching an action must show at once. The expected
 * numbers depend on the bindings and processors written in the asset, so a change there can fail
 * tests here.
 */
#include "engine/input/InputAction.h"

#include <gmock/gmock.h>

#include "engine/input/InputTypes.h"
#include "engine/input/OnScreenControl.h"
#include "engine/input/PlayerInput.h"
#include "engine/input/TestDevices.h"
#include "engine/scene/PersonsAct.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

// Writes down what an action tells.
struct Ear : Component {
  std::vector<std::string> heard;

  void Listen(InputAction& action) {
    action.OnStarted.Add(this, &Ear::Hear);
    action.OnPerformed.Add(this, &Ear::Hear);
    action.OnCanceled.Add(this, &Ear::Hear);
  }
  void Hear(ActionContext context) {
    // Everything is read as one number; for a place that is its x, so a tap at (30, 40) is heard
    // as 30.
    heard.push_back(ToText(context.phase) + ' ' + ToText(context.Read<float>()));
  }
  // Empties the list, so the next expectation covers only what came since.
  std::vector<std::string> Take() { return std::exchange(heard, {}); }
};

struct InputActionTest : ::testing::Test {
  InputActionTest() {
    RegisterInputTypes();
    Assets::AddFolder(ASSETS);
    asset = Assets::Load<InputAsset>("input/ZevrinInputAsset");
    asset->Enable();
  }
  ~InputActionTest() override { Assets::Release(asset.Get()); }

  // With true, a name that isn't in the asset throws instead of giving a null pointer to follow.
  InputAction& Action(std::string_view name) const { return *asset->FindAction(name, true); }
  Vector2 Read(std::string_view name) const { return Action(name).Read<Vector2>(); }

  TestWorld world;
  TestDevices devices;
  // These refer into the devices, which therefore have to be declared before them.
  Keyboard& keyboard = devices.keyboard;
  Mouse& mouse = devices.mouse;
  Ref<InputAsset> asset;
};

TEST_F(InputActionTest, OnlyAKeyOrAClickIsAnActOfThePerson) {
  struct Witness : Component {
    std::vector<bool> acts;
    // Asked inside the call, because whether a person's act is being handled is a matter of that
    // moment.
    void Note() { acts.push_back(PersonsAct::IsHandled() && !PersonsAct::IsClick()); }
  };
  auto& witness = world.Add<Witness>();
  for (const char* action : {"Look", "Jump"}) {
    Action(action).OnPerformed.Add(&witness, &Witness::Note);
  }
  mouse.MoveBy({5, 3});
  world.Frames();
  keyboard.Press(Key::Space);
  world.Frames();
  // Moving the mouse gives the false, pressing Space the true.
  EXPECT_THAT(witness.acts, ElementsAre(false, true));
}

TEST_F(InputActionTest, KeysGoOneFarAndCancelTheirOpposites) {
  // W with D gives about 0.71 each way, so a diagonal is no faster than 1. A with the left arrow
  // stays at -1: two keys for one direction don't add up.
  const struct {
    std::vector<Key> keys;
    Vector2 move;
  } cases[] = {
      {{Key::W}, {0, 1}},
      {{Key::UpArrow}, {0, 1}},
      {{Key::W, Key::D}, {std::sqrt(0.5f), std::sqrt(0.5f)}},
      {{Key::A, Key::D}, {0, 0}},
      {{Key::A, Key::LeftArrow}, {-1, 0}},
      {{Key::A, Key::D, Key::S}, {0, -1}},
  };
  for (const auto& [keys, move] : cases) {
    for (const Key key : keys) keyboard.Press(key);
    world.Frames();
    EXPECT_EQ(Read("Move"), move) << ToText(keys.front());
    // All keys go up again, so no case leans on the one before.
    for (const Key key : keys) keyboard.Release(key);
    world.Frames();
    EXPECT_EQ(Read("Move"), Vector2::zero);
  }
}

TEST_F(InputActionTest, TheStrongestDeviceDrivesAndAnUnpluggedOneLetsGo) {
  InputDevice& gamepad = Input::Add("Gamepad");
  gamepad.Send("leftStick", Vector2{0.5f, 0});
  world.Frames();
  EXPECT_EQ(Read("Move"), Vector2(0.5f, 0));
  keyboard.Press(Key::S);
  world.Frames();
  // The key's push has length 1 and beats the stick's 0.5. They aren't added, or x would still be
  // 0.5.
  EXPECT_EQ(Read("Move"), Vector2(0, -1));
  EXPECT_EQ(&Action("Move").ActiveControl()->Device(), &keyboard);
  keyboard.Release(Key::S);
  world.Frames();
  // The stick was held all along, so its value returns without being sent again.
  EXPECT_EQ(Read("Move"), Vector2(0.5f, 0));
  Input::Remove(gamepad);
  // No frame runs after the removal: the action must let go at once.
  EXPECT_EQ(Read("Move"), Vector2::zero);
  EXPECT_EQ(Action("Move").Phase(), ActionPhase::Waiting);
  EXPECT_FALSE(Action("Move").ActiveControl());
}

TEST_F(InputActionTest, TheMouseTurnsTheViewOnlyInFramesInWhichItMoves) {
  // Both motions fall into one frame and add up to (20, -20), which the asset's processors scale
  // to (2, -2).
  mouse.MoveBy({10, 0});
  mouse.MoveBy({10, -20});
  world.Frames();
  EXPECT_EQ(Read("Look"), Vector2(2, -2));
  // The same sum as before. A motion equal to the last one must not be taken for no change.
  mouse.MoveBy({20, -20});
  world.Frames();
  EXPECT_EQ(Read("Look"), Vector2(2, -2)) << "the same motion once more";
  world.Frames();
  EXPECT_EQ(Read("Look"), Vector2::zero);

  InputAction& look = Action("Look");
  // Replaces the processors of the mouse's binding instead of adding to them: (3, 4) becomes (3,
  // 8), without the scaling by a tenth seen above.
  look.OverrideProcessors(*look.Bindings()[1], "ScaleVector2(x=1,y=2)");
  mouse.MoveBy({3, 4});
  world.Frames();
  EXPECT_EQ(Read("Look"), Vector2(3, 8));
}

TEST_F(InputActionTest, AButtonHappensOncePerPressHoweverShort) {
  auto& ear = world.Add<Ear>();
  InputAction& jump = Action("Jump");
  ear.Listen(jump);
  keyboard.Press(Key::Space);
  world.Frames();
  EXPECT_TRUE(jump.WasPerformed());
  EXPECT_EQ(jump.Read<float>(), 1);
  // Space is still held: the value stays 1, but the press doesn't count a second time.
  world.Frames();
  EXPECT_FALSE(jump.WasPerformed());
  EXPECT_EQ(jump.Read<float>(), 1);
  keyboard.Release(Key::Space);
  world.Frames();
  EXPECT_THAT(ear.Take(), ElementsAre("Started 1", "Performed 1", "Canceled 0"));
  // Both come before one frame. The press shows in the first frame and the release only in the
  // next, so neither is lost.
  keyboard.Press(Key::Space);
  keyboard.Release(Key::Space);
  world.Frames();
  EXPECT_EQ(jump.Read<float>(), 1) << "for whoever looks once a frame";
  world.Frames();
  EXPECT_THAT(ear.Take(), ElementsAre("Started 1", "Performed 1", "Canceled 0"));
  EXPECT_EQ(jump.Read<float>(), 0);
}

TEST_F(InputActionTest, EnablingTakesAHeldStickAtOnceButNoHeldButton) {
  auto& player = world.Add<PlayerInput>();
  auto& ear = world.Add<Ear>();
  // Switched off while it gets its asset, so that enabling it finds the actions in place.
  player.SetEnabled(false);
  player.actions = asset;
  player.SetEnabled(true);
  keyboard.Press(Key::W);
  keyboard.Press(Key::Space);
  world.Frames();
  // Listens only after the press has been told, so just the cancellation is left to hear.
  ear.Listen(Action("Jump"));
  player.SetEnabled(false);
  EXPECT_THAT(ear.Take(), ElementsAre("Canceled 0"));
  EXPECT_EQ(Read("Move"), Vector2::zero);
  EXPECT_EQ(Action("Move").Phase(), ActionPhase::Disabled);
  // The fixture enabled this map, and switching the player off leaves it alone.
  EXPECT_TRUE(asset->FindMap("UI")->IsEnabled());
  player.SetEnabled(true);
  // W is still held and counts without a new frame. Space is held as well but isn't taken for a
  // new press, so its release below tells nothing either.
  EXPECT_EQ(Read("Move"), Vector2(0, 1));
  keyboard.Release(Key::Space);
  world.Frames();
  EXPECT_THAT(ear.Take(), IsEmpty());

  // A second user of the same asset. When it leaves, the actions stay on for the first.
  auto& another = world.Add<PlayerInput>();
  another.SetEnabled(false);
  another.actions = asset;
  another.SetEnabled(true);
  another.SetEnabled(false);
  EXPECT_EQ(Read("Move"), Vector2(0, 1)) << "the player still wants it";
  // An action enabled by itself stays on when the player lets go, until it is disabled by itself
  // too.
  Action("Move").Enable();
  player.SetEnabled(false);
  EXPECT_EQ(Read("Move"), Vector2(0, 1)) << "somebody wants this one alone";
  Action("Move").Disable();
  EXPECT_EQ(Read("Move"), Vector2::zero);
}

TEST_F(InputActionTest, TheInterfaceHearsEachChangeOfPointerAndButton) {
  auto& ear = world.Add<Ear>();
  ear.Listen(Action("UI/Click"));
  mouse.MoveTo({100, 50});
  mouse.Press(MouseButton::Left);
  world.Frames();
  EXPECT_EQ(Read("UI/Point"), Vector2(100, 50));
  mouse.Release(MouseButton::Left);
  world.Frames();
  // This action performs at each change of the button. The release is therefore a second Performed
  // with 0, not a Canceled.
  EXPECT_THAT(ear.Take(), ElementsAre("Performed 1", "Performed 0"));
  mouse.Turn({0, 1});
  // Two turns before one frame add up to 2.
  mouse.Turn({0, 1});
  world.Frames();
  EXPECT_EQ(Read("UI/ScrollWheel"), Vector2(0, 2));
  keyboard.Press(Key::Enter);
  world.Frames();
  EXPECT_TRUE(Action("UI/Submit").WasPerformed()) << "by its use, whatever the device";
}

TEST_F(InputActionTest, ATapCountsWhenItIsShortAndTellsWhereItWas) {
  auto& ear = world.Add<Ear>();
  ear.Listen(Action("Tap Start Position"));
  mouse.MoveTo({30, 40});
  mouse.Press(MouseButton::Left);
  // Three frames are still short enough for a tap, which is performed at the release.
  world.Frames(3);
  mouse.Release(MouseButton::Left);
  world.Frames();
  EXPECT_THAT(ear.Take(), ElementsAre("Started 30", "Performed 30"));
  EXPECT_EQ(Action("Tap Start Position").Phase(), ActionPhase::Waiting);
  mouse.Press(MouseButton::Left);
  // Too long for a tap: it is canceled while the button is still down, and the release then tells
  // nothing.
  world.Seconds(0.5);
  EXPECT_THAT(ear.Take(), ElementsAre("Started 30", "Canceled 0"));
  mouse.Release(MouseButton::Left);
  world.Frames();
  EXPECT_THAT(ear.Take(), IsEmpty());
  keyboard.Press(Key::Z);
  world.Frames();
  EXPECT_EQ(Action("Pinch Gap Delta").Read<float>(), -1);
}

TEST_F(InputActionTest, AStickPushedIntoASectorTurnsOrTeleports) {
  InputDevice& controller = Input::Add("XRController", {"RightHand"});
  // Returns the names of the actions being performed, run together, so two at once would show as
  // well.
  const auto push = [&](Vector2 stick) {
    controller.Send("primary2DAxis", stick);
    world.Frames();
    std::string performing;
    for (const char* action : {"Teleport Mode", "Turn"}) {
      const auto& each = Action(std::string("XRI Right Locomotion/") + action);
      if (each.Phase() == ActionPhase::Performed) performing += action;
    }
    return performing;
  };
  // Too weak a push to count in any direction.
  EXPECT_EQ(push({0, 0.3f}), "");
  EXPECT_EQ(push({0, 1}), "Teleport Mode");
  EXPECT_EQ(push({1, 0}), "Teleport Mode") << "a locked push stays what it was";
  EXPECT_EQ(push({0, 0}), "");
  // Sideways, the turn stops when the stick leaves the sector and resumes when it comes back,
  // without passing the middle.
  EXPECT_EQ(push({1, 0}), "Turn");
  EXPECT_EQ(push({0, 1}), "");
  EXPECT_EQ(push({-1, 0}), "Turn") << "it may come back";
  EXPECT_EQ(push({0, 0}), "");
  // A push down also turns, but once the stick has left that sector, coming back isn't enough.
  EXPECT_EQ(push({0, -1}), "Turn");
  EXPECT_EQ(push({0, 1}), "");
  EXPECT_EQ(push({0, -1}), "") << "this one may not";
}

TEST_F(InputActionTest, AHandIsWhereTheBestDeviceForItSaysItIs) {
  const auto position = [&] { return Action("XRI Right/Position").Read<Vector3>(); };
  // Adds a right hand whose x tells which device the position came from. Each stays plugged in, so
  // the next one has to outrank it.
  const auto add = [&](const char* layout, const char* control, float x) -> InputDevice& {
    InputDevice& device = Input::Add(layout, {"RightHand"});
    device.Send(control, Vector3{x, 0, 0});
    world.Frames();
    return device;
  };
  add("XRHandDevice", "devicePosition", 1);
  EXPECT_EQ(position(), Vector3(1, 0, 0));
  add("XRController", "devicePosition", 2);
  EXPECT_EQ(position(), Vector3(2, 0, 0));
  InputDevice& pointing = add("OculusTouchController", "pointerPosition", 3);
  EXPECT_EQ(position(), Vector3(3, 0, 0));
  Input::Remove(pointing);
  // The pointing device is gone, and the controller's value from before counts again at once.
  EXPECT_EQ(position(), Vector3(2, 0, 0));
}

TEST_F(InputActionTest, AListenerMayFailAndMaySwitchTheActionOff) {
  struct Trouble : Component {
    void Fail(ActionContext) { throw std::runtime_error("broken"); }
    void SwitchOff(ActionContext context) { context.action->Owner().Disable(); }
  };
  auto& trouble = world.Add<Trouble>();
  // What this listener throws is written down as an error and doesn't keep the other actions from
  // being told.
  Action("Jump").OnStarted.Add(&trouble, &Trouble::Fail);
  // Switches off the whole map between Started and Performed. The sprint must then not be
  // performed, and Move reads zero although W is held.
  Action("Sprint").OnStarted.Add(&trouble, &Trouble::SwitchOff);
  keyboard.Press(Key::Space);
  keyboard.Press(Key::LeftShift);
  keyboard.Press(Key::W);
  world.Frames();
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), ElementsAre(HasSubstr("broken")));
  EXPECT_FALSE(Action("Sprint").WasPerformed());
  EXPECT_EQ(Read("Move"), Vector2::zero);
}

TEST_F(InputActionTest, AControlOnTheScreenMovesWhatAGamepadWould) {
  auto& stick = world.Add<OnScreenControl>();
  stick.controlPath = "<Gamepad>/leftStick";
  stick.SendValue(Vector2{0, 2});
  world.Frames();
  // The length of 2 arrives as it was sent; nothing on the way cuts it to 1.
  EXPECT_EQ(Read("Move"), Vector2(0, 2));
  // Switching the control off has to let go of the stick, or the player would walk on.
  stick.SetEnabled(false);
  world.Frames();
  EXPECT_EQ(Read("Move"), Vector2::zero);
}

}  // namespace
}  // namespace engine
