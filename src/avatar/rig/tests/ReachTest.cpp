/*
 * Checks where the hands and the head go when components steer them through the animator's inverse
 * kinematics, and which target a trigger volume reports as the closest. The tests build a small
 * model from bare bones, add the component under test, let frames pass and then read either the
 * animator's goals or the bones themselves. Goals show what a component asks for, bones what the
 * solver made of it.
 */
#include "avatar/AnimatorStatesHandler.h"
#include "avatar/rig/BonePaths.h"
#include "avatar/rig/HandPlacement.h"
#include "avatar/rig/LookAt.h"
#include "avatar/rig/tests/RigTest.h"
#include "engine/ui/Camera.h"

namespace zevrin::avatar::rig {
namespace {

struct ReachTest : RigTest {
  // The single state has no clip, so the bones stay at rest unless a component moves them.
  ReachTest() {
    auto& controller = Assets::Make<AnimatorController>("Body");
    controller.layers = {{.inverseKinematics = true, .states = {{.name = "Stand"}}}};
    animator.SetController(&controller);
  }
  Transform& Bone(const char* name) { return *animator.Bone(name); }

  // Has to stay above animator, since members are initialised in the order of their declaration.
  SceneObject& model = MakeModel();
  Animator& animator = model.Add<Animator>();
};

TEST_F(ReachTest, HandsGoToANearWallAndLetGoSlowly) {
  model.Add<AnimatorStatesHandler>();
  model.Add<HumanoidHandPlacement>();
  // The wall's near face is at z = 0.8 - 0.5 = 0.3, and the hand's goal is expected 0.05 before
  // it, at 0.25.
  auto& wall = Box({0, 1, 0.8f}, {4, 4, 1});
  const auto hand = [&] { return animator.Goals().leftHand; };
  world.Frames(1, 0.1);
  EXPECT_FLOAT_EQ(hand().positionWeight, 0.5f);
  world.Frames(2, 0.1);
  EXPECT_THAT(hand().position, IsNear(Vector3{-0.25f, 0.9f, 0.25f}, 0.01));
  EXPECT_GT((hand().rotation * Vector3::forward).y, 0.9f) << "the fingers point up";

  // The face is now at 0.4, out of reach. The goal keeps its last place while its weight fades, so
  // the hand doesn't jump.
  wall.GetTransform().Move({0, 0, 0.1f});
  world.Frames(1, 0.1);
  EXPECT_FLOAT_EQ(hand().positionWeight, 0.5f);
  EXPECT_NEAR(hand().position.z, 0.25f, 0.01);
  // The wall is back where it held the hand before, so the tag alone explains why the weight goes
  // on falling, from 0.5 to 0.25.
  wall.GetTransform().Move({0, 0, -0.1f});
  wall.Owner().tag = "Player";
  world.Frames(1, 0.1);
  EXPECT_FLOAT_EQ(hand().positionWeight, 0.25f);
}

TEST_F(ReachTest, OnAWallFingersPointUpAndThumbsToEachOther) {
  for (const auto& [side, out] : {std::pair<std::string, float>{"Left", -1}, {"Right", 1}}) {
    Transform& hand = Bone((side + "Hand").c_str());
    // The knuckles lie in a row 0.1 m out from the wrist, at z = 0.03, 0.01, -0.01 and -0.03 from
    // index finger to little finger.
    float thumbwards = 0.03f;
    for (const char* finger : {"Index1", "Middle1", "Ring1", "Pinky1"}) {
      Make(side + "Hand" + finger, {0.1f * out, 0, thumbwards}, &hand);
      thumbwards -= 0.02f;
    }
  }
  model.Add<AnimatorStatesHandler>();
  model.Add<HumanoidHandPlacement>();
  Box({0, 1, 0.8f}, {4, 4, 1});
  world.Seconds(1);
  for (const std::string hand : {"LeftHand", "RightHand"}) {
    const auto knuckle = [&](const char* finger) {
      return FindPathOrChild(model.GetTransform(), hand + finger)->Position();
    };
    // With 0.1 m from wrist to knuckle, 0.09 m of height leaves little room for a tilt.
    EXPECT_GT(knuckle("Middle1").y, Bone(hand.c_str()).Position().y + 0.09f);
    // Index and little finger are 0.06 m apart, so the row must lie nearly level, with the index
    // finger nearer to the middle. Absolute values let one check serve both hands.
    EXPECT_LT(std::abs(knuckle("Index1").x), std::abs(knuckle("Pinky1").x) - 0.05f);
  }
}

TEST_F(ReachTest, HandsArePinnedWhileItIsOn) {
  // Taken before anything pins the hand, to compare with once its target is gone.
  const Vector3 rest = Bone("RightHand").Position();
  auto& pins = model.Add<HumanoidTargetHandPlacement>();
  // The shoulder is at (-0.2, 1.4, 0) and the arm 0.5 m long, so a target about 0.32 m away can be
  // reached exactly.
  pins.leftHandTarget = &Make("Left", {-0.2f, 1.3f, 0.3f});
  pins.rightHandTarget = &Make("Right", {0.2f, 1.3f, 0.3f});
  world.Frames();
  EXPECT_THAT(Bone("LeftHand").Position(), IsNear(pins.leftHandTarget->Position(), 0.01));
  EXPECT_THAT(Bone("RightHand").Position(), IsNear(pins.rightHandTarget->Position(), 0.01));
  pins.rightHandTarget = nullptr;
  world.Frames();
  EXPECT_THAT(Bone("LeftHand").Position(), IsNear(pins.leftHandTarget->Position(), 0.01));
  EXPECT_THAT(Bone("RightHand").Position(), IsNear(rest, 0.01));
  pins.SetEnabled(false);
  world.Frames();
  EXPECT_GT(Distance(Bone("LeftHand").Position(), pins.leftHandTarget->Position()), 0.1);
}

TEST_F(ReachTest, TheHeadFollowsATargetWithinItsLimits) {
  auto& look = model.Add<HumanoidLookAt>();
  Transform& target = Make("Bird", {2, 1.6f, 2});
  look.SetLookAtTarget(&target);
  world.Seconds(4);
  EXPECT_GT(Bone("Head").Forward().x, 0.3f);
  // Both places are about 8.5 degrees off straight behind, one on each side, yet the head is
  // expected to give up on the left one and to follow the right one. The flag doubles as the
  // expected weight, 0 or 1.
  for (const auto& [x, isLooking] : {std::pair{-0.3f, false}, {0.3f, true}}) {
    target.SetPosition({x, 1.6f, -2});
    world.Seconds(4);
    EXPECT_NEAR(animator.Goals().look.weight, isLooking, 0.05) << x;
  }
  look.ResetLookAtTarget();
  world.Seconds(4);
  EXPECT_NEAR(Bone("Head").Forward().z, 1, 0.001);
}

TEST_F(ReachTest, WithoutAHeadNothingLooks) {
  // The bone goes before the component comes, which then has to switch itself off.
  DestroyNow(&FindPathOrChild(model.GetTransform(), "Head")->Owner());
  auto& look = model.Add<HumanoidLookAt>();
  world.Frames();
  EXPECT_FALSE(look.IsEnabled());
}

TEST_F(ReachTest, TheModelLooksAgainstTheCamera) {
  auto& camera = world.Add<Camera>();
  camera.Owner().tag = "MainCamera";
  // The camera now looks along +x, so a model that faces it looks along -x.
  camera.GetTransform().Turn({0, 90, 0});
  auto& states = model.Add<AnimatorStatesHandler>();
  model.Add<LookToCamera>();
  world.Frames();
  EXPECT_THAT(states.LookDirOnGround(), IsNear(-Vector3::right, 0.01));
}

// Keeps the last name it was told and counts the losses; a null target is written down as
// "nobody".
struct Watcher : Component {
  void Closest(Ref<Transform> target) { closest = target ? target->Owner().name : "nobody"; }
  void Lost() { ++losses; }
  std::string closest;
  int losses = 0;
};

TEST_F(RigTest, ATriggerKnowsTheClosestOfWhatIsInIt) {
  auto& volume = Ball({}, 5);
  volume.SetTrigger(true);
  auto& trigger = volume.Owner().Add<LookAtTrigger>();
  auto& watcher = world.Add<Watcher>();
  trigger.onClosestTargetChanged.Add(&watcher, &Watcher::Closest);
  trigger.onLostAllTargets.Add(&watcher, &Watcher::Lost);
  // The target sits on a child of the ball, so the name reported is the child's, while the
  // returned object is the ball that carries it. A kinematic body keeps the ball from falling, and
  // three frames give physics time to report the contact.
  const auto enter = [&](const char* name, float x) -> SceneObject& {
    auto& ball = Ball({x, 0, 0});
    Body(ball).isKinematic = true;
    Make(name, {}, &ball.GetTransform()).Owner().Add<LookAtTarget>();
    world.Frames(3);
    return ball.Owner();
  };
  SceneObject& ann = enter("Ann", 3);
  // Bob is as far away as Ann, and a tie doesn't take the place from her.
  SceneObject& bob = enter("Bob", -3);
  EXPECT_EQ(watcher.closest, "Ann");
  SceneObject& cy = enter("Cy", 1);
  EXPECT_EQ(watcher.closest, "Cy");
  DestroyNow(&cy);
  // Read before another frame runs, so the destroyed target must already be left out. The latest
  // goes by order of entry, which makes it Bob and not Ann.
  EXPECT_EQ(trigger.GetLatestTarget()->Owner().name, "Bob");
  // Being switched off counts as leaving, though the ball hasn't moved.
  ann.SetActive(false);
  world.Frames(3);
  EXPECT_EQ(watcher.closest, "Bob");
  EXPECT_EQ(watcher.losses, 0);
  bob.GetTransform().Move({-10, 0, 0});
  world.Frames(3);
  EXPECT_EQ(watcher.closest, "nobody");
  EXPECT_EQ(watcher.losses, 1);
  // Destroying the last target counts as a loss just as moving out does.
  DestroyNow(&enter("Dan", 1));
  world.Frames();
  EXPECT_EQ(watcher.closest, "nobody");
  EXPECT_EQ(watcher.losses, 2);
}

}  // namespace
}  // namespace zevrin::avatar::rig
