/*
 * Sends input to simulated controllers and checks which interactors, actions and states are on
 * afterwards. The first tests copy a hand from a template and sum up its state machine as a state
 * id or a line of text; the later ones build their components in code. After Do an expectation may
 * follow at once, while Send alone leaves its value to be taken up together with the next Do.
 */
#include "engine/scene/SceneFile.h"
#include "player/ZevrinInputAsset.h"
#include "player/xr/ActionBasedControllerManagers.h"
#include "player/xr/ControllerInput.h"
#include "player/xr/ControllerManager.h"
#include "player/xr/tests/HeadsetTest.h"

namespace zevrin::player::xr {
namespace {

using enum StateId;

struct HandTest : HeadsetTest {
  HandTest() {
    PutOn();
    hand = Copy(*Template("templates/Hand")).Get<ZevActionBasedControllerManager>();
    world.Frames();
  }

  void Push(Vector2 stick) { Do(headset.right, "primary2DAxis", stick); }

  StateId State() const {
    for (const auto* state : {&hand->selectState, &hand->teleportState, &hand->interactState}) {
      if (state->enabled) return state->id;
    }
    return None;
  }

  /// All that the manager has switched on.
  std::string Live() const {
    std::string live;
    for (const auto& action : {hand->turn, hand->move, hand->translateAnchor, hand->rotateAnchor}) {
      // Cuts the name at its first space and puts one back, so an action whose name begins with
      // the word Turn adds "Turn ". A name without a space stays whole.
      if (action->IsEnabled()) live += action->Name().substr(0, action->Name().find(' ')) + ' ';
    }
    for (const auto& object : {hand->baseControllerObject, hand->teleportControllerObject}) {
      const bool isOn = object->Get<XRInteractor>()->IsEnabled();
      // Interactor, input actions and line must be on or off together. The check sits here so that
      // each call of Live makes it for both objects.
      EXPECT_EQ(object->Get<XRController>()->enableInputActions, isOn);
      if (const auto* line = object->Get<XRLineVisual>()) {
        EXPECT_EQ(line->IsEnabled(), isOn);
      }
      if (isOn) live += object->name;
    }
    return live;
  }

  Ref<ZevActionBasedControllerManager> hand;
};

TEST_F(HandTest, AimsATeleportUntilTheStickIsLetGoOrTheGripPressed) {
  auto& left = Hear(hand->selectState.onExit);
  auto& entered = Hear(hand->selectState.onEnter);
  EXPECT_EQ(Live(), "Turn Move Base");
  Push(Vector2::up);
  world.Frames(3);
  EXPECT_EQ(Live(), "Teleport");
  EXPECT_TRUE(hand->GetTransform().Find("Marker")->Owner().IsActive()) << "wired in the file";
  Push({});
  EXPECT_EQ(Live(), "Turn Move Base");

  Push(Vector2::up);
  Do(headset.right, "gripPressed", true);
  // The stick is still up during these frames. If that began a new aim, the list of exits below
  // would get a third entry.
  world.Frames(3);
  EXPECT_EQ(State(), Select);
  // onExit carries the state that comes next and onEnter the one before, so both lists name
  // Teleport, once for each of the two aims.
  EXPECT_THAT(left, ElementsAre(Teleport, Teleport));
  EXPECT_THAT(entered, ElementsAre(Teleport, Teleport));
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(HandTest, TheStickMovesWhatIsHeldOrCarried) {
  Thing({});
  headset.right->Send("gripPressed", true);  // cancels the teleport of the same frame
  headset.right->Send("grip", 1);
  Push(Vector2::up);
  EXPECT_EQ(Live(), "Translate Rotate Base");
  // Set before the grip opens, so that Interact has a reason to go on when nothing is held any
  // more.
  hand->SetHasPlaceable(true);
  Do(headset.right, "grip", 0);
  Push({});
  Push(Vector2::up);
  EXPECT_EQ(State(), Interact);
  hand->SetHasPlaceable(false);
  world.Frames();
  EXPECT_EQ(Live(), "Turn Move Base");
}

TEST_F(HandTest, GoesFromTeleportToInteractOnlyByWayOfSelect) {
  Push(Vector2::up);
  hand->SetHasPlaceable(true);
  // Switching off and on in the middle of an aim must bring back Teleport, not start over in
  // Select.
  hand->SetEnabled(false);
  hand->SetEnabled(true);
  world.Frames();
  EXPECT_EQ(Live(), "Teleport");
  Push({});
  EXPECT_EQ(State(), Select);
  // Letting go of the stick leads to Select first; the waiting placeable is taken up only when
  // time goes on.
  world.Frames();
  EXPECT_EQ(State(), Interact);
}

TEST_F(HeadsetTest, AManagerWithoutControllersWarnsAndRuns) {
  auto& hand = world.Add<MyActionBasedControllerManager>();
  hand.baseControllerObject = &Hand<XRRayInteractor>().Owner();
  world.Frames();
  EXPECT_TRUE(hand.selectState.enabled);
  EXPECT_THAT(world.lines.Texts(),
              ::testing::IsSupersetOf({"The reference to the Teleport Controller object is missing",
                                       "The Base Controller object has no XRLineVisual"}));
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), IsEmpty());
}

TEST_F(HeadsetTest, ButtonsSwitchEachHandOnceItsDeviceHasCome) {
  auto& base = Hand<XRDirectInteractor>(XRNode::LeftHand);
  auto& teleport = Hand<XRRayInteractor>(XRNode::LeftHand);
  auto& rightBase = Hand<XRDirectInteractor>();
  AddTo<ControllerManager>(SceneObject::Make("Manager"), [&](ControllerManager& hands) {
    hands.activationButtons = {XRButton::PrimaryAxis2DUp};
    hands.deactivationButtons = {XRButton::Grip};
    hands.leftBaseController = &base.Owner();
    hands.leftTeleportController = &teleport.Owner();
    hands.rightBaseController = &rightBase.Owner();
  });
  world.Frames();
  EXPECT_FALSE(base.IsEnabled() || teleport.IsEnabled());
  PutOn();
  EXPECT_TRUE(base.IsEnabled());

  // The steps build on one another. When the grip has ended the aim and is let go, the stick is
  // still up, and the aim must stay off; it takes a stick at zero and then up again to start a new
  // one.
  const struct {
    const char* control;
    InputValue value;
    bool aims;
  } steps[] = {{"primary2DAxis", Vector2::up, true},
               {"grip", 1, false},
               {"grip", 0, false},
               {"primary2DAxis", Vector2::zero, false},
               {"primary2DAxis", Vector2::up, true}};
  for (const auto& [control, value, aims] : steps) {
    Do(headset.left, control, value);
    EXPECT_EQ(teleport.IsEnabled(), aims) << control;
    EXPECT_EQ(base.IsEnabled(), !aims) << control;
    EXPECT_TRUE(rightBase.IsEnabled());
  }
  // The stick of the first left device is still up, so an aim carried over to the new device would
  // show here.
  Input::Add("XRController", {"RightHand", "LeftHand"});
  EXPECT_FALSE(teleport.IsEnabled()) << "another left device begins anew";
}

TEST_F(HeadsetTest, TriggerAndGripTellWhenTheyGoDownAndUp) {
  PutOn();
  auto& input = Hand<ControllerInput>();
  const auto trigger = [&] {
    const auto button = XRButton::Trigger;
    return std::array{input.GetButtonDown(button), input.GetButton(button),
                      input.GetButtonUp(button)};
  };
  Do(headset.right, "trigger", 1);
  EXPECT_THAT(trigger(), ElementsAre(true, true, false));
  // Another control lets a frame pass while the trigger stays pulled, which must end the down
  // signal but not the held one.
  Do(headset.right, "primaryButton", true);
  EXPECT_THAT(trigger(), ElementsAre(false, true, false));
  EXPECT_FALSE(input.GetButton(XRButton::PrimaryButton));

  input.SetButtonPressProvider([](XRButton button) { return button == XRButton::Grip; });
  world.Frames();
  // The trigger is still pulled on the device, but the provider now answers in its place and says
  // no, which counts as a release. Once the provider is taken away the device is read again, and
  // that counts as a new press.
  EXPECT_THAT(trigger(), ElementsAre(false, false, true));
  EXPECT_TRUE(input.GetButtonDown(XRButton::Grip));
  input.SetButtonPressProvider(nullptr);
  world.Frames();
  EXPECT_THAT(trigger(), ElementsAre(true, true, false));
}

TEST_F(HeadsetTest, AListenerTellsOfItsOwnActionOnceForEachPress) {
  PutOn();
  ZevrinInputAsset input;
  auto& action = input.XRIRightInteraction().ActivateValue();
  auto& listener = AddTo<InputButtonListener>(SceneObject::Make("Button"), [&](auto& added) {
    added.inputReader = {XRReaderMode::OwnAction, &action};
  });
  auto &downs = Hear(listener.onButtonDown), &ups = Hear(listener.onButtonUp);
  for (const float value : {0.1f, 0.9f, 0.f}) Do(headset.right, "trigger", value);
  EXPECT_EQ(downs.size(), 1u);
  EXPECT_EQ(ups.size(), 1u);
  EXPECT_THAT(world.lines.Texts(), Contains("XRI Right Interaction/Activate Value pressed True"));
  listener.SetEnabled(false);
  // The test never enables the action itself; with OwnAction it goes off together with its
  // listener.
  EXPECT_FALSE(action.IsEnabled());
}

TEST_F(HeadsetTest, TheMapsGiveThePosesOfTheBestDeviceThatIsThere) {
  PutOn();
  ZevrinInputAsset input;
  auto& inputs = AddTo<MyInputManager>(SceneObject::Make("Input"), [&](auto& added) {
    added.actionAssets = {nullptr, &input.Asset()};
  });
  headset.Place(headset.head, {0, 2, 0});
  headset.Place(headset.right, {1, 0, 0});
  world.Frames();
  EXPECT_EQ(input.XRIHead().EyeGazePosition().Read<Vector3>(), (Vector3{0, 2, 0}));
  EXPECT_EQ(input.XRIRight().Position().Read<Vector3>(), (Vector3{1, 0, 0}));

  Input::Remove(*headset.right);
  Do(&Input::Add("XRHandDevice", {"RightHand"}), "devicePosition", Vector3{2, 0, 0});
  EXPECT_EQ(input.XRIRight().Position().Read<Vector3>(), (Vector3{2, 0, 0}));
  // The hand device stays and still tells 2, so reading 3 shows that the controller's pointer
  // position goes first.
  Do(&Input::Add("OculusTouchController", {"RightHand"}), "pointerPosition", Vector3{3, 0, 0});
  EXPECT_EQ(input.XRIRight().Position().Read<Vector3>(), (Vector3{3, 0, 0}));

  Do(headset.left, "primary2DAxis", Vector2{0, -1});
  EXPECT_TRUE(input.XRILeftLocomotion().SnapTurn().WasPerformed());
  EXPECT_FALSE(input.XRILeftLocomotion().TeleportMode().WasPerformed());
  inputs.SetEnabled(false);
  EXPECT_FALSE(input.FindAction("Jump")->IsEnabled());
}

}  // namespace
}  // namespace zevrin::player::xr
