/*
 * Covers the course's player-side parts: respawns, bonuses, triggers, tracks, counters, simple
 * controllers and the camera. The tests set up shared counters or simulated devices, run the
 * world, and read back counts, positions and angles. Bonuses and counters take their references
 * when they are switched on, so Prepared fills those in first. Several tests reuse one scene in
 * stages, so event counts add up and the order of the stages matters.
 */
#include "engine/input/Cursor.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/ScenePaths.h"
#include "games/course/Bonuses.h"
#include "games/course/Counters.h"
#include "games/course/PlayerTracker.h"
#include "games/course/PlayerTriggers.h"
#include "games/course/SimpleControllers.h"
#include "games/course/tests/CourseTest.h"
#include "player/interaction/InteractionManager.h"

namespace zevrin::games::course {
namespace {

struct PlayerTest : CourseTest {
  // All counters get the same name. The test of kept counters relies on that: a fresh one is
  // expected to take up the value another one saved.
  static SharedInt& Count(int value) {
    auto& count = Assets::Make<SharedInt>("Count");
    count.Set(value);
    return count;
  }
  /// A component whose fields are set before it is switched on.
  template <class T, class Setting>
  T& Prepared(Setting set, Transform* parent = nullptr) {
    auto& object = SceneObject::Make("Part", parent);
    // Deactivated before the component is added, so that it does not come alive with empty
    // references.
    object.SetActive(false);
    T& component = object.Add<T>();
    set(component);
    object.SetActive(true);
    return component;
  }
};

TEST_F(PlayerTest, WhoFallsComesBackSoonerWithEachBetterBonus) {
  auto& pit = Trigger<RespawnTrigger>({5, 0, 0});
  pit.targetTransform = &At<Ear>({-5, 0, 0}).GetTransform();
  pit.delayedRespawn = true;
  const Ear& respawns = Listen(pawn->Owner().Add<RespawnBehaviour>().OnRespawned);
  Prepared<RespawnBonus>(
      [](auto& bonus) {
        bonus.fastRespawnCount = &Count(1);
        bonus.superRespawnCount = &Count(1);
        bonus.instantRespawnCount = &Count(1);
      },
      &pawn->GetTransform());
  GoTo({5, 0, 0});
  GoTo({});
  EXPECT_EQ(respawns.heard, 0) << "another tag";

  pit.triggerTag = "Player";
  // There is one bonus of each sort and the best is used first: no wait, then 2 s, then 5, and the
  // full 10 s once all are spent.
  for (const double seconds : {0, 2, 5, 10}) {
    pawn->GetTransform().SetPosition({5, 0, 0});
    int frames = 0;
    world.Until([&] { return ++frames, At().x < 0; }, 12);
    EXPECT_NEAR(frames / 60.0, seconds, 0.3);
    world.Frames(3);
  }
  EXPECT_EQ(respawns.heard, 4);
}

TEST_F(PlayerTest, HighJumpsAreCountedAndDoNotOutliveTheirBonus) {
  SharedInt& left = Count(1);
  auto& bonus =
      Prepared<JumpBonus>([&](auto& made) { made.superJumpsCount = &left; }, &pawn->GetTransform());
  // The single high jump goes to 5 m and the next falls back to 1.2. The count must stay at 0
  // after the second and not go below it.
  for (const float height : {5.f, 1.2f}) {
    pawn->Jump();
    EXPECT_NEAR(Peak(), height, 0.2);
    EXPECT_EQ(left.Get(), 0);
  }
  // A permanent bonus works although no counted jumps are left, until the component is switched
  // off.
  bonus.permanentBonus = true;
  pawn->Jump();
  EXPECT_EQ(pawn->jumpHeight, 5);
  bonus.SetEnabled(false);
  EXPECT_EQ(pawn->jumpHeight, 1.2f);
}

TEST_F(PlayerTest, TriggersKnowThePlayer) {
  auto& zone = Trigger<OnTriggerEvent>({5, 0, 0});
  const Ear &in = Listen(zone.OnTriggerPlayerEntered), &out = Listen(zone.OnTriggerPlayerExit);
  const Ear& others = Listen(zone.OnTriggerNotPlayer);
  // Lets the message "ChangeSkybox" reach Hear, so that show counts how often it is sent.
  Types::Add<Ear>().Method<&Ear::Hear>("ChangeSkybox");
  auto& show = world.Add<Ear>();
  zone.Owner().Add<TrigerNextScene>().showControl = &show.Owner();
  const auto pass = [&] {
    GoTo({5, 0, 0});
    GoTo({});
    return std::array{in.heard, out.heard, others.heard, show.heard};
  };
  // The pawn does not yet pass for this client's player, so it is reported as something else. With
  // anyPlayer its tag is enough; in the last pass steering and the InteractionManager make it the
  // local player, and only then is the message sent.
  EXPECT_THAT(pass(), testing::ElementsAre(0, 0, 1, 0));
  zone.anyPlayer = true;
  EXPECT_THAT(pass(), testing::ElementsAre(1, 1, 1, 0));
  zone.anyPlayer = false;
  Steer();
  pawn->Owner().Add<player::interaction::InteractionManager>();
  EXPECT_THAT(pass(), testing::ElementsAre(2, 2, 1, 1));
}

TEST_F(PlayerTest, ATrackKeepsItsNewestStampsAndCanBeReadBack) {
  auto& tracker = world.Add<PlayerTracker>("../Ann");
  tracker.maxBufferLength = 2;
  // Only two stamps are kept, and the oldest left is x 2. So the step of 0.4 to 2.4 made no stamp;
  // otherwise 2.4 and 3 would be the two.
  for (const float x : {0.f, 1.f, 2.f, 2.4f, 3.f}) {
    tracker.GetTransform().SetPosition({x, 0, 0});
    world.Frames();
  }
  EXPECT_THAT(tracker.GetPlayerTrackJSON(),
              testing::StartsWith(R"({"data":[{"position":{"x":2,"y":0,"z":0},"timestamp":)"));
  tracker.SavePlayerTrackJSON();
  auto& display = world.Add<PlayerTrackerDisplay>();
  // The tracker's name contains a path, so the test takes whatever file lies in PlayerTracks and
  // does not build the file name itself.
  display.jsonTextPath =
      std::filesystem::directory_iterator(engine::PathToRead("PlayerTracks"))->path();
  display.LoadTrack();
  EXPECT_EQ(display.Owner().Get<PlayerTracker>()->GetPlayerTrackJSON(),
            tracker.GetPlayerTrackJSON());
  // A path outside the track folder has to be refused with an exception.
  display.jsonTextPath = "/etc/passwd";
  EXPECT_THROW(display.LoadTrack(), std::invalid_argument);
}

TEST_F(PlayerTest, CountersAreKeptAndMirrored) {
  SharedInt &count = Count(7), &mirror = Count(0);
  Prepared<IntVariableSyncValue>([&](auto& sync) {
    sync.intVariable_local = &count;
    sync.intReference = &mirror;
  });
  EXPECT_EQ(mirror.Get(), 7);
  const auto keep = [&](SharedInt& variable) {
    Prepared<SaveLoadIntAtom>([&](auto& keeper) { keeper.atomVariable = &variable; });
    world.Frames();
    return variable.Get();
  };
  EXPECT_EQ(keep(count), 0) << "never saved";
  auto& helper = world.Add<IntReferenceHelper>();
  helper.intReference = &count;
  helper.Set(2);
  helper.Add(3);
  EXPECT_EQ(mirror.Get(), 5);
  // The new counter starts at 0 but takes up the 5 that the first keeper saved.
  EXPECT_EQ(keep(Count(0)), 5);
  // Holds until the end of the test, so the last keeper runs as a stranger: it finds no saved
  // value and sets 0, not 5 or 3.
  const engine::Acting theirs(engine::Actor::Stranger);
  EXPECT_EQ(keep(Count(3)), 0) << "a space reads nothing of the program";
}

TEST_F(PlayerTest, ARunnerJumpsFromTheGroundAndFallsBackToHisCheckpoint) {
  auto& runner = Box({10, 0.5f, 0}).Owner().Add<VimbroMove>();
  auto& body = *runner.Owner().Get<Rigidbody>();
  body.freezeRotation = true;
  runner.rayOrigin = &SceneObject::Make("Soles", &runner.GetTransform()).GetTransform();
  // 0.4 below the centre of a box that stands on the floor at 0.5 puts the ray's start 0.1 above
  // the ground.
  runner.rayOrigin->SetLocalPosition({0, -0.4f, 0});
  runner.speed = 4;
  runner.jumpSpeed = 5;
  Trigger<Ear>({10, 0.5f, 3}).Owner().tag = "CheckPoint";
  const Ref plate = &Trigger<Ear>({10, 0.5f, 2}).Owner();
  plate->tag = "plate";
  devices.keyboard.Press(Key::W);
  world.Seconds(1);
  devices.keyboard.Release(Key::W);
  world.Seconds(0.5);
  EXPECT_FALSE(plate);

  // The second press comes in mid-air and must do nothing. After 24 frames, 0.4 s, one jump leaves
  // 5 - 3.9, about 1.1 m/s; a second jump would leave about 3.
  for (int i = 0; i < 2; ++i) {
    devices.keyboard.Press(Key::Space);
    world.Frames(6);
    devices.keyboard.Release(Key::Space);
    world.Frames(6);
  }
  EXPECT_NEAR(body.Velocity().y, 5 - 0.4 * 9.81, 0.5) << "once";
  body.SetPosition({0, -11, 0});
  world.Frames(2);
  // The checkpoint begins at z 2.5, and the runner's front reaches it when his centre is at z 2.
  // He returns to where he stood at that touch, not to the checkpoint's centre.
  EXPECT_THAT(body.Position(), IsNear(Vector3{10, 0.5f, 2}, 0.2));
}

TEST_F(PlayerTest, AMoverTurnsToWhereItGoes) {
  auto& mover = Box({10, 5, 0}).Owner().Add<OrvandMove>();
  mover.Owner().Get<Rigidbody>()->useGravity = false;
  world.Seconds(0.2);
  EXPECT_EQ(mover.GetTransform().Position().x, 10);
  devices.keyboard.Press(Key::D);
  world.Seconds(1);
  EXPECT_NEAR(mover.GetTransform().Position().x, 15, 0.3);
  EXPECT_NEAR(mover.GetTransform().Angles().y, 90, 1);
}

TEST_F(PlayerTest, TheMouseTurnsLooksWithinTheirLimits) {
  auto& yaw = world.Add<PlayerLookVimbro>();
  auto& look = At<Movement>({10, 0.1f, 0});
  look.playerCamera = &world.Add<Ear>().GetTransform();
  look.groundCheck = &look.GetTransform();
  look.ground = LayerMask::all;
  for (int i = 0; i < 20; ++i) {
    devices.mouse.MoveBy({10, 100});
    world.Frames();
  }
  // 20 moves of 10 are 200 units, so each unit turns by 0.12 degrees. The 2000 units upwards go
  // far past the limit, and the look stops at straight up.
  EXPECT_NEAR(yaw.GetTransform().Angles().y, 24, 0.1);
  EXPECT_THAT(look.playerCamera->Forward(), IsNear(Vector3::up, 0.01));
  EXPECT_TRUE(look.isGrounded);
}

TEST_F(PlayerTest, TheFollowCameraCirclesOnlyWithTheRightButton) {
  auto& camera = At<CameraController>({0, 0, -1});
  camera.target = &pawn->GetTransform();
  devices.mouse.MoveBy({90, 0});
  world.Seconds(1);
  // Moving the mouse without the button must leave the camera behind the target, unrotated.
  EXPECT_THAT(camera.GetTransform().Position(), IsNear(Vector3{0, 2, -5}, 0.2));
  EXPECT_EQ(camera.GetTransform().Rotation(), Quaternion::identity);
  devices.mouse.Press(MouseButton::Right);
  devices.mouse.MoveBy({90, 0});
  world.Seconds(1);
  // 90 units now turn it by 90 degrees: the place (0, 2, -5) swings round to (-5, 2, 0), facing
  // along x towards the target.
  EXPECT_THAT(camera.GetTransform().Position(), IsNear(Vector3{-5, 2, 0}, 0.2));
  EXPECT_NEAR(camera.GetTransform().Angles().y, 90, 1);
  EXPECT_EQ(Cursor::Lock(), CursorLock::Locked);
}

}  // namespace
}  // namespace zevrin::games::course
