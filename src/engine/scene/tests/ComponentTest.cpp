/*
 * Plays frames in a TestWorld and checks which callbacks, routines and delayed calls of components
 * run, in which order and until when. The callback tests use Probe, which writes into one list
 * shared by its instances; taking the list also empties it, so an expectation covers just what
 * happened since the last Take. The routine tests use Walker, which counts its steps and passes a
 * shared pointer into its coroutines. The use count of that pointer then shows whether a coroutine
 * has been destroyed or still waits.
 */
#include "engine/scene/Component.h"

#include <gmock/gmock.h>

#include "engine/scene/tests/Probe.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct ComponentTest : ::testing::Test {
  ComponentTest() {
    Types::Add<Probe>();
    // The list is static and outlives a test, so whatever an earlier one left in it is thrown
    // away.
    Probe::Take();
  }
  TestWorld world;
};

TEST_F(ComponentTest, CallbacksComeInOrderAndWithinTheCallThatCausesThem) {
  auto& a = world.Add<Probe>("a");
  EXPECT_THAT(Probe::Take(), ElementsAre("a created", "a enabled"));
  world.Frames(2);
  EXPECT_THAT(Probe::Take(), ElementsAre("a started", "a frame", "a frame"));
  a.Owner().SetActive(false);
  // The component is off already through its object, so this writes nothing, but it keeps the
  // component off when the object becomes active again.
  a.SetEnabled(false);
  a.Owner().SetActive(true);
  EXPECT_THAT(Probe::Take(), ElementsAre("a disabled"));
  a.SetEnabled(true);
  a.SetEnabled(true);
  EXPECT_THAT(Probe::Take(), ElementsAre("a enabled"));
  // Destroy waits for the end of the frame, so the component still gets that frame; DestroyNow,
  // used further down, acts within the call.
  Destroy(&a.Owner());
  EXPECT_THAT(Probe::Take(), IsEmpty()) << "it counts as present until the end of the frame";
  world.Frames();
  EXPECT_THAT(Probe::Take(), ElementsAre("a frame", "a disabled", "a destroyed"));
}

TEST_F(ComponentTest, ASwitchedOffComponentIsCreatedButWaitsToBeEnabled) {
  auto& object = SceneObject::Make("a");
  object.SetActive(false);
  auto& a = object.Add<Probe>();
  // Creation waits for the object's activation alone; being enabled, started and given frames
  // needs this switch as well.
  a.SetEnabled(false);
  EXPECT_THAT(Probe::Take(), IsEmpty());
  object.SetActive(true);
  world.Frames();
  EXPECT_THAT(Probe::Take(), ElementsAre("a created"));
}

TEST_F(ComponentTest, CallbacksMayDeactivateAndDestroyThemselves) {
  auto& object = SceneObject::Make("a");
  object.SetActive(false);
  auto& a = object.Add<Probe>();
  a.then = [&](const std::string& callback) {
    // Switching off during creation holds back the enabling that would follow. The next activation
    // brings it, without a second creation.
    if (callback == "created") object.SetActive(false);
    if (callback == "frame") DestroyNow(&object);
  };
  object.SetActive(true);
  EXPECT_THAT(Probe::Take(), ElementsAre("a created"));
  object.SetActive(true);
  const Ref<Probe> reference = &a;
  world.Frames(2);
  EXPECT_THAT(Probe::Take(),
              ElementsAre("a enabled", "a started", "a frame", "a disabled", "a destroyed"));
  EXPECT_FALSE(reference);
  EXPECT_THROW(reference->SetNumber(1), MissingObject);
}

TEST_F(ComponentTest, AllOfABranchIsDisabledBeforeTheFirstOfItIsDestroyed) {
  auto& a = world.Add<Probe>("a");
  auto& b = SceneObject::Make("b", &a.GetTransform()).Add<Probe>();
  SceneObject::Make("c", &b.GetTransform()).Add<Probe>();
  Probe::Take();
  DestroyNow(&a.Owner());
  EXPECT_THAT(Probe::Take(), ElementsAre("a disabled", "b disabled", "c disabled",  //
                                         "a destroyed", "b destroyed", "c destroyed"));
}

TEST_F(ComponentTest, WhoeverEndsFindsThoseThatAreLeft) {
  auto& a = world.Add<Probe>("a");
  auto& b = a.Owner().Add<Probe>();
  std::size_t left = 0;
  // Runs for both of b's last callbacks and keeps the later result: when b is destroyed, the
  // component added before it is gone and b finds itself alone.
  b.then = [&](const std::string&) { left = b.Owner().GetAll<Probe>().size(); };
  DestroyNow(&a.Owner());
  EXPECT_EQ(left, 1);
}

TEST_F(ComponentTest, AFailureEndsOneCallAndTheFrameGoesOn) {
  auto& a = world.Add<Probe>("a");
  world.Add<Probe>("b");
  world.Frames();
  a.then = [](const std::string&) { throw std::runtime_error("broken"); };
  Probe::Take();
  world.Frames();
  EXPECT_THAT(Probe::Take(), ElementsAre("a frame", "b frame"));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("a (Probe): broken")));
}

TEST_F(ComponentTest, TypesWithALowerOrderNumberGoFirst) {
  struct Early : Probe {};
  Types::Add<Early>().Order(-1);
  // Holds the callbacks back until Finish, so that the order number decides and not the order of
  // adding.
  Building building;
  world.Add<Probe>("late");
  world.Add<Early>("early");
  EXPECT_THAT(Probe::Take(), IsEmpty()) << "callbacks wait for the whole";
  building.Finish();
  world.Frames();
  EXPECT_THAT(Probe::Take(),
              ElementsAre("early created", "early enabled", "late created", "late enabled",
                          "early started", "late started", "early frame", "late frame"));
}

struct Walker : Component {
  int steps = 0;
  // A use count of 1 means that the component alone holds it and no coroutine is left.
  std::shared_ptr<int> held = std::make_shared<int>();
  RunningRoutine kept;

  Routine Walk(std::shared_ptr<int>) {
    for (;;) {
      ++steps;
      co_await NextFrame();
    }
  }
  Routine Nested(std::shared_ptr<int> object) {
    co_await Delay(1);
    co_await Walk(std::move(object));
  }
  Routine Fails() {
    co_await NextFrame();
    throw std::runtime_error("tired");
  }
  void Step() { ++steps; }
};

TEST_F(ComponentTest, RoutinesEndWithTheActivityOfTheirObjectAndReleaseWhatTheyHold) {
  auto& walker = world.Add<Walker>();
  auto running = walker.StartRoutine(walker.Walk(walker.held));
  EXPECT_EQ(walker.steps, 1) << "it runs at once up to its first wait";
  world.Frames(2);
  // Switching off the component doesn't stop its routine, switching off the object does. The steps
  // are one at the start, two in the frames before and one in the frame after, so 4.
  walker.SetEnabled(false);
  world.Frames();
  EXPECT_EQ(walker.steps, 4);
  walker.Owner().SetActive(false);
  EXPECT_FALSE(running.IsRunning());
  EXPECT_EQ(walker.held.use_count(), 1);

  EXPECT_FALSE(walker.StartRoutine(walker.Walk(walker.held)).IsRunning());
  EXPECT_EQ(walker.held.use_count(), 1);
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("inactive object")));
}

TEST_F(ComponentTest, ItsOwnRoutinesHandleDoesNotKeepAComponent) {
  auto& walker = world.Add<Walker>();
  walker.kept = walker.StartRoutine(walker.Walk(nullptr));
  // The Walker has the sole owning pointer, so this expires only if the Walker itself is freed
  // although it keeps the handle.
  const std::weak_ptr<int> held = walker.held;
  DestroyNow(&walker);
  EXPECT_TRUE(held.expired());
}

TEST_F(ComponentTest, ANestedRoutineDiesWithTheOuterAndAFailureIsWrittenOnce) {
  auto& walker = world.Add<Walker>("w");
  auto running = walker.StartRoutine(walker.Nested(walker.held));
  world.Seconds(2);
  // The first second goes into the delay; the bound is loose, so the exact frame where walking
  // begins doesn't matter.
  EXPECT_GT(walker.steps, 30);
  running.Stop();
  EXPECT_EQ(walker.held.use_count(), 1);
  const auto failing = walker.StartRoutine(walker.Fails());
  world.Frames(2);
  EXPECT_FALSE(failing.IsRunning());
  EXPECT_THAT(world.lines.Texts(), ElementsAre("A routine failed of w (Walker): tired"));
}

TEST_F(ComponentTest, DelayedCallsAreCancelledByMethodAndDroppedWithTheComponent) {
  auto& walker = world.Add<Walker>();
  walker.CallLater(&Walker::Step, 0.5);
  walker.CallLater(&Walker::Step, 1.5);
  world.Seconds(1);
  EXPECT_EQ(walker.steps, 1);
  walker.CancelCalls(&Walker::Step);
  world.Seconds(1);
  EXPECT_EQ(walker.steps, 1);
  walker.CallLater(&Walker::Step, 0.5);
  // The call due in half a second is still pending here. Nothing is expected afterwards but that
  // time passes without reaching the destroyed component.
  DestroyNow(&walker);
  world.Seconds(1);
}

}  // namespace
}  // namespace engine
