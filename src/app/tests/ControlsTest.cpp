/*
 * Drives the program through simulated keyboard, mouse and touchscreen and checks what becomes of
 * the person's body, the camera, the screens and the building tools. The fixture brings him to the
 * Rooftop and waits until the loading sheet has gone; a derived one adds a lake with things to
 * steer. Where walking isn't under test the body is simply set down somewhere, and frames then
 * have to pass before offers, seats and the camera follow. The fixture also reads the log at the
 * end, so a test can fail there although its own expectations hold. The last test needs none of
 * this and works on a bare world.
 */
#include <set>

#include "app/PlayerAvatar.h"
#include "app/PlayerControls.h"
#include "app/tests/ProgramTest.h"
#include "engine/animation/Animator.h"
#include "engine/input/Cursor.h"
#include "engine/scene/FindInScenes.h"
#include "engine/ui/Camera.h"
#include "player/PlaceBeside.h"
#include "player/SittingBehaviour.h"
#include "player/building/AvatarObjectsPlacer.h"
#include "player/building/PlaceableObjectsManager.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Key, engine::Scenes, engine::Vector2, engine::Vector3;
using player::building::PlaceableObject;

/// Somebody who has just come to the rooftop.
struct ControlsTest : ProgramTest {
  void SetUp() override {
    Start([] { session::ZevConfig::defaultSceneName = "Rooftop"; });
    Register();
    // Both conditions count: the Lounge can be there while the sheet still covers it, and input
    // sent by then would say nothing about the scene.
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && !IsSeen("LoadingSheet"); }));
    world.Frames(2);
  }
  void TearDown() override {
    EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
    // Looks through the lines without naming a level, so a line with ".json: " in it fails the
    // test even if it wasn't logged as an error.
    EXPECT_THAT(world.lines.Texts(), testing::Each(testing::Not(testing::HasSubstr(".json: "))));
  }

  // Looks the avatar up anew at each call and doesn't check for null, so it may be called only
  // once the person is in a scene.
  static engine::Transform& Body() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
};

TEST_F(ControlsTest, APersonSitsDownOnASofaAndGetsUpAgain) {
  const auto& sitting = *Body().Owner().Get<player::SittingBehaviour>();
  EXPECT_FALSE(IsSeen("Offer"));
  // First far off and then beside the sofa in one jump, so that the offer has to appear without
  // his having walked up to it.
  Body().SetPosition({0, 0, -60});
  world.Seconds(0.5);
  Body().SetPosition({-2.2f, 0, 4.8f});
  world.Seconds(1);
  ASSERT_TRUE(IsSeen("Offer")) << "though he comes from afar, as by a portal";
  EXPECT_EQ(Scenes::FindObject("Offer")->GetDownwards<engine::Label>()->text, "Sit down");

  auto& model = *Body().Find("Zev Character Model")->Owner().Get<engine::Animator>();
  devices->keyboard.Press(Key::E);
  // Uneven frames while he is on his way to the seat: a step that grows with the frame time could
  // carry him past it or below it, so his height is checked after each one.
  for (const double longFrame : {0.5, 0.02, 0.3}) {
    world.Frames(1, longFrame);
    EXPECT_GT(Body().Position().y, 0.45f) << "he doesn't sink into it";
  }
  devices->keyboard.Release(Key::E);
  world.Seconds(1);
  EXPECT_TRUE(sitting.IsSitting());
  // He was put at z 4.8 and didn't walk, so the 0.85 up to 5.65 is what sitting down has moved
  // him.
  EXPECT_NEAR(Body().Position().z, 5.65, 0.1);
  // The body's position alone wouldn't show a wrong pose, so a bone of the model has to be above
  // the seat as well.
  EXPECT_GT(model.Bone("Hips")->Position().y, 0.5f);

  const auto offer = [] {
    return Scenes::FindObject("Offer")->GetDownwards<engine::Label>()->text;
  };
  EXPECT_EQ(offer(), "Stand up");
  Hit(Key::E);
  EXPECT_FALSE(sitting.IsSitting());
  EXPECT_EQ(offer(), "Sit down");
  EXPECT_LT(Body().Position().y, 0.1f) << "before it, not on it";
  // He sits down again from where getting up has left him, which shows that this place is still
  // within reach of the offer.
  Hit(Key::E);
  EXPECT_TRUE(sitting.IsSitting());
  // A walking key gets him up too, not just the key of the offer.
  Hit(Key::S, 0.3);
  EXPECT_FALSE(sitting.IsSitting());
}

TEST_F(ControlsTest, WhoeverArrivesWhereSomebodyStandsFindsAPlaceOfHisOwn) {
  const auto& avatar = Body();
  // The other one stands exactly where he does, so the distance between them is 0 before he makes
  // way.
  const std::vector<Vector3> others{avatar.Position()};
  const auto stepAside = [&] {
    PlayerAvatar::Current->StepAsideFor(others);
    const float way = Distance(avatar.Position(), others[0]);
    // After the first call he already has room, so a second one must leave the distance as it was;
    // otherwise he would wander on with each call.
    PlayerAvatar::Current->StepAsideFor(others);
    EXPECT_EQ(Distance(avatar.Position(), others[0]), way) << "once";
    return way;
  };
  for (auto* root : Scenes::Active().Roots()) {
    // Just root objects are looked at here; a spawn point further down in the scene would stay
    // active.
    if (root->tag == "SpawnPoint") root->SetActive(false);
  }
  EXPECT_GT(stepAside(), 0.7f) << "there is one spawn point";

  std::set<float> places;
  for (int i = 0; i < 20; ++i) {
    // If no place is found, the x of the other one is put in. Twenty failures would thus leave a
    // single value in the set, and the check below would fail.
    places.insert(player::PlaceBeside(avatar, others).value_or(others[0]).x);
  }
  EXPECT_GT(places.size(), 1u) << "two who make way at the same moment would meet again";
}

TEST_F(ControlsTest, AWayInThatASceneAddsBringsNobodyTwice) {
  // The pointer carries nothing but the type T, as a lambda's template argument is awkward to name
  // in a call. It is null and isn't read.
  const auto count = []<class T>(T*) {
    std::size_t found = 0;
    for (const auto* root : Scenes::Active().Roots()) found += root->GetAllDownwards<T>().size();
    return found;
  };
  const auto bodies = [&] { return count(static_cast<rooms::QuellinPawn*>(nullptr)); };
  const auto cameras = [&] { return count(static_cast<engine::Camera*>(nullptr)); };
  ASSERT_EQ(bodies(), 1u);
  // Compared with the number before and not with 1, since the scene may have cameras besides his.
  const std::size_t before = cameras();
  // The copy brings a body and a camera of its own at (3, 0, 3). Within half a second the surplus
  // ones have to be gone, while its "You" has to be where the person already is.
  const auto& added = engine::Copy(*engine::Template("templates/Player"), {3, 0, 3}, {});
  world.Seconds(0.5);
  EXPECT_EQ(bodies(), 1u);
  EXPECT_EQ(cameras(), before);
  EXPECT_TRUE(CanWalk());
  EXPECT_LT(Distance(added.GetTransform().Find("You")->Position(), Body().Position()), 0.01f)
      << "its scene can tell where he is";
}

/// Beside a lake, with a boat and a drone.
struct SteeringTest : ControlsTest {
  void SetUp() override {
    ControlsTest::SetUp();
    // The folder is added before the scene is opened, so that the scene can be looked up in it. It
    // is loaded additively, and the Rooftop with the person stays.
    engine::Assets::AddFolder(TEST_ASSETS);
    engine::OpenScene("scenes/Lake", engine::LoadMode::Additive);
    world.Seconds(1);
  }
  // Searches by name at each call, so it follows whatever moves. The name has to exist, as the
  // result is used unchecked.
  static Vector3 PlaceOf(const char* name) {
    return Scenes::FindObject(name)->GetTransform().Position();
  }
};

TEST_F(SteeringTest, WhoSitsInABoatSteersItInsteadOfWalkingOff) {
  const auto& sitting = *Body().Owner().Get<player::SittingBehaviour>();
  // Relative to the boat: as long as it carries him this stays the same, however far both have
  // gone.
  const auto onBoat = [] { return Body().Position() - PlaceOf("Boat"); };
  const Vector3 mooring = PlaceOf("Boat");
  // The counter-check: the same key that steers later must leave the boat where it is as long as
  // he isn't in it.
  Hit(Key::W, 1);
  EXPECT_LT(Distance(PlaceOf("Boat"), mooring), 0.1) << "he is ashore";

  Body().SetPosition(PlaceOf("Helm") + Vector3{0, 0, -0.6f});
  world.Seconds(1);
  Hit(Key::E);
  ASSERT_TRUE(sitting.IsSitting());
  world.Frames();
  const Vector3 seat = onBoat();
  Hit(Key::W, 4);
  // The key for jumping must not throw him out of his seat either.
  Hit(Key::Space, 0.5);
  EXPECT_TRUE(sitting.IsSitting());
  EXPECT_GT(PlaceOf("Boat").z - mooring.z, 3);
  // Ten coarse frames of 0.1 seconds, in which a passenger who follows one frame late would show a
  // gap to his seat.
  world.Frames(10, 0.1);
  EXPECT_LT(Distance(onBoat(), seat), 0.1) << "it takes him along";

  world.Seconds(3);
  Hit(Key::E);
  EXPECT_FALSE(sitting.IsSitting()) << "though there is another seat";
  // Once he is up he walks by himself again, so his place relative to the boat has to change.
  Hit(Key::S, 0.3);
  EXPECT_GT(Distance(onBoat(), seat), 0.5);
}

TEST_F(SteeringTest, WhoFliesADroneStandsStillUntilItHasLanded) {
  // Raises the event directly instead of clicking on the screen, so it doesn't matter whether the
  // button can be reached by the pointer.
  const auto click = [](const char* button) {
    Scenes::FindObject(button)->Get<engine::Button>()->OnClick.Raise();
  };
  // Tries a step to one side and then takes it back, so that asking again and again doesn't carry
  // him away. Time passes in the world meanwhile, which is why it can serve as the condition of
  // the wait for the landing.
  const auto walks = [&] {
    const Vector3 place = Body().Position();
    Hit(Key::D, 0.2);
    const float way = Distance(Body().Position(), place);
    Hit(Key::A, 0.2);
    return way > 0.3f;
  };
  EXPECT_TRUE(walks());
  click("Fly");
  EXPECT_FALSE(walks());
  click("Take off");
  world.Seconds(3);
  EXPECT_FALSE(walks());
  click("Land");
  EXPECT_TRUE(world.Until(walks, 20));
}

TEST_F(ControlsTest, TheWheelBringsTheCameraCloser) {
  // Measures along z alone, which is the distance as long as he has his back to the camera on that
  // axis. The wheel changes it by 1 a notch: 5.5 less 2 is 3.5, and one back makes 4.5.
  const auto behind = [] {
    return Body().Position().z - engine::Camera::Main()->GetTransform().Position().z;
  };
  EXPECT_NEAR(behind(), 5.5, 0.01);
  devices->mouse.MoveTo({640, 360});
  devices->mouse.Turn({0, 2});
  world.Seconds(1);
  EXPECT_NEAR(behind(), 3.5, 0.01);

  devices->touchscreen.Begin(1, {640, 600});
  devices->touchscreen.End(1, {640, 600});
  world.Frames(4);
  devices->mouse.Turn({0, -1});
  world.Seconds(1);
  EXPECT_NEAR(behind(), 4.5, 0.01) << "the sticks that a finger has brought are in nobody's way";
}

TEST_F(ControlsTest, EscapeClosesAScreenAndOtherwiseOffersToLeave) {
  Body().SetPosition(Scenes::FindObject("Booking desk")->GetTransform().Position());
  ASSERT_TRUE(Until([] { return IsSeen("Offer"); }));
  Hit(Key::E);
  ASSERT_TRUE(Until([] { return IsSeen("Booking"); }));
  Hit(Key::Escape);
  // One press must do one thing: the first closes the booking and doesn't open the question about
  // leaving along with it.
  EXPECT_FALSE(IsSeen("Booking") || IsSeen("Leaving"));
  Hit(Key::Escape);
  ASSERT_TRUE(IsSeen("Leaving"));
  const Vector3 place = Body().Position();
  // The same half second on the same key is tried twice: under the open screen he must stay, and
  // after "Stay" he has to get more than 1 away.
  Hit(Key::D, 0.5);
  EXPECT_LT(Distance(Body().Position(), place), 0.1);
  Click("Stay");
  Hit(Key::D, 0.5);
  EXPECT_GT(Distance(Body().Position(), place), 1);
}

TEST_F(ControlsTest, AFingerBringsSticksToWalkWith) {
  // The first touch just brings the sticks. The second lands on the place of a stick and pulls it
  // up by 60, which has to make him walk forward along z.
  devices->touchscreen.Begin(1, {640, 600});
  devices->touchscreen.End(1, {640, 600});
  world.Frames(4);
  devices->touchscreen.Begin(1, {200, 200});
  world.Frames();
  devices->touchscreen.Move(1, {200, 260});
  world.Seconds(0.5);
  EXPECT_GT(Body().Position().z, 1);
}

TEST_F(ControlsTest, ADigitAndAButtonForFingersMakeHimWave) {
  const auto& model = *Body().Find("Zev Character Model")->Owner().Get<engine::Animator>();
  // Waits for the clip to become the current one, so two calls in a row check an order: first the
  // gesture, then the return to "Idle".
  const auto plays = [&](const char* clip) {
    return world.Until([&] { return model.CurrentClip() == clip; }, 5);
  };
  world.Seconds(1);
  Hit(Key::Digit1);
  EXPECT_TRUE(plays("Wave"));
  EXPECT_TRUE(plays("Idle"));
  Hit(Key::Digit2);
  EXPECT_TRUE(plays("Cheer"));
  EXPECT_TRUE(plays("Idle"));
  devices->touchscreen.Begin(1, {640, 600});
  devices->touchscreen.End(1, {640, 600});
  world.Frames(4);
  Press("Waving");
  EXPECT_TRUE(plays("Wave"));
}

TEST_F(ControlsTest, APersonPutsACrateOnTheFloorAndTakesItAwayAgain) {
  Hit(Key::B);
  Press(*Scenes::FindObject("Things")->GetTransform().Children().front());
  world.Frames(2);
  ASSERT_EQ(engine::Cursor::Lock(), engine::CursorLock::Locked);
  // The cursor is locked by now, so he aims by relative movement, here down towards the floor.
  devices->mouse.MoveBy({150, -300});
  world.Frames(3);
  devices->mouse.Press(engine::MouseButton::Left);
  world.Frames();
  devices->mouse.Release(engine::MouseButton::Left);
  world.Frames(3);
  // A Ref and not a plain reference, because the crate is destroyed below and the Ref has to tell
  // so.
  const engine::Ref crate = engine::FindInScenes<PlaceableObject>();
  EXPECT_NEAR(crate->GetTransform().Position().y, 0.3, 0.01);

  Hit(Key::Equals);
  EXPECT_GT(crate->GetTransform().LocalScale().x, 0.62);
  Hit(Key::Backspace);
  EXPECT_FALSE(crate);
  Hit(Key::B);
  EXPECT_EQ(engine::Cursor::Lock(), engine::CursorLock::None);
}

TEST_F(ControlsTest, WhoeverBuildsTakesWhatHeClicksOnWhileHeChooses) {
  Body().SetPosition({0, 0, 0});
  world.Seconds(1);
  // Takes just the yaw of his view, so that the crate lies 1 to the right, 0.3 up and 2 ahead of
  // him whichever way he faces, and isn't lifted or sunk by his looking up or down.
  const auto heading = engine::Quaternion::Euler(0, PlayerAvatar::Current->eye->Angles().y, 0);
  const Vector3 place = Body().Position() + heading * Vector3{1, 0.3f, 2};
  engine::Copy(*engine::Template("templates/building/Crate"), place, heading);
  Hit(Key::B);
  world.Seconds(1);
  // The crate's place is projected onto the screen, so the tap hits it wherever the camera happens
  // to be.
  const Vector3 seen = engine::Camera::Main()->WorldToScreen(place);
  Tap({seen.x, seen.y});
  world.Frames(2);
  const auto& hand = *engine::FindInScenes<player::building::AvatarObjectsPlacer>();
  EXPECT_TRUE(hand.HasPlaceableObject());
  EXPECT_FALSE(hand.IsBuildObjectSelecting());
}

TEST_F(ControlsTest, WhoeverBuildsLooksAroundWhileHeChooses) {
  const auto yaw = [] { return PlayerAvatar::Current->eye->Angles().y; };
  Hit(Key::B);
  const float before = yaw();
  devices->mouse.MoveTo({640, 300});
  devices->mouse.Press(engine::MouseButton::Left);
  world.Frames();
  // Nineteen steps of 20 take the pointer from 640 to 1020, a frame for each, as in a slow drag.
  for (int i = 1; i < 20; ++i) {
    devices->mouse.MoveTo({640.0f + 20 * i, 300});
    world.Frames();
  }
  EXPECT_EQ(engine::Cursor::Lock(), engine::CursorLock::Locked);
  devices->mouse.Release(engine::MouseButton::Left);
  world.Frames(2);
  // DeltaAngle takes the shorter way round, so a turn across 0 degrees isn't read as one of nearly
  // 360.
  EXPECT_GT(std::abs(engine::DeltaAngle(before, yaw())), 20);
  EXPECT_EQ(engine::Cursor::Lock(), engine::CursorLock::None) << "he goes on choosing";

  const float then = yaw();
  devices->mouse.MoveTo({640, 300});
  devices->mouse.Press(engine::MouseButton::Left);
  world.Frames(1, 0.2);
  // The movement and the release fall into the same long frame, so the turn must not depend on a
  // frame in which the button is still held.
  devices->mouse.MoveTo({940, 300});
  devices->mouse.Release(engine::MouseButton::Left);
  world.Frames(2, 0.2);
  EXPECT_GT(std::abs(engine::DeltaAngle(then, yaw())), 20) << "a flick on a slow computer";
}

TEST_F(ControlsTest, ABuilderTakesNothingAwayFromTheOthers) {
  using player::building::AvatarObjectsPlacer;
  const Vector3 place{0, 0.3f, 2};
  const engine::Ref crate =
      engine::Copy(*engine::Template("templates/shared/Thing"), place, engine::Quaternion::identity)
          .Get<PlaceableObject>();
  Hit(Key::B);
  auto& hand = *engine::FindInScenes<AvatarObjectsPlacer>();
  // Choosing is switched off and the thing handed over directly, so that this doesn't depend on
  // what a click would hit.
  hand.DisableObjectsSelect();
  hand.GrabObject(crate);
  world.Frames(3);
  EXPECT_GT(Distance(crate->GetTransform().Position(), place), 0.3f);
  // The same key destroys a crate that he has placed himself; a shared thing has to survive it and
  // be back exactly where it was.
  Hit(Key::Backspace);
  ASSERT_TRUE(crate);
  EXPECT_EQ(crate->GetTransform().Position(), place);
  EXPECT_FALSE(hand.HasPlaceableObject());
}

TEST(BuildMode, LetsThePlayerBuildAsLongAsThereIsOne) {
  engine::TestWorld world;
  // Two at once, as when one scene is left while the next is there already: the flag may fall only
  // when the last of them has gone.
  auto &one = world.Add<BuildMode>(), &other = world.Add<BuildMode>();
  engine::DestroyNow(&one);
  EXPECT_TRUE(player::building::PlaceableObjectsManager::IsUserFromConfig);
  engine::DestroyNow(&other);
  EXPECT_FALSE(player::building::PlaceableObjectsManager::IsUserFromConfig);
}

}  // namespace
}  // namespace zevrin::app
