/*
 * Tests the key triggers, their controller and the components that listen to input actions. The
 * tests press simulated devices, let the world run a set number of frames and compare what the
 * events have told. Frame counts matter here: a key held for two frames is told once by a trigger
 * that reports the press, and twice by one that reports every frame.
 */
#include "engine/scene/PersonsAct.h"
#include "player/input/ActionTriggers.h"
#include "player/input/KeyDownTriggers.h"
#include "player/input/PlayerInputTypes.h"
#include "player/tests/Heard.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player::input {
namespace {

using ::testing::Contains, ::testing::ElementsAre, ::testing::HasSubstr, ::testing::SizeIs;

struct TriggersTest : PawnTest {
  TriggersTest() { RegisterPlayerInputTypes(); }

  // Holds the key for two frames, so that an event per press and an event per frame give different
  // counts, and runs one more so that the release is noticed.
  void Tap(Key key) {
    devices.keyboard.Press(key);
    world.Frames(2);
    devices.keyboard.Release(key);
    world.Frames();
  }
  template <class T>
  T& Trigger(const char* action) {
    // Made below the player input's object, where a trigger that has no `playerInput` of its own
    // set can still find one.
    auto& trigger = SceneObject::Make("Trigger", &input.GetTransform()).Add<T>();
    trigger.actionName = action;
    return trigger;
  }
  template <class T, class Member>
  T& Listener(Member member, const char* action) {
    auto& object = SceneObject::Make("Listener");
    // Inactive while it is put together, so that the listener already has its action when it first
    // becomes active.
    object.SetActive(false);
    auto& listener = object.Add<T>();
    listener.*member = input.actions->FindAction(action);
    object.SetActive(true);
    return listener;
  }

  // Initialised before the constructor's body runs, so the pawn is steered before this module's
  // types are registered.
  PlayerInput& input = *Steer().playerInput;
};

TEST_F(TriggersTest, AKeyIsToldOnceWhenItGoesDown) {
  auto& trigger = world.Add<GetKeyDownEventTrigger>();
  auto& downs = Hear(trigger.onKeyDown);
  // The last number is how often the trigger must tell. BackQuote and Backquote differ in a
  // capital and still match; Alpha1 and Digit1 share no name, so the answer is 0; the last case
  // taps a key other than the chosen one.
  const std::tuple<KeyCode, Key, int> cases[] = {{KeyCode::Escape, Key::Escape, 1},
                                                 {KeyCode::Return, Key::Enter, 1},
                                                 {KeyCode::KeypadEnter, Key::NumpadEnter, 1},
                                                 {KeyCode::BackQuote, Key::Backquote, 1},
                                                 {KeyCode::LeftCommand, Key::LeftMeta, 1},
                                                 {KeyCode::Alpha1, Key::Digit1, 0},
                                                 {KeyCode::E, Key::F, 0}};
  for (const auto& [code, key, times] : cases) {
    downs.clear();
    trigger.keyCode = code;
    Tap(key);
    EXPECT_THAT(downs, SizeIs(times)) << ToText(code);
  }
  // Mouse codes take a path of their own, past the table of names. Two frames with the button down
  // must still give one event.
  trigger.keyCode = KeyCode::Mouse1;
  devices.mouse.Press(MouseButton::Right);
  world.Frames(2);
  EXPECT_THAT(downs, SizeIs(1));
}

TEST_F(TriggersTest, WhatAKeyChoosesIsThePersonsChoice) {
  struct Witness : Component {
    std::vector<bool> choices;
    void Note() { choices.push_back(PersonsAct::IsChoice()); }
    void NoteButton(bool) { Note(); }
  };
  auto& witness = world.Add<Witness>();
  auto& key = world.Add<GetKeyDownEventTrigger>();
  key.keyCode = KeyCode::Space;
  key.onKeyDown.Add(&witness, &Witness::Note);
  auto& jump = Trigger<InputActionEventTriggerButton>("Jump");
  jump.onInputPressed.Add(&witness, &Witness::NoteButton);
  world.Frames();
  Tap(Key::Space);
  // One note comes from the key trigger, when the key goes down, and two from the button trigger,
  // one for each frame in which Space is held.
  EXPECT_THAT(witness.choices, ElementsAre(true, true, true));
}

TEST_F(TriggersTest, AnExceptionIsSwitchedOnOnlyWhenItIsMade) {
  auto& trigger = world.Add<GetKeyDownEventTrigger>();
  auto& controller = world.Add<KeyDownController>();
  controller.keyDownEventTriggerTooggles = {{&trigger}};
  // The first round makes the exception: the lock switches the trigger off, and the routine
  // switches it on a frame later. The second round takes the mark away, so the trigger stays off.
  for (const bool isMade : {true, false}) {
    controller.OnInputLockInputs(&trigger);
    controller.SetInputLock(true);
    world.Frames(2);
    EXPECT_EQ(trigger.IsEnabled(), isMade);
  }
  // Releasing the lock switches the trigger on again though it is no longer an exception.
  controller.SetInputLock(false);
  EXPECT_TRUE(trigger.IsEnabled());
}

TEST_F(TriggersTest, ButtonsAndSticksAreToldEachFrame) {
  auto& jump = Trigger<InputActionEventTriggerButton>("Jump");
  auto& move = Trigger<InputActionEventTriggerVector>("Move");
  move.playerInput = &input;
  auto& values = Hear(jump.onInputPerformed);
  auto& presses = Hear(jump.onInputPressed);
  auto& ways = Hear(move.onInputPerformed);
  world.Frames();
  devices.keyboard.Press(Key::W);
  Tap(Key::Space);
  // The first 0 is from the frame before the tap, the two 1s from the frames with the key held,
  // the last 0 from the frame after the release. Presses are told in the held frames alone.
  EXPECT_THAT(values, ElementsAre(0, 1, 1, 0));
  EXPECT_THAT(presses, ElementsAre(true, true));
  // W is never released, so the last value is still straight ahead.
  EXPECT_EQ(ways.back(), (Vector2{0, 1}));
}

TEST_F(TriggersTest, AButtonTriggerWithoutAButtonGivesUp) {
  // Each name fails in its own way: none given, no such action, and an action whose value is a
  // vector instead of a float.
  const std::pair<const char*, const char*> cases[] = {
      {"", "name is not set"},
      {"Jmp", "has no action 'Jmp'"},
      {"Move", "Input: Action 'Move' does not use float value type."}};
  for (const auto& [action, warning] : cases) {
    auto& trigger = Trigger<InputActionEventTriggerButton>(action);
    // W drives Move, so that in the third case the action has a value of the wrong type to offer.
    Tap(Key::W);
    EXPECT_FALSE(trigger.IsEnabled());
    EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr(warning)));
  }
}

TEST_F(TriggersTest, AButtonTriggerWaitsWhileItsActionIsDisabled) {
  auto& jump = Trigger<InputActionEventTriggerButton>("Jump");
  auto& presses = Hear(jump.onInputPressed);
  world.Frames(2);
  input.actions->FindAction("Jump")->Disable();
  world.Frames(2);
  input.actions->FindAction("Jump")->Enable();
  Tap(Key::Space);
  // Both presses come from after the action was enabled again. Had the trigger given up, as it
  // does over a wrong name, the list would be empty.
  EXPECT_THAT(presses, ElementsAre(true, true));
}

TEST_F(TriggersTest, ListenersHearWhatIsPerformed) {
  using Listening = InputActionReferenceListenerVector2;
  auto& move = Listener<Listening>(&Listening::inputActionReference, "Move");
  // Jump has a float value, which this listener can't pass on as a vector: it still tells that the
  // action was performed, and logs the line expected at the end.
  auto& jump = Listener<Listening>(&Listening::inputActionReference, "Jump");
  auto& primary = Listener<InputActionEventPrimaryButton>(
      &InputActionEventPrimaryButton::actionProperty, "Jump");
  auto& ways = Hear(move.onPerformedVector2);
  auto& jumps = Hear(jump.onPerformed);
  auto& presses = Hear(primary.OnPrimaryButtonPressed);
  Tap(Key::D);
  Tap(Key::Space);
  jump.SetEnabled(false);
  primary.SetEnabled(false);
  Tap(Key::Space);
  // D is held for two frames but its direction is told once, as the value doesn't change in
  // between.
  EXPECT_THAT(ways, ElementsAre(Vector2{1, 0}));
  // The second tap of Space adds nothing here or to the presses, because both listeners were
  // disabled before it.
  EXPECT_THAT(jumps, SizeIs(1));
  EXPECT_THAT(presses, SizeIs(2));
  EXPECT_THAT(world.lines.Texts(), Contains("float is not Vector2 type!"));
}

TEST_F(TriggersTest, TheMouseTurnsTheViewAsFastAsIsSet) {
  auto& sense = world.Add<MouseSensController>();
  sense.inputActions = input.actions;
  sense.SwitchSense(1);
  devices.mouse.MoveBy({100, 50});
  world.Frames();
  // At a sense of 1 the movement is scaled by 0.2: 100 becomes 20 and 50 becomes 10.
  EXPECT_EQ(input.actions->FindAction("Look")->Read<Vector2>(), (Vector2{20, 10}));
}

}  // namespace
}  // namespace zevrin::player::input
