/*
 * Plays through the interaction components in a small world with one pawn, whose manager makes it
 * the player of this client; avatars from PawnAt stand for other people. The tests place things
 * and seats, let frames pass, and compare what was selected, raised or moved. The waiting matters,
 * since entering a trigger, selecting and giving way take frames or seconds. The last tests cover
 * input locks, the Escape key and the cursor.
 */
#include "player/input/PlayerInputTypes.h"
#include "player/interaction/InputLocks.h"
#include "player/interaction/InteractionTypes.h"
#include "player/interaction/SittingPlace.h"
#include "player/tests/Heard.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player::interaction {
namespace {

using ::testing::Contains, ::testing::ElementsAre, ::testing::HasSubstr, ::testing::IsEmpty,
    ::testing::SizeIs;

// The base builds the pawn, then the member below adds the manager to it, and only then does this
// body register the types.
struct InteractionTest : PawnTest {
  InteractionTest() {
    input::RegisterPlayerInputTypes();
    RegisterInteractionTypes();
  }

  // The default reach of 50 takes in the pawn wherever the tests put a thing, so angle and
  // distance alone decide. In the three frames the thing is offered and, if it suits, selected.
  InteractiveObject& Thing(const Vector3& place, float reach = 50) {
    auto& trigger = Ball(place, reach);
    trigger.SetTrigger(true);
    auto& thing = trigger.Owner().Add<InteractiveObject>();
    world.Frames(3);
    return thing;
  }

  InteractionManager& manager = pawn->Owner().Add<InteractionManager>();
};

TEST_F(InteractionTest, AThingIsOfferedWhileOneIsInItsTrigger) {
  auto& available = Hear(manager.onObjectInteractionAvailable);
  auto& gone = Hear(manager.onNoObjectInteractionAvailable);
  auto& lamp = Thing({0, 0, 5}, 2);
  manager.InteractWithClosestObject();
  EXPECT_FALSE(lamp.switchOn);

  pawn->GetTransform().SetPosition({0, 0, 4});
  world.Frames(5);
  EXPECT_THAT(available, ElementsAre(&lamp.Owner()));
  pawn->GetTransform().SetPosition({});
  world.Frames(5);
  EXPECT_THAT(gone, SizeIs(1));
  EXPECT_THAT(manager.interactiveObjects, IsEmpty());
}

// The limits are 45 degrees and a distance of 10. The first thing is at atan(3/2), about 56
// degrees, and the second at 11, so neither qualifies. {1, 0, 2} does at about 27 degrees, and the
// two at 14 degrees beat it although they are farther away.
TEST_F(InteractionTest, TheUsableThingNearestToTheViewIsSelected) {
  Thing({3, 0, 2});   // too far to the side
  Thing({0, 0, 11});  // too far away
  EXPECT_EQ(manager.ClosestObject(), nullptr);
  auto& aside = Thing({1, 0, 2});
  EXPECT_EQ(manager.ClosestObject(), &aside);
  Thing({0.5f, 0, 4}).Owner().SetActive(false);
  auto& left = Thing({-1, 0, 4});
  auto& right = Thing({1, 0, 4});
  EXPECT_EQ(manager.ClosestObject(), &right) << "of equals the later one";

  right.SetCanBeUsed(false);
  left.SetCanBeUsed(false);
  // One frame lets go of the unusable selection, and only the next selects anew.
  world.Frames();
  EXPECT_EQ(manager.ClosestObject(), nullptr);
  world.Frames();
  EXPECT_EQ(manager.ClosestObject(), &aside);

  // 21 is beyond twice the maximum, 20, but within the trigger's reach of 50, so the manager must
  // forget it without a leaving.
  aside.GetTransform().SetPosition({0, 0, 21});
  world.Frames();
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("more than twice the maximum 10)")));
  EXPECT_THAT(manager.interactiveObjects, ::testing::Not(Contains(Ref(&aside))));
}

TEST_F(InteractionTest, UsingSwitchesOverOrOn) {
  auto& lamp = Thing({0, 0, 2});
  auto& states = Hear(lamp.onInteraction);
  auto& users = Hear(lamp.onInteractionInstigator);
  auto& used = Hear(manager.onInteractionHappened);
  manager.InteractWithClosestObject();
  // No form of Interact takes a bool, so the call ends in the one without arguments: the lamp goes
  // off and no user is reported.
  Types::Call(lamp, "Interact", {true});  // as from another one's event
  lamp.Switcheable = false;
  Types::Call(lamp, "Interact", {});
  Types::Call(lamp, "Interact", {&manager});
  EXPECT_THAT(states, ElementsAre(true, false, true, true));
  EXPECT_THAT(users, ElementsAre(&manager, &manager));

  // This use disables the manager itself, which clears its selection during
  // InteractWithClosestObject. The report of the use must still name the lamp.
  lamp.onInteraction.Add(&manager, &InteractionManager::SetDisabled);
  manager.InteractWithClosestObject();
  EXPECT_EQ(manager.ClosestObject(), nullptr);
  EXPECT_THAT(used, ElementsAre(&lamp.Owner(), &lamp.Owner()));
}

TEST_F(InteractionTest, ASeatIsTakenUntilItsUserHasLeft) {
  auto& sitting = pawn->Owner().Add<SittingBehaviour>();
  auto& offer = Thing({0, 0, 2});
  auto& trigger = Ball({0, 0, 2}, 0.2f);
  trigger.SetTrigger(true);
  trigger.GetTransform().SetRotation(Quaternion::Euler(0, 90, 0));
  auto& seat = trigger.Owner().Add<SittingPlace>();
  seat.interactiveObject = &offer;
  offer.onInteractionInstigator.Add(&seat, &SittingPlace::SetInstigator);

  manager.InteractWithClosestObject();
  world.Seconds(1);
  EXPECT_TRUE(sitting.IsSitting());
  EXPECT_EQ(sitting.sittingMode, SittingMode::SittingOnChair);
  EXPECT_THAT(At(), IsNear(Vector3{0, 0, 2}, 0.05f));
  EXPECT_NEAR(Yaw(), 90, 1);
  EXPECT_FALSE(offer.canBeUsed);
  for (const Vector3& place : {Vector3{3, 1, 2}, {0, 0, 2}}) {
    trigger.GetTransform().SetPosition(place);
    world.Seconds(0.5);
    EXPECT_THAT(At(), IsNear(place, 0.05f)) << "it takes him along";
  }

  Steer();
  devices.keyboard.Press(Key::W);
  world.Seconds(1);
  EXPECT_FALSE(sitting.IsSitting());
  EXPECT_TRUE(offer.canBeUsed);

  auto& other = PawnAt({0, 0, 2});
  world.Frames(3);
  EXPECT_FALSE(offer.canBeUsed);
  // The reference to a destroyed body reads as null, and IsTaken, which runs each frame, erases
  // it.
  Destroy(&other.Owner());
  world.Frames(2);
  EXPECT_TRUE(offer.canBeUsed);
}

TEST_F(InteractionTest, OfTwoOnASeatOneStandsUp) {
  auto& sitting = pawn->Owner().Add<SittingBehaviour>();
  auto& trigger = Ball({0, 0, 2}, 0.2f);
  trigger.SetTrigger(true);
  auto& seat = trigger.Owner().Add<SittingPlace>();
  const auto comeAndSit = [&](const Vector3& place = {0, 0, 2}) {
    auto& other = PawnAt(place);
    other.SetKinematic(true);
    auto& sits = other.Owner().Add<SittingBehaviour>();
    sits.SetIsSitting(true);
    other.SetMoveDirection({0, 0, 1});
    world.Frames(2);
    EXPECT_TRUE(sits.IsSitting()) << "his client says when he stands up";
    return Ref(&other);
  };
  seat.SetInstigator(&manager);
  // He is gone before the patience ends, so GiveWay finds its reference null and the pawn keeps
  // the seat.
  DestroyNow(&comeAndSit()->Owner());
  world.Seconds(2);
  EXPECT_TRUE(sitting.IsSitting()) << "the other has given way";
  // The seat moves by about 0.07, less than the 0.5 that counts as rocking. StepDown therefore
  // brings the pawn back, to about {0, -0.05, 0.05} with y raised to 0.
  trigger.GetTransform().SetPosition({0, -0.05f, 2.05f});  // as a boat at its jetty rocks
  const auto other = comeAndSit();
  world.Seconds(2);
  EXPECT_FALSE(sitting.IsSitting());
  EXPECT_THAT(At(), IsNear(Vector3{}, 0.1f)) << "not in the other's lap";
  EXPECT_FALSE(seat.CanBeUsed());
  DestroyNow(&other->Owner());
  world.Frames();
  EXPECT_TRUE(seat.CanBeUsed());

  seat.SetInstigator(&manager);
  world.Frames();
  auto& beside = Ball({1, 0, 2}, 0.2f);
  beside.SetTrigger(true);
  // The pawn's seat is now this one, so the first finds HasPlayer false while he still sits, and
  // drops him without StepDown. A newcomer there starts no GiveWay.
  beside.Owner().Add<SittingPlace>().SetInstigator(&manager);
  world.Frames(3);
  EXPECT_TRUE(seat.CanBeUsed());
  comeAndSit();
  world.Seconds(2);
  EXPECT_TRUE(sitting.IsSitting()) << "he has moved over";

  seat.SetInstigator(&manager);
  // He came from {1, 0, 2}. Carried along with the seat, that place is almost 6 away from where it
  // was, so StepDown leaves him and GiveWay turns to PlaceBeside.
  const Vector3 elsewhere{0, 0, 8};  // as a boat under way
  trigger.GetTransform().SetPosition(elsewhere);
  world.Seconds(0.5);
  DestroyNow(&comeAndSit(elsewhere)->Owner());
  comeAndSit(elsewhere);
  world.Seconds(4);
  EXPECT_FALSE(sitting.IsSitting());
  EXPECT_GT(Distance(At(), elsewhere), 0.6f) << "the seat is free for the other";
}

/// Each of the two sees the other as a copy, and his client runs this, too.
TEST_F(InteractionTest, OfTwoOnASeatTheSameStandsUpAtBothClients) {
  auto& sitting = pawn->Owner().Add<SittingBehaviour>();
  auto& trigger = Ball({0, 0, 2}, 0.2f);
  trigger.SetTrigger(true);
  auto& seat = trigger.Owner().Add<SittingPlace>();
  // Answers whether the pawn has stood up after 1.5 seconds, which lies between the patience of
  // 0.5 and that of 3. After 3.5 even the patient one must have gone, because this rival stays.
  const auto standsUp = [&](const std::string& own, const std::string& others) {
    pawn->Owner().name = own;
    seat.SetInstigator(&manager);
    auto& other = PawnAt({0, 0, 2});
    other.Owner().name = others;
    other.SetKinematic(true);
    other.Owner().Add<SittingBehaviour>().SetIsSitting(true);
    world.Seconds(1.5);
    const bool hasStoodUp = !sitting.IsSitting();
    world.Seconds(2);
    EXPECT_FALSE(sitting.IsSitting()) << "if the other stays, " << own << " must go";
    DestroyNow(&other.Owner());
    world.Frames();
    return hasStoodUp;
  };
  // Names are compared from their ends. "neB" comes before "nnA", so Ben yields after 0.5 seconds
  // while Ann waits 3; "eoJ" before "eoZ" makes Joe yield. The prefix of a copy is reached last
  // and decides nothing here, so swapping the names must give the opposite answer.
  for (const auto& [one, other] : {std::pair("Ann", "Ben"), std::pair("Zoe", "Joe")}) {
    const std::string copy = "[network] ";
    EXPECT_NE(standsUp(one, copy + other), standsUp(other, copy + one)) << one;
    EXPECT_NE(standsUp(one, other), standsUp(other, copy + one)) << one;
  }
}

TEST_F(InteractionTest, ASeatIsTakenWhileAnyoneIsOnIt) {
  auto& trigger = Ball({0, 0, 2}, 0.2f);
  trigger.SetTrigger(true);
  auto& seat = trigger.Owner().Add<SittingPlace>();
  const Ref ann = &PawnAt({0, 0, 2}), ben = &PawnAt({0, 0, 2});
  for (const auto& each : {ann, ben}) each->SetKinematic(true);
  world.Frames(3);
  ann->GetTransform().SetPosition({0, 0, 9});
  world.Frames(3);
  EXPECT_FALSE(seat.CanBeUsed()) << "one of the two is still there";
  ben->GetTransform().SetPosition({5, 0, 9});
  world.Frames(3);
  EXPECT_TRUE(seat.CanBeUsed());
}

// SetCanBeUsed stores the flag before it looks for an interactive object. Without a
// SittingBehaviour on the pawn, this also takes the path by messages.
TEST_F(InteractionTest, ASeatThatOffersNothingKeepsItsOwnFlag) {
  auto& seat = world.Add<SittingPlace>();
  seat.SetInstigator(&manager);
  EXPECT_FALSE(seat.CanBeUsed());
}

TEST_F(InteractionTest, InputIsLockedWhileARequesterIsActive) {
  auto& locks = world.Add<LockInputManager>();
  auto& states = Hear(locks.onInputLockValueChanged);
  auto& menu = SceneObject::Make("Menu");
  const auto isLockedAfter = [&](const char* call) {
    Types::Call(locks, call, {&menu});
    world.Frames();
    return locks.IsInputLocked();
  };
  menu.SetActive(false);
  EXPECT_FALSE(isLockedAfter("Register"));
  menu.SetActive(true);
  EXPECT_TRUE(isLockedAfter("Register"));
  EXPECT_FALSE(isLockedAfter("Unregister"));
  EXPECT_TRUE(isLockedAfter("ToggleRegistration"));
  EXPECT_FALSE(isLockedAfter("ClearList"));
  EXPECT_TRUE(isLockedAfter("Register"));
  // A destroyed requester must release the lock without Unregister. Of the seven steps only six
  // raise a state, since registering the inactive menu changed nothing.
  DestroyNow(&menu);
  world.Frames(2);
  EXPECT_THAT(states, ElementsAre(true, false, true, false, true, false));
}

TEST_F(InteractionTest, EscapeClosesWhatIsOpenAndThenOffersToLeave) {
  auto& key = world.Add<input::GetKeyDownEventTrigger>();
  auto& keys = world.Add<input::KeyDownController>();
  auto& escape = key.Owner().Add<EscapeButtonHandler>();
  auto &first = SceneObject::Make("First"), &second = SceneObject::Make("Second");
  keys.keyDownEventTriggerTooggles = {{&key}};
  escape.keyDownKontroller = &keys;
  escape.exitPopUp = &SceneObject::Make("Leave?");
  escape.exitPopUp->SetActive(false);
  LockInputManager::Register(&first);
  LockInputManager::Register(&second);

  // What was registered last closes first, one for each press; the pop-up comes only when both are
  // closed.
  escape.EscapeKeyListener();
  EXPECT_TRUE(first.IsActive() && !second.IsActive());
  escape.EscapeKeyListener();
  EXPECT_FALSE(first.IsActive() || escape.exitPopUp->IsActive());
  escape.EscapeKeyListener();
  EXPECT_TRUE(escape.exitPopUp->IsActive());
  keys.LockAllKeyDownInput();
  world.Frames(2);
  EXPECT_TRUE(key.IsEnabled()) << "the key that has opened it must close it";
}

TEST_F(InteractionTest, APanelHoldsTheCursorWhileItIsEnabled) {
  auto& panel = world.Add<LockMousePanel>();
  auto& locked = Hear(panel.onLocked);
  panel.OnPointerClick({});
  panel.HideCursor(true);
  world.Frames(2);
  EXPECT_EQ(Cursor::Lock(), CursorLock::Locked);
  EXPECT_TRUE(LockMousePanel::isCursorLocked);

  // Disabling gives the cursor back at once, and Lock does nothing on a disabled panel, so
  // onLocked stays at one.
  panel.SetEnabled(false);
  panel.Lock();
  EXPECT_EQ(Cursor::Lock(), CursorLock::None);
  EXPECT_TRUE(Cursor::IsVisible());
  EXPECT_THAT(locked, SizeIs(1));

  panel.lockState = CursorLock::Confined;
  panel.SetEnabled(true);
  world.Frames(2);
  EXPECT_EQ(Cursor::Lock(), CursorLock::None);
}

}  // namespace
}  // namespace zevrin::player::interaction
