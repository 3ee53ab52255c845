/*
 * Builds small scenes of course pieces, steps the simulated world by seconds or frames, and
 * compares positions, speeds and event counts with what the pieces' settings should give. The
 * player starts on the floor at the origin, and GoTo moves it onto or off a piece and runs three
 * frames so that contacts are noticed. Listeners have to be attached before the action they count.
 * Whether the object "Local Input" is active decides if the player counts as this client's own or
 * as a copy of someone else's.
 */
#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/platform/Files.h"
#include "games/course/ForcePieces.h"
#include "games/course/MovingPlatforms.h"
#include "games/course/Swings.h"
#include "games/course/TrapFields.h"
#include "games/course/Traps.h"
#include "games/course/tests/CourseTest.h"

namespace zevrin::games::course {
namespace {

using testing::ElementsAre;

struct PiecesTest : CourseTest {
  /// A field that is still switched off.
  template <class Field>
  Field& FieldOf(int plates) {
    auto& field = world.Add<Field>();
    // Off while the plates are added, because switching on is what draws the traps; a caller can
    // still set rows and width before that.
    field.SetEnabled(false);
    for (int i = 0; i < plates; ++i) field.plates.push_back(&world.Add<TrapPlatform>().Owner());
    return field;
  }
  // Gives the object a controller with just the two parameters the course pieces set: the flag for
  // fading plates and the trigger for columns. The file has to be written before it is loaded by
  // its name.
  Animator& Animate(SceneObject& object) {
    RegisterAnimationTypes();
    WriteFile(world.platform.folder + "/Piece.json", R"({
      "type": "AnimatorController", "bools": {"HidePlatform": false}, "triggers": ["columnAnim1"],
      "layers": [{"states": [{"name": "Still"}]}]})");
    Assets::AddFolder(world.platform.folder);
    auto& animator = object.Add<Animator>();
    animator.SetController(Assets::Load<AnimatorController>("Piece"));
    return animator;
  }
};

TEST_F(PiecesTest, ASolidJumpPadThrowsOnlyThePlayerOfThisClient) {
  auto& pad = Box({5, 0, 0}, {2, 0.2f, 2}).Owner().Add<JumpPad>();
  pad.force = 8;
  const Ear& touches = Listen(pad.onPlayerCollision);
  // Without active local input the player is taken for a copy, so the pad must neither throw it
  // nor raise its event. That is why one touch is counted at the end, not two.
  localInput->SetActive(false);
  GoTo({5, 0.1f, 0});
  EXPECT_LT(Peak(0.5), 0.2);
  GoTo({});
  localInput->SetActive(true);
  GoTo({5, 0.1f, 0});
  EXPECT_NEAR(pawn->VerticalSpeed(), 8, 0.5);
  // At 9.81 m/s² a throw at 8 m/s rises 64 / 19.62, about 3.3 m.
  EXPECT_GT(Peak(1.2), 3);
  EXPECT_EQ(touches.heard, 1);
}

TEST_F(PiecesTest, WhoeverFallsOntoAJumpPadIsThrownAsHigh) {
  Box({5, 0, 0}, {2, 0.2f, 2}).Owner().Add<JumpPad>().force = 8;
  // The second pad also carries a tracker, which must not change the throw.
  auto& raft = Box({-5, 0, 0}, {2, 0.2f, 2}).Owner();
  raft.Add<MovingPlatformTracker>();
  raft.Add<JumpPad>().force = 8;
  for (const float x : {5.0f, -5.0f}) {
    for (const float height : {0.4f, 0.5f, 0.7f, 1.0f, 1.5f, 2.0f}) {
      pawn->GetTransform().SetPosition({});
      // Two seconds at the origin let the last throw die away before the next drop.
      world.Seconds(2);
      pawn->GetTransform().SetPosition({x, height, 0});
      ASSERT_TRUE(world.Until([&] { return pawn->VerticalSpeed() > 0; }, 2)) << x << ' ' << height;
      EXPECT_NEAR(pawn->VerticalSpeed(), 8, 0.5) << x << ' ' << height;
    }
  }
}

TEST_F(PiecesTest, TriggersLiftPawnsAndPlainBodies) {
  auto& pad = Trigger<JumpPad>({5, 0, 0});
  pad.force = 8;
  const Ear& touches = Listen(pad.onPlayerCollision);
  auto& ball = Body(Ball({5, 0.7f, 0}));
  ball.mass = 2;
  ball.useGravity = false;
  world.Frames(4);
  // The force acts as an impulse: 8 on a mass of 2 gives 4 m/s, and without gravity the ball keeps
  // that speed.
  EXPECT_NEAR(ball.Velocity().y, 4, 0.01);
  EXPECT_EQ(touches.heard, 0);

  // The box reaches from the floor to a height of 4, so a peak above 4 means the wind carries the
  // player out at the top.
  Trigger<Fan>({-5, 2, 0}, {2, 4, 2}).windDirection = {0, 16, 0};
  GoTo({-5, 0, 0});
  EXPECT_GT(Peak(), 4);
}

TEST_F(PiecesTest, ASolidBouncerPushesOnlyCopiesAway) {
  Box({5, 1, 0}, {1, 2, 4}).Owner().Add<Bounce>().force = 5;
  // The bouncer's near face is at x 4.5, so at 4.2 the player stands against it. This client's own
  // player stays there; a copy is pushed back below 3.9.
  GoTo({4.2f, 0, 0});
  world.Seconds(0.3);
  EXPECT_NEAR(At().x, 4.2, 0.1);
  GoTo({});
  localInput->SetActive(false);
  GoTo({4.2f, 0, 0});
  world.Seconds(0.3);
  EXPECT_LT(At().x, 3.9);
}

TEST_F(PiecesTest, BouncingTriggersPushSidewaysOrAlongTheirAxis) {
  Trigger<Bounce>({5, 1.5f, 0}).force = 5;
  // With the same x and z as the trigger there is no sideways direction to push in, so the player
  // stays. An offset of 0.7 in z gives one.
  GoTo({5, 0, 0});
  world.Seconds(0.3);
  EXPECT_THAT(At(), IsNear(Vector3{5, 0, 0}, 0.05)) << "right below it";
  GoTo({});
  GoTo({5, 0, 0.7f});
  world.Seconds(0.3);
  EXPECT_GT(At().z, 1);

  Trigger<BounceDir>({-5, 0, 0}).force = 8;
  GoTo({-5, 0, 0});
  EXPECT_GT(Peak(1), 2.5);
}

TEST_F(PiecesTest, ABoostStripDrivesPlayersOn) {
  auto& strip = Box({0, 5, 0}, {40, 1, 10}).Owner().Add<Boost>();
  strip.boostDirection = {20, 0, 0};
  auto& racer = Body(Ball({0, 6, 0}));
  racer.Owner().tag = "Player";
  // The stone lies on the same strip but has no player tag, so it must not gain speed along x.
  auto& stone = Body(Ball({0, 6, 3}));
  world.Seconds(0.5);
  EXPECT_GT(racer.Velocity().x, 4);
  EXPECT_NEAR(stone.Velocity().x, 0, 0.01);
  EXPECT_TRUE(strip.isSoundPlayed);
  // Lifting the racer off ends the contact, which must clear the sound flag again.
  racer.SetPosition({0, 20, 0});
  world.Frames(4);
  EXPECT_FALSE(strip.isSoundPlayed);
}

TEST_F(PiecesTest, ATrapGoesOffOnceAndOnlyWhenItIsSet) {
  auto& trap = Trigger<TrapPlatform>({5, 0, 0});
  const Ear &triggers = Listen(trap.onTriggered), &changes = Listen(trap.onStateChanged);
  const auto stepOn = [&] { GoTo({5, 0, 0}), GoTo({}); };
  trap.SetEnabled(false);
  stepOn();
  EXPECT_EQ(triggers.heard, 0);
  // The reset also switches the trap on. It raises no state change, since the trap had not gone
  // off yet, so the one change counted below comes from the first step onto it.
  trap.ResetTrap();
  stepOn();
  stepOn();
  EXPECT_EQ(triggers.heard, 1);
  EXPECT_EQ(changes.heard, 1);
  // Deactivating the object leaves the trap itself enabled, so the triggered state survives.
  trap.Owner().SetActive(false);
  EXPECT_TRUE(trap.WasTriggered());
}

TEST_F(PiecesTest, ASinkingPlateComesBack) {
  auto& plate = At<SinkingPlatform>({0, 10, 0});
  // The plate notes its start position when it starts, so a frame has to pass before it is
  // triggered.
  world.Frames();
  plate.TriggerTrap();
  world.Seconds(1.5);
  // At 1 m/s it is 1.5 m down after 1.5 s. After 3.1 s in all the 3 s of sinking are over, and it
  // is back at exactly 10.
  EXPECT_NEAR(plate.GetTransform().Position().y, 8.5, 0.05);
  world.Seconds(1.6);
  EXPECT_EQ(plate.GetTransform().Position().y, 10);
  EXPECT_FALSE(plate.WasTriggered());
}

TEST_F(PiecesTest, PlatesFadeAndColumnsMoveByTheirAnimators) {
  const Animator& plate = Animate(Trigger<FadePlatform>({0, 0, 0}).Owner());
  // The player already stands in the trigger, so the delay of one to two seconds begins at once:
  // nothing may happen by 0.9 s, and the flag must be set by 2.2 s. It then lasts five seconds,
  // between the checks at 4.9 and 5.1.
  world.Seconds(0.9);
  EXPECT_FALSE(plate.GetBool("HidePlatform"));
  ASSERT_TRUE(world.Until([&] { return plate.GetBool("HidePlatform"); }, 1.3));
  world.Seconds(4.9);
  EXPECT_TRUE(plate.GetBool("HidePlatform"));
  world.Seconds(0.2);
  EXPECT_FALSE(plate.GetBool("HidePlatform"));

  auto& columns = world.Add<ColumnsController>();
  // Rounds with an empty list must pass without failing.
  world.Seconds(2);  // without any
  columns.columns = {&plate.Owner()};
  EXPECT_TRUE(world.Until([&] { return plate.GetBool("columnAnim1"); }, 1.2));
}

TEST_F(PiecesTest, AFieldHasATrapInEachRowAndSetsItAgainAfterTheLastOneWentOff) {
  auto& field = FieldOf<LevelController>(36);
  field.SetEnabled(true);
  for (int row = 0; row < 9; ++row) {
    const auto isTrap = [](const auto& plate) { return plate->template Get<Trap>()->IsEnabled(); };
    EXPECT_EQ(std::ranges::count_if(std::span(field.plates).subspan(row * 4, 4), isTrap), 1);
  }
  // activeTraps holds indices into plates, not the plates themselves.
  auto& trap = *field.plates[field.activeTraps[3]]->Get<Trap>();
  // The trap goes off 19 s into a round of 20. Had that round gone on, the trap would be set again
  // a second later; it is still triggered 19.5 s after going off, and set again by 20.5 s, so the
  // round began anew.
  world.Frames(190, 0.1);
  trap.TriggerTrap();
  world.Frames(195, 0.1);
  EXPECT_TRUE(trap.WasTriggered());
  world.Frames(10, 0.1);
  EXPECT_FALSE(trap.WasTriggered());
  field.SetEnabled(false);
  EXPECT_FALSE(trap.IsEnabled());
}

TEST_F(PiecesTest, OddFieldsDrawOnlyPlatesThatAreThere) {
  // Rows, width and the expected number of traps, over five plates each time. Zero rows still give
  // one trap, and nine rows give no more than there are plates.
  for (const auto& [rows, width, traps] : {std::array{0, 9, 1}, {9, 4, 5}, {2, 0, 3}}) {
    auto& field = FieldOf<LevelControllerCastomized>(5);
    field.lengthPlates = rows;
    field.widthPlates = width;
    field.SetEnabled(true);
    EXPECT_EQ(std::ssize(field.activeTraps), traps);
    EXPECT_THAT(field.activeTraps, testing::Each(testing::Lt(5)));
  }
}

TEST_F(PiecesTest, SwingsFollowTheirTimes) {
  auto& spinner = world.Add<SpinPlatform>();
  auto& pendulum = world.Add<Pendulum>();
  auto& other = world.Add<Pendulum1>();
  world.Frames(5, 0.1);
  pendulum.AddOffset(7);
  // An offset wraps at a full turn: 7 - 2π is about 0.7168.
  EXPECT_NEAR(pendulum.offset, 0.7168, 0.001);
  spinner.SetGlobalTime(40);
  other.SetGlobalTime(0.25f);
  world.Frames(1, 0.1);
  EXPECT_NEAR(spinner.GetTransform().LocalAngles().y, 41.2, 0.01);
  EXPECT_NEAR(pendulum.GetTransform().LocalAngles().x, 30 * std::sin(0.9168), 0.01);
  EXPECT_NEAR(other.GetTransform().LocalAngles().z, 30 * std::sin(0.7), 0.01);
}

TEST_F(PiecesTest, EachKindOfPlatformCarriesThePlayerThereAndBack) {
  for (const std::string kind :
       {R"("MovingPlatform", "startPoint": "A", "endPoint": "B")",
        R"("MovingPlatformDemo", "startPoint": "A", "endPoint": "B")",
        R"("zevrin::games::course::GlidelCharacterControllerDemo::MovingPlatform")"}) {
    SCOPED_TRACE(kind);
    const auto file = ParseJson(R"({"objects": [{"name": "Raft", "position": [0, 3, 0],
      "children": [{"name": "A"}, {"name": "B", "position": [4, 0, 0]}],
      "components": [{"type": "BoxCollider", "size": [3, 1, 3]}, {"type": )" +
                                kind + "}]}]}");
    SceneObject* raft = BuildObjects(file, "Raft").at(0);
    // The raft's collider is 1 high around y 3, so its top is at 3.5.
    pawn->GetTransform().SetPosition({0, 3.5f, 0});
    world.Seconds(2);
    EXPECT_NEAR(raft->GetTransform().Position().x, 4, 0.1);
    EXPECT_THAT(At(), IsNear(Vector3{4, 3.5f, 0}, 0.3));
    world.Seconds(2);
    EXPECT_THAT(At(), IsNear(Vector3{0, 3.5f, 0}, 0.3));
    // Each kind also turns the raft by one degree a second, which makes 4 degrees after both
    // trips.
    EXPECT_NEAR(raft->GetTransform().Angles().y, 4, 0.1);
    // Removed at once, so the next kind's raft does not start inside this one.
    DestroyNow(raft);
  }
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), testing::IsEmpty());
}

TEST_F(PiecesTest, APlatformTellsWhereItHasArrived) {
  auto& platform = At<MovingPlatform>({0, 9, 0});
  // The Ears here only provide marker objects with a transform; they listen to nothing.
  platform.startPoint = &At<Ear>({-1, 9, 0}).GetTransform();
  platform.endPoint = &At<Ear>({1, 9, 0}).GetTransform();
  const Ear &starts = Listen(platform.onStartReached), &ends = Listen(platform.onEndReached);
  world.Seconds(0.6);
  EXPECT_THAT((std::array{starts.heard, ends.heard}), ElementsAre(1, 1));
  world.Seconds(1);
  EXPECT_THAT((std::array{starts.heard, ends.heard}), ElementsAre(2, 1));
}

TEST_F(PiecesTest, ATrackerCarriesThePlayerOnWhatOthersMove) {
  auto& disc = Box({0, 3, 0}, {8, 1, 8}).Owner();
  disc.Add<MovingPlatformTracker>();
  GoTo({0, 3.5f, 2});
  // Two seconds at 45 degrees a second are a quarter turn, which takes the player from z 2 to x 2
  // at the same distance from the centre.
  disc.Add<SpinPlatform>().speedMod = 45;
  world.Seconds(2);
  EXPECT_THAT(At(), IsNear(Vector3{2, 3.5f, 0}, 0.1));
}

TEST_F(PiecesTest, AMovingBodyKnocksAPawnAwayByItsMass) {
  auto& body = Body(Box({-1.5f, 1, 0}));
  body.isKinematic = true;
  body.mass = 2;
  auto& ram = body.Owner().Add<GlidelCharacterControllerDemo::MovingRigidbody>();
  for (int i = 0; i < 60 && At().x < 0.1f; ++i) {
    // 0.06 m in each step of 0.02 s is 3 m/s. With mass 2 that makes an impulse of 6, the one
    // given to the twin below, so both should slide equally far.
    body.MovePosition(body.Position() + Vector3{0.06f, 0, 0});
    world.Frames(1, 0.02);
  }
  EXPECT_NEAR(ram.Speed(), 3, 0.01);
  auto& twin = PawnAt({0, 0, 5});
  world.Frames(10, 0.02);
  twin.AddImpulse({6, 0, 0});
  world.Frames(100, 0.02);
  EXPECT_NEAR(At().x, twin.GetTransform().Position().x, 0.1);
}

TEST_F(PiecesTest, WhoeverLandsOnARisingBodyRidesOnIt) {
  auto& body = Body(Box({10, 2, 0}, {4, 0.4f, 4}));
  body.isKinematic = true;
  body.mass = 100;
  body.Owner().Add<GlidelCharacterControllerDemo::MovingRigidbody>();
  for (const float height : {0.5f, 0.8f, 1.33f, 2.0f}) {
    // The body goes on rising from case to case, so the drop is measured from its current top, 0.2
    // above its centre. At 1/60 m a frame it rises at 1 m/s, and after 60 frames the player must
    // stand on it.
    pawn->GetTransform().SetPosition(body.Position() + Vector3{0, 0.2f + height, 0});
    for (int i = 0; i < 60; ++i) {
      body.MovePosition(body.Position() + Vector3{0, 1 / 60.f, 0});
      world.Frames();
    }
    EXPECT_NEAR(At().y - body.Position().y, 0.2, 0.1) << height;
  }
}

}  // namespace
}  // namespace zevrin::games::course
