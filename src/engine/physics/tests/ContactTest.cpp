/*
 * Steps a small world and checks what trigger and contact listeners are told, in which order and
 * how often. Named() gives a collider's object a name and a Diary, which writes a line when
 * something begins or ends and merely counts the steps in between. A test moves things, calls
 * Step() and compares the lines. The hooks let it act from inside a callback, where it moves or
 * destroys the very objects that are being told of.
 */
#include "engine/physics/Contacts.h"

#include "engine/physics/CharacterMover.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

/// Writes down what it is told.
class Diary : public Component, public TriggerListener, public ContactListener {
 public:
  // Leaves the list empty, so that an expectation sees just what came since the one before.
  std::vector<std::string> Take() { return std::exchange(lines, {}); }

  void WhenTriggerEntered(Collider& other) override {
    Note("enter", other);
    // The line is written first, so it stands even if the hook moves the other away.
    if (onEntered) onEntered();
  }
  void EachStepInTrigger(Collider& other) override {
    // Counted before the hook runs: in its second call the hook already reads 2.
    ++steps;
    if (then) then(other);
  }
  void WhenTriggerLeft(Collider& other) override { Note("leave", other); }

  void WhenContactBegan(const Contact& contact) override {
    Note("touch", *contact.collider);
    // A later contact replaces an earlier one, so this holds the one that began last.
    first = contact;
  }
  void EachStepInContact(const Contact& contact) override {
    ++steps;
    if (then) then(*contact.collider);
  }
  void WhenContactEnded(const Contact& contact) override { Note("part", *contact.collider); }

  std::vector<std::string> lines;
  std::function<void()> onEntered;
  std::function<void(Collider&)> then;
  Contact first;
  int steps = 0;

 private:
  void Note(const std::string& what, const Collider& other) {
    lines.push_back(what + " " + other.Owner().name);
  }
};

struct ContactTest : PhysicsTest {
  template <class T>
  static Diary& Named(T& collider, const std::string& name) {
    collider.Owner().name = name;
    return collider.Owner().template Add<Diary>();
  }
  // A frame of 0.02 s makes one physics step. The exact counts below depend on it.
  void Step(int count = 1) { world.Frames(count, 0.02); }
};

TEST_F(ContactTest, BothSidesHearOfATriggerAndTheFloorInItDoesNotCount) {
  Floor();
  // Reaches from -2 to 2, so the floor, whose top is at 0, lies partly in it.
  auto& zone = Box({}, {4, 4, 4});
  zone.SetTrigger(true);
  auto& ofZone = Named(zone, "zone");
  auto& guest = Ball({10, 1, 0});
  auto& ofGuest = Named(guest, "guest");
  Body(guest).isKinematic = true;
  Step();
  EXPECT_THAT(ofZone.Take(), IsEmpty());
  guest.GetTransform().SetPosition({1, 1, 0});
  ofZone.SetEnabled(false);  // it hears all the same
  Step(3);
  EXPECT_THAT(ofZone.Take(), ElementsAre("enter guest"));
  EXPECT_THAT(ofGuest.Take(), ElementsAre("enter zone"));
  // Of the three steps the first tells of the entering and the other two of the staying.
  EXPECT_EQ(ofZone.steps, 2);
  // A collider that is switched off inside counts as one that has left.
  guest.SetEnabled(false);
  Step(2);
  EXPECT_THAT(ofZone.Take(), ElementsAre("leave guest"));
}

TEST_F(ContactTest, WhoGoesThroughATriggerBetweenTwoStepsHasBeenInIt) {
  const auto line = [&](float z, const std::string& name) -> Diary& {
    // From 0.1 before z to 0.1 behind it, thin enough to be passed between two steps.
    auto& box = Box({0, 1, z}, {4, 4, 0.2f});
    box.SetTrigger(true);
    return Named(box, name);
  };
  auto& first = line(0, "first");
  auto& second = line(2, "second");
  auto& guest = At<CapsuleCollider>({0, 0, -1});
  guest.SetRadius(0.3f);
  auto& ofGuest = Named(guest, "guest");
  auto& mover = guest.Owner().Add<CharacterMover>();
  mover.isInWalkMode = false;
  const auto put = [&](float z) { guest.GetTransform().SetPosition({0, 0, z}); };
  Step();

  // From -1 by way of 0 to 1 before any step. With its radius of 0.3 the guest then reaches from
  // 0.7 to 1.3 and touches neither line, so the position at the step alone couldn't tell that he
  // was in the first.
  mover.Move({0, 0, 1});
  mover.Move({0, 0, 1});
  Step(2);
  EXPECT_THAT(first.Take(), ElementsAre("enter guest", "leave guest"));
  EXPECT_THAT(ofGuest.Take(), ElementsAre("enter first", "leave first"));

  put(-2);
  Step();
  // Jumps over both lines, but a position that is set isn't a way that was gone.
  put(4);
  Step();
  mover.Move({0, 0, -5});
  // The move before went from 4 to -1 through both lines. Setting the position drops that way,
  // too.
  put(6);
  mover.Move({0, 0, 1});
  Step(2);
  EXPECT_THAT(ofGuest.Take(), IsEmpty()) << "he was put there";

  put(-1);
  Step();
  first.onEntered = [&] { put(10); };
  // From -1 to 3 through both lines. The hook takes him to 10 at the first.
  mover.Move({0, 0, 4});
  Step(2);
  EXPECT_THAT(first.Take(), ElementsAre("enter guest", "leave guest"));
  EXPECT_THAT(second.Take(), IsEmpty()) << "a portal has taken him before he came there";
}

TEST_F(ContactTest, ADynamicBodyStaysInATriggerWhileItSleeps) {
  Floor();
  auto& zone = Box({}, {4, 4, 4});
  zone.SetTrigger(true);
  auto& diary = Named(zone, "zone");
  Named(Ball({0, 1, 0}), "ball").Owner().Add<Rigidbody>();
  Step(500);
  EXPECT_THAT(diary.Take(), ElementsAre("enter ball"));
  // One step to enter and 499 to stay, the ones in which the ball sleeps included.
  EXPECT_EQ(diary.steps, 499);
}

TEST_F(ContactTest, CallbacksMayDestroyWhomTheyAreToldOf) {
  auto& zone = Box({}, {4, 4, 4});
  zone.SetTrigger(true);
  auto& diary = Named(zone, "zone");
  for (const char* name : {"a", "b"}) {
    auto& ball = Ball({});
    Named(ball, name);
    Body(ball).isKinematic = true;
  }
  // Both balls enter in the first step. In the second, one call destroys a ball, and the next
  // destroys the other ball and the zone itself.
  diary.then = [&](Collider& other) {
    DestroyNow(&other.Owner());
    if (diary.steps == 2) DestroyNow(&zone.Owner());
  };
  Step(3);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
  EXPECT_THAT(Physics::OverlapSphere({}, 1), IsEmpty());
}

TEST_F(ContactTest, ContactsMayDestroyBothSidesToo) {
  auto& diary = Named(Floor(), "floor");
  // Its top is at 0 like the floor's, so the three boxes stand on both at once.
  auto& other = Named(Box({0, -0.5f, 0}, {8, 1, 8}), "other");
  for (const float x : {-2.f, 0.f, 2.f}) Body(Box({x, 0.5f, 0}));
  int calls = 0;
  diary.then = other.then = [&](Collider& box) {
    DestroyNow(&box.Owner());
    // From here on the floor alone is left to tell of the last box.
    if (++calls == 2) DestroyNow(&other.Owner());
  };
  Step(5);
  EXPECT_EQ(calls, 3) << "each box once, by the first that is told";
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(ContactTest, TellsWhatTheOtherGave) {
  auto& ofFloor = Named(Floor(), "floor");
  auto& ball = Ball({0, 5, 0});
  auto& ofBall = Named(ball, "ball");
  auto& body = Body(ball);
  body.mass = 2;
  world.Seconds(2);
  EXPECT_THAT(ofBall.Take(), ElementsAre("touch floor"));
  ASSERT_FALSE(ofBall.first.points.empty());
  EXPECT_THAT(ofBall.first.points[0].normal, IsNear(Vector3::up, 1e-3f));
  EXPECT_THAT(ofBall.first.points[0].position, IsNear(Vector3::zero, 0.1f));
  EXPECT_EQ(&ofBall.first.Object(), &ofFloor.Owner());
  // Its lowest point falls 4.5, which gives about 9.4 m/s; stopping 2 kg takes an impulse of about
  // 18.8.
  EXPECT_NEAR(ofBall.first.impulse.y, 2 * std::sqrt(2 * 9.81f * 4.5f), 1);
  EXPECT_EQ(ofFloor.first.body, &body);
  EXPECT_NEAR(ofFloor.first.impulse.y, -ofBall.first.impulse.y, 1e-3f);
  body.SetVelocity({0, 5, 0});
  world.Seconds(0.2);
  EXPECT_THAT(ofBall.Take(), ElementsAre("part floor"));
}

TEST_F(ContactTest, AKinematicBodyTouchesWhatItStandsAt) {
  auto& pad = Named(Floor(), "pad");
  // The gap of 0.01 below it still counts as touching; the 0.1 further down doesn't.
  auto& pawn = Box({0, 0.51f, 0});
  Named(pawn, "pawn");
  Body(pawn).isKinematic = true;
  Step(2);
  EXPECT_THAT(pad.Take(), ElementsAre("touch pawn"));
  // Normals point to the side that is told: down for the pad here, up for the ball above.
  EXPECT_THAT(pad.first.points[0].normal, IsNear(Vector3{0, -1, 0}, 1e-3f));
  pawn.GetTransform().SetPosition({0, 0.6f, 0});
  Step();
  EXPECT_THAT(pad.Take(), ElementsAre("part pawn"));
}

TEST_F(ContactTest, TheObjectOfABodyHearsOfAllItsParts) {
  Floor().Owner().name = "floor";
  auto& hull = Ball({0, 3, 0});
  auto& diary = Named(hull, "hull");
  Body(hull);
  // Reaches from 1.5 to 2.5, below the hull, and so meets the floor first. It has no body of its
  // own: the contact belongs to the hull's.
  auto& keel = Box({0, 2, 0}, {0.2f, 1, 0.2f});
  auto& ofKeel = Named(keel, "keel");
  keel.GetTransform().SetParent(&hull.GetTransform());
  world.Seconds(1);
  EXPECT_THAT(diary.Take(), ElementsAre("touch floor"));
  EXPECT_THAT(ofKeel.Take(), ElementsAre("touch floor"));
}

}  // namespace
}  // namespace engine
