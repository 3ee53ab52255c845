/*
 * Plays small scenes with the effect components in them and checks where objects, lights and
 * cameras' surroundings end up after a number of frames. A test sets up its objects through the
 * fixture's world and Place(), lets time pass with Frames() or Seconds(), and compares the result
 * with worked-out positions. Effects that last just for the drawing can't be seen between frames,
 * so Witness runs a callback while a camera begins to draw. Log lines gathered in world.lines
 * serve as evidence where a component reports what it did.
 */
#include "engine/animation/ClipPlayer.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/TrailRenderer.h"
#include "world/effects/Props.h"
#include "world/effects/RenderTimeEffects.h"
#include "world/effects/SplineFollowers.h"
#include "world/effects/tests/EffectsTest.h"

namespace zevrin::world::effects {
namespace {

/// A camera that looks at things while the frame is drawn.
struct Witness : Component {
  std::function<void()> look;
  void Look() { look(); }
  void WhenEnabled() override {
    // The camera makes sure that there is a view to draw, without which the callback would have no
    // occasion to run.
    Owner().Add<Camera>();
    View::OnBeginCamera().Add(this, &Witness::Look);
  }
};

TEST_F(EffectsTest, WhatIsChangedForTheDrawingIsPutBackAlsoByTwoAtOnce) {
  Transform& prop = Place({1, 2, 3});
  for (const Color& color : {Color::red, Color::blue}) {
    // Two of each effect sit on the same object, so the second changes what the first has already
    // changed. Putting back must undo both, or the prop would drift and the fog keep a foreign
    // colour.
    prop.Owner().Add<Wobble>().scaleJitter = true;
    prop.Owner().Add<HDRFogOverride>().FogColor = color;
  }
  const Color ownFog = Atmosphere::Current().fog;
  Vector3 seen = prop.Position();
  float farthest = 0;
  world.Add<Witness>().look = [&] {
    // The exchange returns the position of the previous drawing and stores the present one, so
    // this is the step between two drawings: at most 0.035 units, which rules out jumps.
    EXPECT_LT(Distance(std::exchange(seen, prop.Position()), prop.Position()), 2.1 / 60);
    farthest = std::max(farthest, Distance(seen, {1, 2, 3}));
    // Blue was added last and wins over red.
    EXPECT_EQ(Atmosphere::Current().fog, Color::blue);
  };
  world.Seconds(20);
  // Proves that the prop did move in the drawings. Otherwise the checks below would also hold for
  // an effect that does nothing.
  EXPECT_THAT(farthest, testing::AllOf(testing::Gt(1), testing::Lt(10)));
  EXPECT_THAT(prop.Position(), IsAt(1, 2, 3));
  EXPECT_THAT(prop.LocalScale(), IsAt(1, 1, 1));
  EXPECT_EQ(Atmosphere::Current().fog, ownFog);
}

TEST_F(EffectsTest, ABeamReachesItsHitOnlyWhileItIsDrawn) {
  auto& beam = world.Add<WormLazerBeam>();
  beam.beamPivot = &Place({});
  beam.beamHitObj = &Place({0, 0, -7}).Owner();
  beam.beamMissObj = &Place({}).Owner();
  // Gives the state to return to: hit object off, miss object on. The drawing must turn both round
  // and then restore them.
  beam.beamHitObj->SetActive(false);
  beam.hitting = true;
  const auto state = [&] {
    return std::tuple{beam.beamPivot->LocalScale().y, beam.beamHitObj->IsActive(),
                      beam.beamMissObj->IsActive()};
  };
  decltype(state()) seen;
  world.Add<Witness>().look = [&] {
    seen = state();
    // Switching the beam off in the middle of the drawing must not keep it from restoring what it
    // changed.
    beam.SetEnabled(false);
  };
  world.Frames();
  // The pivot is stretched to 7, the distance from the origin to the hit object at z = -7.
  EXPECT_EQ(seen, std::tuple(7.f, true, false));
  EXPECT_EQ(state(), std::tuple(1.f, false, true));
}

TEST_F(EffectsTest, ConstraintsTurnAndPlaceTheirObjects) {
  auto& constraint = world.Add<TransformContraint>();
  constraint.pivot = &Place({});
  constraint.constraintA = &Place({8, 0, 0});
  constraint.constraintB = &Place({0, 8, 0});
  constraint.constraintB->SetLocalScale({5, 5, 5});
  // Half way between A and B is (4, 4, 0). The total and the position blend take 0.5 * 0.5 = 0.25
  // of the way there from the origin, which gives (1, 1, 0). For the scale, half way between 1 and
  // 5 is 3, and half of the way from 1 to 3 is 2.
  constraint.blendContraints = constraint.blendTotal = constraint.blendPosition = 0.5f;
  constraint.blendScale = 1;
  Transform &child = Place({}, &Place({})), &orphan = Place({});
  for (Transform* each : {&child, &orphan}) {
    auto& upright = each->Owner().Add<SimpleUpvector>();
    upright.upVectorGoal = constraint.constraintA;
    // Off and on again, so that enabling happens with the goal already set.
    upright.SetEnabled(false);
    upright.SetEnabled(true);
  }
  world.Frames();
  EXPECT_THAT(constraint.pivot->Position(), IsAt(1, 1, 0));
  EXPECT_THAT(constraint.pivot->LocalScale(), IsAt(2, 2, 2));
  EXPECT_THAT(child.Up(), IsAt(1, 0, 0));
  // Without a parent the object stays upright, though its goal is the same as the child's.
  EXPECT_THAT(orphan.Up(), IsAt(0, 1, 0));
}

TEST_F(EffectsTest, FollowersGoRoundAndLeanIntoTheBend) {
  auto& ring = world.Add<SplineContainer>();
  ring.knots = {{{5, 0, 0}}, {{0, 0, 5}}, {{-5, 0, 0}}, {{0, 0, -5}}};
  ring.closed = true;
  auto& plane = world.Add<SplineFollower>();
  plane.splineContainer = &ring;
  // Half a round backwards from the knot at x = 5 is the knot at x = -5, so a negative distance
  // has to wrap on a closed spline. The walker's 1.25 rounds wrap the same way to a quarter, the
  // knot at z = 5.
  plane.Distance = -ring.Length() / 2;
  plane.Prediction = 0.01f;
  plane.BankSampleDistance = plane.BankContribution = 1;
  plane.SmoothTime = 0.2f;
  auto& walker = world.Add<NpcSplineFollower>();
  walker.Spline = &ring;
  walker.Distance = ring.Length() * 1.25f;
  world.Frames();
  EXPECT_GT(walker.GetTransform().Forward().z, 0.9) << "it turns by and by";
  world.Seconds(3);
  EXPECT_THAT(plane.GetTransform().Position(), IsAt(-5, 0, 0));
  EXPECT_THAT(plane.GetTransform().Forward(), IsAt(0, 0, -1));
  // At x = -5 the middle of the ring lies towards positive x, so an up vector of (1, 0, 0) is a
  // full lean into the bend.
  EXPECT_THAT(plane.GetTransform().Up(), IsAt(1, 0, 0));
  EXPECT_THAT(walker.GetTransform().Position(), IsAt(0, 0, 5));
  EXPECT_THAT(walker.GetTransform().Forward(), IsAt(-1, 0, 0));

  plane.handAnimatedTransform = &Place({1, 2, 3});
  // At 1 the hand-animated transform replaces the spline's position and its lean altogether.
  plane.animationLerp = 1;
  world.Frames();
  EXPECT_THAT(plane.GetTransform().Position(), IsAt(1, 2, 3));
  EXPECT_THAT(plane.GetTransform().Up(), IsAt(0, 1, 0));
}

TEST_F(EffectsTest, AWormsSegmentsTrailItsHead) {
  auto& worm = world.Add<WormSplineFollower>();
  worm.Spline = &world.Add<SplineContainer>();
  worm.Spline->knots = {{{0, 0, 0}}, {{10, 0, 0}}};
  worm.Distance = 3;
  // Each segment lies 2 further back than the one before: from distance 3 the second is at 1,
  // while the third would be at -1 and is held at the start of the open spline. Its scale is 1 - 2
  // * 0.25 = 0.5.
  worm.PositionOffset = 2;
  worm.ScaleOffset = 0.25f;
  for (int i = 0; i < 3; ++i) Place({}, &worm.GetTransform());
  const auto& segments = worm.GetTransform().Children();
  world.Frames();
  EXPECT_THAT(segments[1]->Position(), IsAt(1, 0, 0));
  EXPECT_THAT(segments[2]->Position(), IsAt(0, 0, 0));
  EXPECT_EQ(segments[2]->LocalScale().x, 0.5f);
  worm.flipDirection = true;
  world.Frames();
  // Flipped, the segments trail on the other side: 3 + 2 * 2 = 7.
  EXPECT_THAT(segments[2]->Position(), IsAt(7, 0, 0));
  EXPECT_THAT(segments[2]->Forward(), IsAt(-1, 0, 0));
}

TEST_F(EffectsTest, AShipsTrailAndSparksFollowItsFlight) {
  auto& trail = world.Add<TrailRenderer>();
  // With sixty frames to the second this spans 30.6 frames, so 30 steps and their 31 points
  // remain. A round 0.5 would put the oldest point right on the limit, where rounding decides.
  trail.time = 0.51f;
  trail.Owner().Add<TrailRendererClear>();
  auto& sparks = world.Add<ParticleSystem>();
  sparks.Owner().Add<SpeedParticles>().Ship = &trail.GetTransform();
  for (int i = 0; i < 60; ++i) {
    trail.GetTransform().Move({1, 0, 0});
    world.Frames();
  }
  EXPECT_NEAR(sparks.speed, 120, 0.1);
  EXPECT_EQ(trail.points.size(), 31);
  trail.Owner().SetActive(false);
  trail.Owner().SetActive(true);
  // No frame has passed since, so the points must go with the switching itself.
  EXPECT_THAT(trail.points, testing::IsEmpty());
}

TEST_F(EffectsTest, AClipThatHasEndedGoesOnFromItsLoopPoint) {
  auto& looper = world.Add<TimelineLooper>();
  looper.LoopPoint = 2;
  // The test adds no player of its own: the object must have one as soon as it has the looper.
  auto& player = *looper.Owner().Get<ClipPlayer>();
  player.clip = &Assets::Make<AnimationClip>("Show");
  player.clip->length = 3;
  player.Play();
  world.Seconds(3.5);
  // After 3 seconds the clip ends and goes on from 2, and the remaining half second leads to 2.5.
  EXPECT_NEAR(player.Time(), 2.5, 0.05);
}

TEST_F(EffectsTest, CloudsComeWhereTheMapIsGreenUpToItsEdge) {
  const auto scatter = [&](float density, Color32 right) -> Transform& {
    auto& sky = world.Add<CloudsGenerator>();
    sky.Density = density;
    sky.Templates = {&Place({}).Owner()};
    sky.HeightMap = &Texture::Make("Map", {2, 1, {{0, 0, 0, 255}, right}});
    world.Frames();
    return sky.GetTransform();
  };
  scatter(0, {0, 255, 51, 255});
  scatter(5, {0, 190, 51, 255});
  const auto& clouds = scatter(5, {0, 255, 51, 255}).Children();
  // One entry for each sky, though the first has lived through three frames: the count is logged
  // once. Neither density 0 nor a green of 190 brings clouds.
  EXPECT_THAT(world.lines.Texts(), testing::ElementsAre("0", "0", std::to_string(clouds.size())));
  float last = 0;
  for (const Transform* cloud : clouds) {
    EXPECT_GE(cloud->Position().x, 50);
    EXPECT_THAT(cloud->LocalScale(), IsAt(40, 10, 40));
    last = std::max(last, cloud->Position().x);
  }
  // Since last begins at 0, this also fails for an empty sky, for which the loop checks nothing.
  EXPECT_GE(last, 100);
}

TEST_F(EffectsTest, ArrowsBlinkInTurnIfThereAreThree) {
  auto& blink = world.Add<ArrowBlink>();
  auto& incomplete = world.Add<ArrowBlink>();
  for (int i = 0; i < 6; ++i) blink.arrowCubes.push_back(&Place({}).Owner());
  incomplete.arrowCubes = {&Place({}).Owner()};
  for (const char* expected : {"......", "..##..", "....##", "##...."}) {
    // Looks after 2, 5, 8 and 11 frames, one frame before each round of the loop ends, to see
    // every pattern once. The cubes go in pairs, and all six are dark at first.
    world.Frames(2, 0.2);
    std::string shown;
    for (const auto& cube : blink.arrowCubes) shown += cube->IsActive() ? '#' : '.';
    EXPECT_EQ(shown, expected);
    world.Frames(1, 0.2);
  }
  // With fewer than three arrows the cube is left alone, and one log line tells of it.
  EXPECT_TRUE(incomplete.arrowCubes[0]->IsActive());
  EXPECT_THAT(world.lines.Texts(), testing::SizeIs(1));
}

}  // namespace
}  // namespace zevrin::world::effects
