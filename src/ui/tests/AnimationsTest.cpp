/*
 * Plays the animations of the user interface in a test world and reads what became of a scale, a
 * place, an angle or a colour. A test fills in the fields or a settings asset, starts the
 * animation and then drives the clock itself with Seconds, Frames or Until. Many readings are
 * taken halfway, where a wrong delay, direction or curve shows at once.
 */
#include "ui/Animations.h"

#include "engine/loop/Clock.h"
#include "engine/ui/Label.h"
#include "engine/ui/tests/UiTest.h"

namespace zevrin::ui {
namespace {

using namespace engine;

struct Animations : UiTest {
  ScaleAnimation& Scaling(Ref<ScaleAnimationSettings> settings) {
    auto& scale = world.Add<ScaleAnimation>();
    scale.animatingObj = &scale.GetTransform();
    scale.settings = settings;
    return scale;
  }
  static ScaleAnimationSettings& Growing() {
    auto& settings = Assets::Make<ScaleAnimationSettings>("Growing");
    settings.ScaleFrom = Vector3::one;
    settings.ScaleTo = Vector3::one * 3;
    settings.Time = 1;
    return settings;
  }
};

TEST_F(Animations, AFadeWaitsRunsRestsAndStartsOver) {
  auto& fade = Put<FadeInOutAnimationUI>();
  fade.animatingObj = fade.Owner().Get<Image>();
  fade.alphaFromTo = {0.2f, 1};
  fade.time = 1;
  fade.animDelay = 1;
  fade.isLoop = true;
  fade.AddDelay(1);
  fade.Play();
  // The readings fall at 0.9, 1.5, 3.8 and 4.5 seconds: in the first delay, halfway through a fade
  // (0.2 + 0.8 / 2 = 0.6), in the rest, and halfway through a fade of the next round.
  for (const auto& [seconds, alpha] : {std::pair{0.9, 0.2}, {0.6, 0.6}, {2.3, 0.2}, {0.7, 0.6}}) {
    world.Seconds(seconds);
    EXPECT_NEAR(fade.animatingObj->color.a, alpha, 0.06);
  }
  // Stopping leaves the alpha where it is; it neither runs on nor jumps to an end.
  fade.Stop();
  world.Seconds(0.3);
  EXPECT_NEAR(fade.animatingObj->color.a, 0.6, 0.06);
  EXPECT_FALSE(fade.IsPlaying());
}

TEST_F(Animations, OneThatIgnoresTheTimeScaleEndsWhileTheGameStandsUnlessItMustWaitFirst) {
  auto &prompt = Scaling(&Growing()), &delayed = Scaling(&Growing());
  prompt.settings->IsIgnoreTimescale = delayed.settings->IsIgnoreTimescale = true;
  delayed.AddDelay(0.1f);
  // With the time scale at 0 the delay of 0.1 does not run out, even for an animation that ignores
  // the scale, so the delayed one stays at its first size.
  Clock::SetTimeScale(0);
  prompt.Play();
  delayed.Play();
  world.Frames(100);
  EXPECT_FALSE(prompt.IsPlaying());
  EXPECT_EQ(prompt.GetTransform().LocalScale().x, 3);
  EXPECT_EQ(delayed.GetTransform().LocalScale().x, 1);
}

TEST_F(Animations, ACallbackIsCalledOnceAndMayPlayAgainWithTheNext) {
  auto& scale = Scaling(&Growing());
  scale.settings->Time = 0;
  scale.settings->IsEndOnScaleTo = false;
  std::string calls;
  // The callback has to be taken out of the animation before it is called. Were it cleared
  // afterwards, the one set from inside it would be lost and "b" would be missing.
  scale.PlayWithCallback([&] {
    calls += 'a';
    scale.PlayWithCallback([&] { calls += 'b'; });
  });
  // The second run starts from within the end of the first, so this wait covers both.
  ASSERT_TRUE(world.Until([&] { return !scale.IsPlaying(); }));
  EXPECT_EQ(calls, "ab");
  scale.Play();
  world.Seconds(1);
  EXPECT_EQ(calls, "ab");
  // With IsEndOnScaleTo off, the object is back at ScaleFrom after the run.
  EXPECT_EQ(scale.GetTransform().LocalScale(), Vector3::one);

  scale.Play();
  scale.Owner().SetActive(false);
  // Playing on an inactive object is ignored without an error in the log.
  scale.Play();
  EXPECT_FALSE(scale.IsPlaying());
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), testing::IsEmpty());
}

TEST_F(Animations, AMoveCountsFromItsFirstPlaceAndKeepsItsCallback) {
  auto& move = world.Add<MoveAnimation>();
  move.GetTransform().SetPosition({10, 0, 0});
  move.IsClampFromStartPosition = true;
  // Both places are offsets from where the object stood: 10 + 1 = 11 and 10 + 3 = 13.
  move.SetPositions({1, 0, 0}, {3, 0, 0});
  move.time = 0.5f;
  int calls = 0;
  move.PlayWithCallback([&] { ++calls; });
  world.Seconds(1);
  // The second run counts from 10 again, not from the 13 where the first one ended, and Play puts
  // the object at its start without waiting for a frame. Unlike the scale's callback, this one
  // stays for later runs.
  move.Play();
  EXPECT_EQ(move.GetTransform().Position().x, 11);
  world.Seconds(1);
  EXPECT_EQ(move.GetTransform().Position().x, 13);
  EXPECT_EQ(calls, 2);
}

TEST_F(Animations, AMoveAlongAnAxisTakesTheObjectsOwn) {
  // Turned by 90 degrees about y, the object's own (0, 0, -1) points to (-1, 0, 0) in the world,
  // and a distance of 2 gives (-2, 0, 0). A direction of 0.5 leaves the object where it is.
  for (const auto& [direction, end] :
       {std::pair<Vector3, Vector3>{{0, 0, -1}, {-2, 0, 0}}, {{0.5f, 0, 0}, {}}}) {
    auto& move = world.Add<MoveDirectionAnimation>();
    move.obj = &move.GetTransform();
    move.obj->Turn({0, 90, 0});
    move.direction = direction;
    move.endDist = 2;
    move.time = 0.5f;
    move.isPlayOnStart = true;
    world.Seconds(1);
    EXPECT_LT(Distance(move.obj->Position(), end), 1e-4);
    EXPECT_THROW(move.Stop(), std::logic_error);
  }
}

TEST_F(Animations, AChaseEndsOnATargetThatMoves) {
  auto& chase = world.Add<MoveToTransformAnimation>();
  auto& target = SceneObject::Make("Target").GetTransform();
  chase.SetAnimatingObject(&chase.GetTransform());
  chase.SetSettings(&Assets::Make<MoveToTransformAnimationSettings>("Chase"));
  chase.settings->Time = 0.5f;
  chase.SetTarget(&target, {0, 1, 0});
  chase.Play();
  while (chase.IsPlaying()) {
    // The target moves before the frame, so nothing shifts it between the last step of the chase
    // and the check below.
    target.Move({1, 0, 0});
    world.Frames();
  }
  EXPECT_TRUE(Same(chase.GetTransform().Position(), target.Position() + Vector3::up));
}

TEST_F(Animations, ATurnFrom350To10GoesThroughZero) {
  auto& turn = world.Add<RotateAnimation>();
  turn.SetAnimatingObject(&turn.GetTransform());
  turn.SetSettings(&Assets::Make<RotateAnimationSettings>("Turn"));
  turn.settings->Time = 1;
  turn.SetAngles({0, 0, 350}, {0, 0, 10});
  turn.Play();
  world.Seconds(0.5);
  // The short way from 350 to 10 is 20 degrees, so halfway is 0, where plain interpolation would
  // give 180. DeltaAngle is needed because the angle may read just below 360.
  EXPECT_NEAR(DeltaAngle(0, turn.GetTransform().Angles().z), 0, 1);
  world.Seconds(1);
  EXPECT_NEAR(turn.GetTransform().Angles().z, 10, 0.01);
}

TEST_F(Animations, AShakeComesAgainUntilOneStopEndsIt) {
  auto& shake = world.Add<ShakeAnimation>();
  shake.target = &shake.GetTransform();
  shake.curve = AnimationCurve::Linear();
  shake.Play();
  // A second Play must not leave a second run behind, since one Stop has to end the shaking.
  shake.Play();
  for (const auto& [seconds, angle] : {std::pair{2.25, 5}, {1, 0}, {1.5, 5}}) {
    world.Seconds(seconds);
    EXPECT_NEAR(shake.target->Angles().z, angle, 1.5);
  }
  shake.Stop();
  world.Frames(3);
  EXPECT_EQ(shake.target->Angles().z, 0);
}

TEST_F(Animations, ALabelFloatsAwayFadesAndTakesItsParentAlong) {
  // A Ref turns empty when its object is destroyed, which lets the last line ask for it. The plain
  // reference to the label must not be used after that.
  const Ref parent = &SceneObject::Make("Points");
  auto& label = SceneObject::Make("Label", &parent->GetTransform()).Add<WorldLabel>();
  auto& away = label.Owner().Add<MoveAndFadeOutAnimation>();
  away.moveObj = &parent->GetTransform();
  away.positionAdd = {0, 4, 0};
  away.time = 1;
  away.isDestroyParent = true;
  away.Play();
  world.Seconds(0.25);
  EXPECT_NEAR(away.moveObj->Position().y, 1, 0.15);
  EXPECT_NEAR(label.color.a, 0.75, 0.05);
  world.Seconds(1);
  EXPECT_FALSE(parent);
}

}  // namespace
}  // namespace zevrin::ui
