/*
 * Tests the small motion components: those that look at something, spin, follow, scroll, scale,
 * spawn and mark players. Each test adds components to a fresh world, lets a fixed time or number
 * of frames pass and compares the transforms with values worked out by hand. Frames of a quarter
 * second keep those sums simple. Events are gathered as text, which also shows when one was not
 * raised.
 */
#include "ui/motion/tests/MotionTest.h"

#include "engine/physics/BoxCollider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/view/MeshRenderer.h"
#include "ui/motion/Movers.h"
#include "ui/motion/OnTriggerPlayerTracker.h"
#include "ui/motion/Rotations.h"
#include "ui/motion/Scaling.h"
#include "ui/motion/Spawners.h"

namespace zevrin::ui::motion {
namespace {

using namespace engine;
using testing::ElementsAre;
using Motion = MotionTest;

// Finds active objects at the top of the scene, so sleeping templates don't count, but a template
// that is awake does.
std::vector<Transform*> Named(const std::string& name) {
  std::vector<Transform*> found;
  for (const SceneObject* root : Scenes::Active().Roots()) {
    if (root->name == name && root->IsActive()) found.push_back(&root->GetTransform());
  }
  return found;
}

TEST_F(Motion, OnlyOneKindOfLookerLeavesAHiddenTargetForTheCamera) {
  MainCamera({5, 0, 0});
  auto& hidden = Place({0, 0, -5});
  hidden.Owner().SetActive(false);
  auto& following = world.Add<TargetLookRotation>();
  auto& faithful = world.Add<utility::TargetLookRotation>();
  const auto& lost = world.Add<utility::TargetLookRotation>("Lost");
  following.target = faithful.target = &hidden;
  faithful.findMainCamera = true;
  following.ToggleLookAway();
  world.Frames(3);
  // The camera is at x 5, and looking away from it gives -1. The other looker keeps facing its
  // hidden target, even though it may look for the camera.
  EXPECT_THAT(following.GetTransform().Forward(), IsAt(-1, 0, 0));
  EXPECT_THAT(faithful.GetTransform().Forward(), IsAt(0, 0, -1));
  EXPECT_FALSE(lost.IsEnabled());
  EXPECT_THAT(Warnings(), ElementsAre("Lost (TargetLookRotation) lost target. Disabled"));
}

TEST_F(Motion, ALookerCanFollowSoftly) {
  auto& soft = world.Add<TargetLookRotation>();
  soft.target = &Place({5, 0, 0});
  soft.useLerp = true;
  world.Frames(1, 0.25);
  // A full turn would be 90 degrees; one frame covers about a quarter of it.
  EXPECT_NEAR(soft.GetTransform().Angles().y, 22, 1);
}

TEST_F(Motion, SpinnersTurnAboutTheirAxesAtTheirSpeeds) {
  // The object starts tilted, so that its own upright axis differs from the world's: tilt *
  // quarter is a turn about its own, quarter * tilt about the world's.
  const Quaternion tilt = Quaternion::Euler(0, 0, 90), quarter = Quaternion::Euler(0, 90, 0);
  // Four frames of 0.25 make one second, hence a quarter turn at 90 degrees a second. RectRotator
  // goes from 90 by 400 to 490, which is 130. The constant step ignores the real frames: 4 times
  // 0.01666 times 90 degrees.
  const std::pair<std::string, Quaternion> cases[] = {
      {R"("RotationBehaviour", "rotationSpeed": [0, 90, 0])", tilt * quarter},
      {R"("RotateBehaviour", "RotationAmount": [0, 90, 0])", tilt * quarter},
      {R"("TopFoldout", "RotationSpeed": 90)", tilt * quarter},
      {R"("RectRotator")", Quaternion::Euler(0, 0, 130)},
      {R"("FixedRotation", "eulerAngles": [0, 90, 0])", quarter},
      {R"("ConstantRotation")", quarter * tilt},
      {R"("ConstantRotation", "space": "Self", "updateType": "SmoothDeltaTime")", tilt * quarter},
      {R"("ConstantRotation", "updateType": 3)", Quaternion::Euler(0, 4 * 1.4994f, 0) * tilt}};
  for (const auto& [spinner, rotation] : cases) {
    // Each case begins with the type's name and may add fields; the end of the text closes both
    // brackets.
    const auto& object = Build(
        R"({"name": "Top", "rotation": [0, 0, 90], "components": [{"type": )" + spinner + "}]}");
    world.Frames(4, 0.25);
    EXPECT_LT(Angle(object.GetTransform().Rotation(), rotation), 0.1f) << spinner;
  }
}

TEST_F(Motion, ARotatorGoesOnWithoutPause) {
  auto& rotator = world.Add<Rotator>();
  rotator.speed = 4;
  world.Seconds(5);
  // A turn takes 4 seconds, so 5 seconds to the left make -450 degrees, which is 270.
  EXPECT_NEAR(rotator.GetTransform().Angles().y, 270, 3);
}

TEST_F(Motion, ASpinnerReturnsToItsVeryFirstRotation) {
  auto& spinner = world.Add<RotateBehaviour>();
  spinner.RotateY(30);
  spinner.SetEnabled(false);
  // It is enabled again while turned by 30 degrees; that rotation must not become the one to
  // return to.
  spinner.SetEnabled(true);
  spinner.resetOnDisable = true;
  spinner.SetEnabled(false);
  EXPECT_THAT(spinner.GetTransform().Forward(), IsAt(0, 0, 1));
}

TEST_F(Motion, AFollowerKeepsToItsAxis) {
  auto& follower = world.Add<PositionConstraintOnAxis>();
  follower.sourceTransform = &Place({1, 2, 3});
  // An axis of no length leaves the follower at the origin. One of length 2 still gives the
  // source's y of 2, so its length doesn't scale the result.
  for (const float length : {0.f, 2.f}) {
    follower.axis = {0, length, 0};
    world.Frames();
    EXPECT_THAT(follower.GetTransform().Position(), IsAt(0, length, 0));
  }
}

TEST_F(Motion, APictureScrollsOnOneObjectAlone) {
  const std::unique_ptr<Material, Expiring> shared(new Material);
  shared->textureOffset = {0, 0.5f};
  auto& renderer = world.Add<MeshRenderer>();
  renderer.sharedMaterials = {shared.get()};
  renderer.Owner().Add<ScrollTexture>();
  world.Frames(1, 0.25);
  // The scrolled x is new, while y is carried over from the shared material, which itself stays as
  // it was.
  EXPECT_EQ(renderer.OwnMaterial().textureOffset, (Vector2{0.25f, 0.5f}));
  EXPECT_EQ(shared->textureOffset.x, 0);
}

TEST_F(Motion, GrowthThatIsCutShortLeavesTheFullSize) {
  auto& curve = world.Add<ScaleBehaviour>();
  auto& bounce = world.Add<LeanTweenScaleBehaviour>();
  Listen(curve.onScaleFinish);
  Listen(bounce.onFinished);
  world.Seconds(0.25);
  EXPECT_NEAR(curve.GetTransform().LocalScale().x, 0.25f, 0.05f);
  // The bounce starts as 7.5625 times the square of the time, which is 0.47 at 0.25; the linear
  // curve is just at 0.25.
  EXPECT_NEAR(bounce.GetTransform().LocalScale().x, 0.47f, 0.1f);
  curve.playOnEnable = false;
  curve.SetEnabled(false);
  curve.SetEnabled(true);
  bounce.SetEnabled(false);
  // Disabled, it must ignore the call, so this callback would be a failure.
  bounce.PlayInReverse([] { ADD_FAILURE(); });
  world.Seconds(2);
  EXPECT_EQ(curve.GetTransform().LocalScale(), Vector3::one);
  EXPECT_EQ(bounce.GetTransform().LocalScale(), Vector3::one);
  EXPECT_EQ(Heard(), "");
  curve.Play();
  world.Seconds(1.1);
  EXPECT_EQ(curve.GetTransform().LocalScale(), Vector3::one);
  // The listener has no label, so a single space means that the event was raised once, by the
  // growth that ran to its end.
  EXPECT_EQ(Heard(), " ");
}

TEST_F(Motion, PoppingInAndOutIsToldAtItsEnd) {
  // It is made asleep so that playOnEnable can be cleared before the first enabling.
  auto& pop = Asleep<LeanTweenScaleBehaviour>();
  pop.playOnEnable = false;
  Listen(pop.onFinished, "done");
  pop.Owner().SetActive(true);
  pop.PlayInAndOut(2);
  // Growing takes 1 second and the stay 2, so at 2.9 it is still full; shrinking is over at 4,
  // before the second look at 4.2.
  world.Seconds(2.9);
  EXPECT_EQ(pop.GetTransform().LocalScale(), Vector3::one);
  EXPECT_EQ(Heard(), "");
  world.Seconds(1.3);
  EXPECT_EQ(pop.GetTransform().LocalScale(), Vector3::zero);
  EXPECT_EQ(Heard(), "done ");
}

TEST_F(Motion, TheOldestCopyComesBackAndALostOneIsReplaced) {
  auto& spawner = world.Add<ObjectSpawner>();
  spawner.prefab = &Place({}, "Ball").Owner();
  spawner.maxInstances = 2;
  for (const float x : {1.f, 2.f, 3.f}) {
    spawner.GetTransform().SetPosition({x, 0, 0});
    // Two frames make up the cooldown of 0.5, so each round spawns once.
    world.Frames(2, 0.25);
  }
  const auto balls = Named("Ball");
  // The template and two copies. The third round has moved the first copy from x 1 to 3.
  ASSERT_EQ(balls.size(), 3u);
  EXPECT_EQ(balls[1]->Position().x, 3);
  EXPECT_EQ(balls[2]->Position().x, 2);
  DestroyNow(&balls[2]->Owner());
  world.Frames(2, 0.25);
  EXPECT_EQ(Named("Ball").size(), 3u);
}

TEST_F(Motion, CopiesFillASquareAndStartOver) {
  auto& spawner = world.Add<TestSpawner>();
  spawner.prefab = &Place({}, "Ball").Owner();
  spawner.targetTransform = &Place({0, 1, 0});
  spawner.rowWidth = 3;
  spawner.spawnAmound = 10;
  spawner.SpawnNext();
  const auto balls = Named("Ball");
  ASSERT_EQ(balls.size(), 11u);
  // The template is ball 0, so ball 6 is copy number 5: 5 % 3 is 2 and 5 / 3 is 1, raised by the
  // target's height of 1. Ball 10 is number 9, which starts over after the 9 places.
  EXPECT_THAT(balls[6]->Position(), IsAt(2, 1, 1));
  EXPECT_THAT(balls[10]->Position(), IsAt(0, 1, 0));
}

TEST_F(Motion, EachPlayerInAnAreaHasOneHighlight) {
  auto& tracker = world.Add<OnTriggerPlayerTracker>();
  tracker.Owner().Add<BoxCollider>().SetTrigger(true);
  tracker.highlightPrefab = &Asleep<MeshRenderer>("Glow").Owner();
  const auto enter = [&](const char* tag, float x) -> Transform& {
    SceneObject& object = Place({x, 0, 0}).Owner();
    object.tag = tag;
    object.Add<Rigidbody>().isKinematic = true;
    object.Add<BoxCollider>();
    // With two colliders a player enters the trigger twice but must be highlighted once.
    object.Add<BoxCollider>();
    world.Frames(4);
    return object.GetTransform();
  };
  Transform &ann = enter("Player", -0.3f), &bob = enter("Player", 0.3f);
  enter("Crate", 0);
  ASSERT_EQ(Named("Glow").size(), 2u);
  EXPECT_EQ(Named("Glow")[0]->Owner().Get<MeshRenderer>()->OwnMaterial().colors["_Color"],
            tracker.highlightColor);

  ann.SetPosition({9, 0, 0});
  world.Frames(4);
  ASSERT_EQ(Named("Glow").size(), 1u);
  // The first highlight now has to serve bob, as ann has left.
  EXPECT_EQ(Named("Glow")[0]->Position(), bob.Position());
  // A destroyed player must be forgotten along with its highlight, within one frame.
  DestroyNow(&bob.Owner());
  world.Frames();
  EXPECT_TRUE(tracker.playersInTrigger.empty());
  EXPECT_TRUE(Named("Glow").empty());
}

}  // namespace
}  // namespace zevrin::ui::motion
