#include <cmath>

#include "app/PlayerAvatar.h"
#include "app/tests/Onlooker.h"
#include "app/tests/ProgramTest.h"
#include "avatar/HandTrackingEvents.h"
#include "engine/animation/Animator.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/CommandLine.h"
#include "engine/scene/FindInScenes.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Camera.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/View.h"
#include "engine/web/HttpServer.h"
#include "engine/xr/OpenXRLoader.h"
#include "engine/xr/testing/StandInHeadset.h"
#include "games/race/CompetitionTimeTracker.h"
#include "map/DistrictBehaviour.h"
#include "map/ZevMapCamera.h"
#include "map/ZevMapManager.h"
#include "player/SittingBehaviour.h"
#include "player/building/PlaceableObject.h"
#include "player/interaction/InteractiveObject.h"
#include "quellin/bridge/QuellinBridge.h"
#include "session/Environment.h"
#include "session/ZevConfig.h"
#include "world/Layers.h"

namespace zevrin::app {
namespace {

using engine::Pose, engine::Quaternion, engine::Scenes, engine::Transform, engine::Vector3;

/// Somebody on the rooftop. His headset lies before him on the table.
struct HeadsetProgramTest : ProgramTest {
  // The account and the visit scene are dealt with at the window, before there is a headset
  // picture. The callback given to Start names the first scene and makes the headset manager with
  // its OpenXR loader.
  void SetUp() override {
    engine::CommandLine::Set({"test", "--alone"});
    worn.wantsPictures = false;
    Start([] {
      session::ZevConfig::defaultSceneName = "Rooftop";
      auto& headsets = engine::Assets::Make<engine::XRManager>("Headsets");
      headsets.loaders = {&engine::Assets::Make<engine::OpenXRLoader>("OpenXR")};
    });
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    EXPECT_EQ(NextToast(), "You are signed in");
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && !IsSeen("LoadingSheet"); }));
    world.Frames(2);
    // Both hands start a quarter of a metre aside, 1.2 m up and 0.3 m ahead, in room coordinates.
    // Aim and grip are separate poses: PointAt turns the aim alone, so pointing leaves the grip
    // where it was.
    worn.right.aim = worn.right.grip = {{0.25f, 1.2f, 0.3f}};
    worn.left.aim = worn.left.grip = {{-0.25f, 1.2f, 0.3f}};
  }
  // Googletest runs this even after a fatal failure in SetUp, so the manager may not be there yet.
  void TearDown() override {
    if (auto* headsets = engine::XRManager::Instance()) headsets->DeinitializeLoader();
  }

  // "Person" exists only while the headset is worn, so its appearance tells that the switch has
  // happened; three more frames let body and eyes settle. A failed ASSERT leaves this helper
  // alone, not the test that called it.
  void PutOn() {
    worn.wantsPictures = true;
    ASSERT_TRUE(Until([] { return Scenes::FindObject("Person") != nullptr; }));
    world.Frames(3);
  }
  void TakeOff() {
    worn.wantsPictures = false;
    ASSERT_TRUE(world.Until([] { return !Scenes::FindObject("Person"); }, 3));
  }

  // Looked up anew at each call, because the object goes when the headset is taken off. It is
  // dereferenced unchecked, so call this, and whatever points a hand, only while the headset is
  // worn.
  static Transform& Person() { return Scenes::FindObject("Person")->GetTransform(); }
  static Transform& Eyes() { return engine::Camera::Main()->GetTransform(); }
  // Goes through Current each time, since a test may destroy the player and have another one
  // spawned.
  static Transform& Body() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
  // Height is dropped, so only sideways drift counts: eyes at (0.03, 1.7, 0.04) over a body at the
  // origin give 0.05.
  static float AsideOfBody() {
    const Vector3 way = Eyes().Position() - Body().Position();
    return Length(Vector3{way.x, 0, way.z});
  }

  /// On the screen that hangs before him.
  static Vector3 PlaceOnBoard(const Transform& control) {
    // Corners 0 and 2 lie diagonally opposite, so half their sum is the middle of the control. The
    // cast to a reference throws if the transform is not a RectTransform.
    const auto corners = dynamic_cast<const engine::RectTransform&>(control).WorldCorners();
    return TransformPoint(engine::ScreenBoard::Current()->FromScreen(),
                          (corners[0] + corners[2]) / 2);
  }
  // Made from two opposite corners: (100, 50) and (300, 90) become x 100, y 50, width 200, height
  // 40. The tests compare one control's y with another's Max().y to tell that it lies wholly
  // above.
  static engine::Rect OnScreen(const engine::SceneObject& object) {
    const auto corners = object.Get<engine::RectTransform>()->WorldCorners();
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
  }
  static engine::Rect OnScreen(const std::string& name) {
    return OnScreen(*Scenes::FindObject(name));
  }
  void PressByHand(const Transform& control) { PointAndPull(PlaceOnBoard(control)); }
  void PressByHand(const std::string& name) {
    const auto* control = Scenes::FindObject(name);
    ASSERT_TRUE(control) << name << " is not there";
    PressByHand(control->GetTransform());
  }
  // Keys are found by object name, which is the letter itself, save for the space. Each letter is
  // a full point and pull, so the right hand's aim ends on the last key.
  void TypeByHand(const std::string& text) {
    for (const char letter : text) PressByHand(letter == ' ' ? "Blank" : std::string(1, letter));
  }
  // The place is taken into room coordinates first, as the hand's pose is kept there. For a hand
  // at (0.25, 1.2, 0.3) and a local place (0.25, 1.2, 2.3) the way is (0, 0, 2), straight ahead.
  void PointAt(const Vector3& place) {
    Pose& hand = worn.right.aim;
    hand.rotation = Quaternion::LookRotation(Person().ToLocalPoint(place) - hand.position);
    world.Frames(2);
  }
  void PointAndPull(const Vector3& place) {
    PointAt(place);
    Push("input/trigger/value", worn.right);
  }
  // Pressed and released states each last two frames, so the program gets to see both the press
  // and the letting go.
  void Push(const char* button, engine::StandInHeadset::Hand& hand) {
    hand.buttons[button] = 1;
    world.Frames(2);
    hand.buttons[button] = 0;
    world.Frames(2);
  }
  // Letting go matters as much as pushing: a stick held forward on the right hand aims a teleport,
  // and its release makes the jump. The three frames at the end let that happen.
  void Push(engine::Vector2 stick, double seconds, engine::StandInHeadset::Hand& hand) {
    hand.stick = stick;
    world.Seconds(seconds);
    hand.stick = {};
    world.Frames(3);
  }

  // Plugged in while the fixture is constructed, thus before SetUp makes the manager that looks
  // for headsets.
  engine::StandInHeadset& worn = engine::StandInHeadset::Plug();
};

TEST_F(HeadsetProgramTest, APersonSignsInByTheCodeOfTheAccountScreen) {
  Press("OpenAccount");
  Press("AskForCode");
  // Read afresh at each call, because the label gets its code some time after the button is
  // pressed. The finished code is copied below before signing out.
  const auto code = [] { return Scenes::FindObject("HeadsetCode")->Get<engine::Label>()->text; };
  ASSERT_TRUE(Until([&] { return code().size() == 6; }));
  const std::string digits = code();
  SignOut();
  ASSERT_TRUE(Until([] { return IsSeen("SignIn"); }));

  PutOn();
  ASSERT_TRUE(IsSeen("AccountCode"));
  PressByHand("AccountCode");
  ASSERT_TRUE(IsSeen("Keyboard"));
  // Two digits are typed and the other four pasted, which shows that pasting adds to the text:
  // with 123456, "12" is followed by "3456".
  TypeByHand(digits.substr(0, 2));
  engine::Clipboard::Set(digits.substr(2));
  PressByHand("Paste");
  EXPECT_EQ(TextIn("AccountCode"), digits);
  // The lower edge of each control must lie above the upper edge of the keys, so he can see what
  // he writes and press on.
  for (const char* other : {"AccountCode", "UseCode"}) {
    EXPECT_GT(OnScreen(other).y, OnScreen("Keys").Max().y) << "the keyboard covers " << other;
  }
  PressByHand("Return");
  EXPECT_FALSE(IsSeen("Keyboard"));
  EXPECT_TRUE(Until([] { return session::ZevConfig::IsLoggedIn(); }));
}

TEST_F(HeadsetProgramTest, WhoeverTakesItOffWhileHeWritesFindsTheKeyboardAgain) {
  PutOn();
  PressByHand("WriteByHand");
  ASSERT_TRUE(IsSeen("Keyboard"));
  TypeByHand("hi");
  TakeOff();
  EXPECT_FALSE(IsSeen("Keyboard"));
  PutOn();
  EXPECT_TRUE(IsSeen("Keyboard"));
  // No field is pressed again after the headset is back on: the keyboard must still write to the
  // same line, after the "hi" already there.
  TypeByHand(" you");
  EXPECT_EQ(TextIn("Line"), "hi you");
}

TEST_F(HeadsetProgramTest, WhileHeWritesHeReachesTheButtonsThatComeNext) {
  // Presses the field, then checks that the button is neither under the keyboard nor cut off by a
  // scrolled list. The frames before and after the press give the layout time to move.
  const auto expectInReach = [&](const std::string& field, const std::string& button) {
    world.Frames(3);
    PressByHand(field);
    world.Frames(3);
    ASSERT_TRUE(IsSeen("Keyboard"));
    const auto area = OnScreen(button);
    EXPECT_GT(area.y, OnScreen("Keys").Max().y) << "the keyboard covers " << button;
    // Climbs from the button through all its parents, since clip areas may be nested and each can
    // hide it. One unit of slack is allowed: a button at 300 passes in an area that begins at 301,
    // but not at 302.
    for (const auto* at = &Scenes::FindObject(button)->GetTransform(); at; at = at->Parent()) {
      if (!at->Owner().Get<engine::ClipArea>()) continue;
      EXPECT_GE(area.y, OnScreen(at->Owner()).y - 1) << button << " is cut off";
    }
  };
  PutOn();
  Push("input/menu/click", worn.left);
  PressByHand("GoToMeetup");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupForm"); }));
  expectInReach("MeetupName", "MeetupEnter");
  Push("input/b/click", worn.right);
  TakeOff();
  SignOut();
  ASSERT_TRUE(Until([] { return IsSeen("SignIn"); }));

  PutOn();
  expectInReach("Email", "GoOnAsGuest");
  engine::Clipboard::Set("new@home.test");
  PressByHand("Paste");
  PressByHand("Next");
  ASSERT_TRUE(Until([] { return IsSeen("NewPassword"); }));
  expectInReach("NewPassword", "Register");
}

TEST_F(HeadsetProgramTest, OneLooksWalksTurnsAndTeleportsAsOneself) {
  engine::Application::SetFocus(false);  // the desktop shows another window
  PutOn();
  EXPECT_NEAR(Eyes().Position().y - Body().Position().y, 1.7, 0.05);
  EXPECT_LT(AsideOfBody(), 0.05);
  // Held by value, so that it keeps the old picture while the headset goes on to receive new ones.
  const auto before = worn.pictures[0].pixels;
  worn.head.rotation = Quaternion::Euler(0, 90, 0);
  world.Frames(2);
  EXPECT_NE(worn.pictures[0].pixels, before);

  const Vector3 start = Body().Position();
  // The head was turned by 90 degrees just before, so walking along the gaze differs from walking
  // along the first direction.
  Push({0, 1}, 0.5, worn.left);
  const Vector3 walked = Body().Position() - start;
  EXPECT_GT(Dot(walked, Eyes().Forward()), 1) << "to where he looks";
  EXPECT_LT(AsideOfBody(), 0.1);

  const Vector3 ahead = Eyes().Forward();
  // The stick is held for a whole second and yet the view turns by 45 degrees just once: turning
  // goes in steps, one for each push.
  Push({1, 0}, 1, worn.right);
  EXPECT_NEAR(Angle(ahead, Eyes().Forward()), 45, 1);

  Body().SetPosition({0, 0, 0});
  world.Frames(3);
  // A hand 1.2 m up and pitched 30 degrees down meets the floor 1.2 / tan 30, about 2.1 m, ahead
  // of itself. The tolerance covers the hand's own offset from the body, which stands at the
  // origin.
  worn.right.aim.rotation = Quaternion::Euler(30, 0, 0);
  Push({0, 1}, 0.2, worn.right);
  world.Seconds(1);
  EXPECT_NEAR(Length(Body().Position()), 2.1, 0.6) << "where the ray met the floor";
  EXPECT_LT(AsideOfBody(), 0.1);
}

TEST_F(HeadsetProgramTest, WhoeverASpaceBringsAnewLooksAhead) {
  PutOn();
  // The first player has to go at once, so that those the spawner brings are the ones Body and
  // Eyes find.
  engine::DestroyNow(Scenes::FindObject("Player"));
  engine::BuildObjects(engine::ParseJson(R"({"objects": [{"name": "Spawner", "components": [
      {"type": "PlayerSpawner", "playerPrefab": "templates/Player"},
      {"type": "TimerEngineEvent", "defaultTimerDuration": 0.1,
       "onTimerEnd": [{"to": "Spawner", "call": "SpawnPlayer"}]}]}]})"),
                       "spawner");
  // Switching the spawner off and on starts its 0.1 s timer afresh, and half a second is ample for
  // it to end. Two rounds are needed: the second begins with a view that has been turned.
  for (int time = 0; time < 2; ++time) {
    Find("Spawner")->SetActive(false);
    Find("Spawner")->SetActive(true);
    world.Seconds(0.5);
    EXPECT_LT(Angle(Eyes().Forward(), Vector3::forward), 5);
    EXPECT_LT(AsideOfBody(), 0.1);
    // Leaves the view turned by more than 40 degrees, so the next round can pass only if spawning
    // undoes that turn.
    Push({1, 0}, 0.2, worn.right);
    ASSERT_GT(Angle(Eyes().Forward(), Vector3::forward), 40);
  }
}

TEST_F(HeadsetProgramTest, LeaningTowardsAWallHeDoesNotSeeThroughIt) {
  PutOn();
  Body().SetPosition({0, 0, 0});
  world.Frames(3);
  // Flattened to the ground, so that a slight tilt of the gaze can't tilt the wall or spoil the
  // distances.
  const Vector3 ahead = Normalized(Vector3{Eyes().Forward().x, 0, Eyes().Forward().z});
  auto& wall = world.Add<engine::BoxCollider>("Wall");
  wall.SetSize({4, 4, 0.2f});
  wall.GetTransform().SetPosition(ahead + Vector3{0, 1, 0});
  wall.GetTransform().SetRotation(Quaternion::LookRotation(ahead));
  // The wall is 0.2 m thick and its middle stands 1 m ahead, so the near face is at 0.9.
  const auto toWall = [&] { return 0.9f - Dot(Eyes().Position(), ahead); };

  const Vector3 stood = worn.head.position;
  // Sixty steps of 2 cm make 1.2 m, which unhindered would carry the eyes about 0.3 m past the
  // near face. The check runs in every frame, because a single frame inside the wall would already
  // show what lies behind it.
  for (int i = 0; i < 60; ++i) {
    worn.head.position += Vector3::forward * 0.02f;
    world.Frames();
    EXPECT_GT(toWall(), 0.1);
  }
  EXPECT_LT(toWall(), 0.25) << "he can look closely";
  // The real head went further than the eyes were let. Once it is back, the eyes must be back too
  // within three frames, without first working off the part that was held back.
  worn.head.position = stood;
  world.Frames(3);
  EXPECT_GT(toWall(), 0.5) << "leaning back he leaves it at once";
}

TEST_F(HeadsetProgramTest, WhoSitsBeforeAWallDoesNotLeanThroughIt) {
  PutOn();
  Body().SetPosition({0, 0, 0});
  Body().Owner().Get<player::SittingBehaviour>()->SetIsSitting(true);
  world.Frames(3);
  const Vector3 ahead = Body().Forward();
  auto& wall = world.Add<engine::BoxCollider>("Wall");
  wall.SetSize({4, 4, 0.2f});
  wall.GetTransform().SetPosition(ahead * 0.6f + Vector3{0, 1, 0});
  wall.GetTransform().SetRotation(Quaternion::LookRotation(ahead));
  // The capsule reaches from 0.25 to 0.65 m ahead and so overlaps the wall's near face at 0.5. It
  // must neither stop the head nor keep the wall from being noticed: the last check wants the eyes
  // more than 0.25 m ahead, that is, within the capsule.
  auto& somebody = world.Add<engine::CapsuleCollider>("Somebody");  // who stands between them
  somebody.SetRadius(0.2f);
  somebody.Owner().tag = "Player";
  somebody.Owner().layer = NumberOf(world::Layer::Player);
  somebody.GetTransform().SetPosition(ahead * 0.45f + Vector3{0, 1, 0});
  const auto toWall = [&] { return 0.5f - Dot(Eyes().Position(), ahead); };
  // Forty steps of 2 cm make 0.8 m, enough to pass the wall's face at 0.5 m if nothing held the
  // eyes.
  for (int i = 0; i < 40; ++i) {
    worn.head.position += Vector3::forward * 0.02f;
    world.Frames();
    EXPECT_GT(toWall(), 0.1);
  }
  EXPECT_LT(toWall(), 0.25) << "he can look closely";
}

TEST_F(HeadsetProgramTest, ThePictureRisesAndSinksOnlyAsHisHeadDoes) {
  // What the program adds to the real height of the head. Nodding moves the eyes and the head
  // alike and so leaves this unchanged; whatever does change it is the program's doing.
  const auto lift = [&] {
    return Eyes().Position().y - Body().Position().y - worn.head.position.y;
  };
  // One stretch of time, played in order from the state the one before has left, so the rows can't
  // be swapped freely. The numbers hang together: real eyes at 1.2 m with a lift of 0.28 are shown
  // at 1.48, and on a seat in the world 1.2 - 0.1 and 1.7 - 0.6 both give 1.1. Kneeling at 0.9 m
  // for 8 s gets no lift at all.
  const struct {
    const char* what;
    float eyes, nods;  // metres, in his room
    bool sits;         // in the world
    // Push of the left stick, forward for the first half and back for the second, so that the walk
    // ends near where it began.
    float speed;
    double seconds;
    float lifted;  // at the end
    // How often the lift may jump. Rows that leave it out allow none, so any change of height
    // there must fail.
    int cuts = 0;
  } parts[] = {
      {"stands", 1.7f, 0.1f, false, 0, 2, 0},
      {"kneels", 0.9f, 0, false, 0, 8, 0},
      {"gets up", 1.7f, 0, false, 0, 2, 0},
      {"sits down in his room", 1.2f, 0.03f, false, 0, 12, 0.28f, 1},
      {"nods", 1.2f, 0.07f, false, 0, 4, 0.28f},
      {"walks by the stick", 1.2f, 0.03f, false, 0.5f, 0.5, 0.28f},
      {"stops", 1.2f, 0.03f, false, 0, 4, 0.28f},
      {"sits down in the world", 1.2f, 0, true, 0, 2, -0.1f, 1},
      {"bends", 1, 0.1f, true, 0, 6, -0.1f},
      {"gets up in his room", 1.7f, 0, true, 0, 2, -0.6f, 1},
      {"gets up in the world", 1.7f, 0, false, 0, 2, 0, 1},
      {"presses to sit down", 1.7f, 0, true, 0, 0.5, -0.6f, 1},
      {"then does so in his room", 1.2f, 0, true, 0, 2, -0.1f, 1},
  };
  PutOn();
  auto& sitting = *Body().Owner().Get<player::SittingBehaviour>();
  for (const auto& part : parts) {
    sitting.SetIsSitting(part.sits, player::SittingMode::SittingOnChair);
    int cuts = 0;
    // Taken after the sitting state is set but before a frame has run, so a jump in the very first
    // frame is counted as well.
    float before = lift();
    for (double second = 0; second < part.seconds; second += 0.05) {
      worn.left.stick = {0, second < part.seconds / 2 ? part.speed : -part.speed};  // and back
      const auto nod = static_cast<float>(std::sin(second * 2));
      worn.head.position.y = part.eyes + part.nods * nod;
      world.Frames(1, 0.05);
      const float now = lift();
      // The exchange hands back the last lift and stores the new one in the same step. More than 1
      // cm within one frame of 0.05 s counts as a cut; a change spread over several such frames
      // would count several times and fail too.
      if (std::abs(now - std::exchange(before, now)) > 0.01f) ++cuts;
    }
    EXPECT_NEAR(lift(), part.lifted, 0.05) << part.what;
    EXPECT_EQ(cuts, part.cuts) << part.what;
  }
  sitting.SetSitting(false);
  // Put on while already seated, the headset shows the eyes at 1.48 m at once: the lift is 0.33
  // for real eyes at 1.15 and 0.18 for 1.3, with no wait as in the rows above.
  for (const float eyes : {1.15f, 1.3f}) {
    TakeOff();
    worn.head.position.y = eyes;
    PutOn();
    EXPECT_NEAR(lift(), 1.48 - eyes, 0.02) << "he has sat down before he puts it on again";
  }
}

TEST_F(HeadsetProgramTest, WhoeverPutsItOnBeforeItKnowsWhereItIsBecomesNoGiant) {
  // Pictures are wanted while the headset has no position yet. A height measured in that half
  // second would be wrong, so the eyes must still end up 1.7 m above the feet once it is found.
  worn.isFound = false;
  worn.wantsPictures = true;
  world.Seconds(0.5);
  worn.isFound = true;
  PutOn();
  EXPECT_NEAR(Eyes().Position().y - Body().Position().y, 1.7, 0.05);
}

TEST_F(HeadsetProgramTest, HeSeesFromWhereTheHeadOfHisAvatarIs) {
  using player::SittingMode;
  worn.head.position.y = 1.2f;  // he sits in his room
  PutOn();
  auto& sitting = *Body().Owner().Get<player::SittingBehaviour>();
  auto& model = *Body().Owner().GetDownwards<engine::Animator>();
  // As saved models are.
  for (const auto& [longer, size] : {std::pair{0.0f, 1.0f}, {0.0f, 1.4f}, {0.15f, 1.0f}}) {
    // Adds to what the neck has already, so lengths pile up from round to round. Only the last
    // round adds something, 0.15, and it does so with the size back at 1.
    model.Bone("Neck")->SetLocalPosition(model.Bone("Neck")->LocalPosition() +
                                         Vector3::up * longer);
    model.GetTransform().SetLocalScale(Vector3::one * size);
    for (const SittingMode mode :
         {SittingMode::None, SittingMode::SittingOnGround, SittingMode::SittingOnChair,
          SittingMode::SittingLegsCrossed, SittingMode::Laying, SittingMode::Levitating}) {
      // None stands for being on his feet; each other mode is a way to sit, lie or float. The 40
      // frames of 0.05 s that follow give the pose two seconds to settle before eyes and head bone
      // are compared.
      sitting.SetIsSitting(mode != SittingMode::None, mode);
      world.Frames(40, 0.05);
      EXPECT_NEAR(Eyes().Position().y, model.Bone("Head")->Position().y, 0.1)
          << longer << " " << size << " " << static_cast<int>(mode);
    }
  }
}

TEST_F(HeadsetProgramTest, HeRunsARaceOnFoot) {
  session::ZevConfig::Instance->LoadSceneRequest("Track");
  ASSERT_TRUE(ComesTo("Track"));
  PutOn();
  // Tries a real teleport by the right stick and tells whether the body went more than 1 m; the
  // ray meets the floor about 2 m off, so a jump that works is well beyond that.
  const auto canJump = [&] {
    const Vector3 from = Body().Position();
    worn.right.aim.rotation = Quaternion::Euler(30, 0, 0);
    Push({0, 1}, 0.2, worn.right);
    world.Seconds(1);
    return Distance(Body().Position(), from) > 1;
  };
  EXPECT_TRUE(canJump());
  auto& clock = *Scenes::FindObject("Race")->Get<games::race::CompetitionTimeTracker>();
  // The clock is started and ended directly, without running the course, as teleporting depends on
  // the race being on and not on the way there.
  clock.OnStartCompetition();
  EXPECT_FALSE(canJump());
  clock.OnEndCompetition();
  EXPECT_TRUE(canJump());
}

TEST_F(HeadsetProgramTest, ButtonsOpenTheMenuAndLeadBack) {
  PutOn();
  Push("input/menu/click", worn.left);
  EXPECT_TRUE(IsSeen("Menu"));
  Push("input/b/click", worn.right);
  EXPECT_FALSE(Scenes::FindObject("Menu"));
  // The same button again, now that no menu is left to close, asks whether he wants to leave.
  Push("input/b/click", worn.right);
  EXPECT_TRUE(IsSeen("Leaving"));
  PressByHand("Stay");
  EXPECT_FALSE(Scenes::FindObject("Leaving"));
}

TEST_F(HeadsetProgramTest, WhoSitsLooksWhereHisSeatDoesAndGetsUpToTeleport) {
  PutOn();
  Body().SetPosition({-2.2f, 0, 4.8f});  // before a sofa that looks back at him
  world.Seconds(1);
  ASSERT_TRUE(IsSeen("Offer"));
  EXPECT_FALSE(IsSeen("Key")) << "he has no E";
  // He stands 10 cm ahead of his usual spot when he sits down, so the view has to be brought over
  // the seat anew and not merely turned.
  worn.head.position.z += 0.1f;
  const Vector3 offer = PlaceOnBoard(Scenes::FindObject("Offer")->GetTransform());
  Pose& idle = worn.left.aim;  // points at a button
  idle.rotation = Quaternion::LookRotation(Person().ToLocalPoint(offer) - idle.position);
  world.Frames(2);
  // The right hand pulls while the left ray rests on the offer. The pull must still seat him,
  // though the hand that pulls is not the one that points there.
  Push("input/trigger/value", worn.right);
  const auto& sitting = *Body().Owner().Get<player::SittingBehaviour>();
  ASSERT_TRUE(sitting.IsSitting());
  EXPECT_LT(Angle(Eyes().Forward(), Body().Forward()), 2);
  EXPECT_GT(Body().ToLocalPoint(Eyes().Position()).z, 0) << "he sees his own back";

  // Holds the stick forward without letting go, so the aim stays open and the caller decides how
  // it ends. The hand is turned aside by 60 degrees and down by 40.
  const auto aimAtFloor = [&] {
    worn.right.aim.rotation = Quaternion::Euler(40, 60, 0);
    worn.right.stick = {0, 1};
    world.Frames(5);
  };
  const Vector3 seat = Body().Position();
  aimAtFloor();
  // Opening the menu in the middle of an aim must drop it. The stick is let go while the menu is
  // open, and after closing it the body must be at exactly the same place.
  Push("input/menu/click", worn.left);
  worn.right.stick = {};
  world.Frames(3);
  Push("input/menu/click", worn.left);
  world.Frames(3);
  EXPECT_EQ(Body().Position(), seat) << "the menu has ended that aim";

  aimAtFloor();
  worn.right.stick = {};
  world.Seconds(1);
  EXPECT_FALSE(sitting.IsSitting());
  EXPECT_GT(Distance(Body().Position(), seat), 1);
  EXPECT_LT(AsideOfBody(), 0.1);
}

TEST_F(HeadsetProgramTest, OfAllThatStandsBeforeHimOnlyHisHandsHideTheScreen) {
  PutOn();
  Push("input/menu/click", worn.left);
  auto& parcel = engine::SceneObject::Make("Parcel").Add<engine::MeshRenderer>();
  parcel.mesh = engine::Assets::Load<engine::Mesh>("meshes/Ball");
  // Unlit magenta reaches the picture unchanged by any lamp, so isSeen can look for that exact
  // colour.
  parcel.OwnMaterial().shader = "Unlit";
  parcel.OwnMaterial().colors["_Color"] = {1, 0, 1, 1};
  const Vector3 menu = PlaceOnBoard(*Scenes::FindObject("Menu")->GetTransform().Find("Panel"));
  const auto isSeen = [&] {
    world.Frames(2);
    return std::ranges::count(worn.pictures[0].pixels, engine::Color32{255, 0, 255, 255}) > 0;
  };
  // Both places lie between the eyes and the panel. The size shrinks with the distance, 0.07 at
  // 0.7 and 0.02 at 0.2, so the parcel looks equally large and can't be missed for being small.
  for (const float way : {0.7f, 0.2f}) {
    parcel.GetTransform().SetPosition(Lerp(Eyes().Position(), menu, way));
    parcel.GetTransform().SetLocalScale(Vector3::one * 0.1f * way);
    EXPECT_FALSE(isSeen()) << way;
  }
  parcel.GetTransform().SetParent(&FindBelow(Body().Owner(), "RightHand")->GetTransform());
  EXPECT_TRUE(isSeen()) << "it is a part of him";
  parcel.GetTransform().SetParent(nullptr);
  EXPECT_FALSE(isSeen());
  // With the menu closed the parcel shows again, which proves that it was in view all along and
  // that the open screen was what hid it.
  Push("input/menu/click", worn.left);
  EXPECT_TRUE(isSeen());
}

TEST_F(HeadsetProgramTest, ThingsArePutAboutByPointing) {
  using player::building::PlaceableObject;
  PutOn();
  Push("input/menu/click", worn.left);
  PressByHand("BeginBuilding");
  ASSERT_TRUE(IsSeen("Things"));
  PressByHand(*Scenes::FindObject("Things")->GetTransform().Children().front());
  const Vector3 place = Body().Position() + Vector3{0.5f, 0, 2};
  PointAndPull(place);
  // The hand is turned up and away: a thing still hanging on the ray would follow it, and the
  // distance check below would fail.
  worn.right.aim.rotation = Quaternion::Euler(-60, 0, 0);
  world.Frames(3);
  const engine::Ref crate = engine::FindInScenes<PlaceableObject>();
  ASSERT_TRUE(crate);
  EXPECT_NEAR(Distance(crate->GetTransform().Position(), place), 0.3, 0.05) << "it stays there";

  // Pointing at the crate chooses what the buttons act on. Pressing a button moves the ray off it,
  // so it has to be pointed at again before the next one.
  PointAt(crate->GetTransform().Position());
  PressByHand("Larger");
  EXPECT_GT(crate->GetTransform().LocalScale().x, 0.62);
  PointAt(crate->GetTransform().Position());
  PressByHand("TakeAway");
  // The Ref turns false once its object is destroyed, so this tells that the crate is really gone.
  EXPECT_FALSE(crate);
}

TEST_F(HeadsetProgramTest, WhoeverBuildsGoesAboutExceptWhereHisStickScrolls) {
  PutOn();
  Push("input/menu/click", worn.left);
  // One push turns by 45 degrees if it turns at all, so 40 divides the two cases clearly.
  const auto turns = [&] {
    const Vector3 ahead = Eyes().Forward();
    Push({1, 0}, 0.2, worn.right);
    return Angle(ahead, Eyes().Forward()) > 40;
  };
  EXPECT_FALSE(turns()) << "the menu is open";
  PressByHand("BeginBuilding");
  ASSERT_TRUE(IsSeen("Things"));
  const Vector3 things = PlaceOnBoard(Scenes::FindObject("Things")->GetTransform());
  // While the ray lies on the list, the stick belongs to scrolling. Pointing at the floor below
  // gives it back to turning and, further down, to teleporting.
  PointAt(things);
  EXPECT_FALSE(turns());
  worn.right.aim.rotation = Quaternion::Euler(60, 0, 0);
  world.Frames(2);
  EXPECT_TRUE(turns());
  Body().SetPosition({0, 0, 0});
  world.Frames(3);
  worn.right.aim.rotation = Quaternion::Euler(30, 0, 0);
  Push({0, 1}, 0.2, worn.right);
  world.Seconds(1);
  EXPECT_GT(Length(Body().Position()), 1);
}

TEST_F(HeadsetProgramTest, WhoeverLooksAtAPostcardBuysItOnlyByAnotherPull) {
  session::ZevConfig::Instance->LoadSceneRequest("Market");
  ASSERT_TRUE(ComesTo("Market"));
  PutOn();
  // Reads the account from the local backend, whose Change hands its data to the callback; here
  // nothing is altered.
  const auto balance = [this] {
    double left = 0;
    local->GetBackend().Change([&](const auto& data) { left = data.people[0].balance; });
    return left;
  };
  const double before = balance();
  auto& stand = *Scenes::FindObject("Track card");
  ASSERT_TRUE(Until([&] { return FindBelow(stand, "Look") != nullptr; }));
  auto& look = *stand.GetDownwards<player::interaction::InteractiveObject>();
  Body().SetPosition({0, 0, 3.7f});
  world.Seconds(1);
  look.Interact();
  world.Frames(2);
  // Opened once only to learn where the button will appear. After closing it, the hand can aim at
  // that very spot before the button is there.
  const Vector3 buy = PlaceOnBoard(Scenes::FindObject("Buy")->GetTransform());
  Push("input/b/click", worn.right);
  ASSERT_FALSE(IsSeen("Buy"));

  PointAt(buy);
  world.Seconds(1);
  // The first pull opens the card and the second follows 0.2 s later, with the ray already on the
  // button. Neither may buy, or a hasty double pull would cost money.
  for (int pull = 0; pull < 2; ++pull) {
    Push("input/trigger/value", worn.right);
    EXPECT_TRUE(IsSeen("Buy"));
    world.Seconds(0.2);
  }
  // The condition is never met, so this only lets time pass: a purchase sent by mistake would have
  // arrived before the balance is compared.
  Until([] { return false; }, 60);
  EXPECT_EQ(balance(), before);
  Push("input/trigger/value", worn.right);
  EXPECT_TRUE(Until([&] { return balance() < before; }));
}

TEST_F(HeadsetProgramTest, TheCityLiesBeforeHimLikeATable) {
  PutOn();
  engine::OpenScene("scenes/ZevMap");
  // Returns null until the map has loaded the district, which lets the wait below ask again and
  // again.
  const auto harbour = [] {
    const auto* district = Scenes::FindObject("Harbour");
    return district ? district->Get<map::DistrictBehaviour>() : nullptr;
  };
  const auto count = [] {
    const auto* line = Scenes::FindObject("Count");
    return line ? line->GetAllDownwards<engine::Label>().back()->text : "";
  };
  ASSERT_TRUE(Until([&] { return harbour() && harbour()->districtTexture() && count() == "0"; }));
  world.Seconds(2);
  // Measured in room coordinates, where the wearer's scale is taken out: the city spans hundreds
  // of units in the world, yet its middle is about 1.1 m from his head.
  const Vector3 middle = Person().ToLocalPoint(map::ZevMapCamera::Instance->Pivot());
  EXPECT_NEAR(Distance(middle, worn.head.position), 1.1, 0.1) << "within reach of his hands";

  std::optional<Vector3> plot;
  // Tries x at 10, 30 and so on up to 290 along one line of the district and keeps the first free
  // parcel. Which one it is depends on the map's data, so no fixed place is assumed.
  for (float x = 10; x < 300 && !plot; x += 20) {
    const Vector3 place = harbour()->GetTransform().Position() + Vector3{x, 0, 30};
    const auto* parcel = harbour()->TryGetParcel(place);
    if (parcel && map::ZevMapManager::IsFree(parcel->status_id)) plot = place;
  }
  ASSERT_TRUE(plot);
  PointAndPull(*plot);
  EXPECT_TRUE(Until([&] { return count() == "1"; }));

  const Vector3 before = map::ZevMapCamera::Instance->Pivot();
  Push({1, 0}, 0.5, worn.left);
  EXPECT_GT(map::ZevMapCamera::Instance->Pivot().x, before.x + 100);

  Push("input/b/click", worn.right);
  ASSERT_TRUE(ComesTo("Rooftop"));
  world.Frames(3);
  EXPECT_NEAR(Eyes().Position().y - Body().Position().y, 1.7, 0.05) << "he is no giant any more";
}

TEST_F(HeadsetProgramTest, ChoosingClothesHeSeesHimselfBesideThePanel) {
  PutOn();
  Push("input/menu/click", worn.left);
  PressByHand("ChangeClothes");
  ASSERT_TRUE(Until([] { return IsSeen("Mirror"); }));
  world.Frames(3);
  const auto& mirror = *Scenes::FindObject("MirrorEye");
  EXPECT_GT(mirror.Get<engine::Camera>()->target->Width(), 200);
  // From the camera to the body, measured along the camera's gaze: more than 1 means that he
  // stands in front of it and not behind or too close.
  const Vector3 way = Body().Position() - mirror.GetTransform().Position();
  EXPECT_GT(Dot(way, mirror.GetTransform().Forward()), 1);
}

TEST_F(HeadsetProgramTest, OthersSeeHisHandsSeeHimSitAndReadWhatHeWrites) {
  ASSERT_TRUE(Until([] { return Presence::Instance && !Room().empty(); }));
  const Onlooker other;
  ASSERT_TRUE(Until([&] { return other.Sees() != nullptr; }));
  const auto rightHand = [](const engine::SceneObject& avatar) {
    return FindBelow(avatar, "RightHand")->GetTransform().Position();
  };
  PutOn();
  // Only the grip is moved: the avatar's hand follows the grip, while the ray used for pressing
  // keeps its own pose.
  worn.right.grip.position = {0.3f, 1.6f, 0.35f};
  world.Seconds(1);
  const Vector3 held = Person().ToWorldPoint(worn.right.grip.position);
  EXPECT_LT(Distance(rightHand(Body().Owner()), held), 0.15);
  EXPECT_TRUE(Until([&] { return Distance(rightHand(*other.Sees()), held) < 0.2f; }))
      << rightHand(*other.Sees()).y << " instead of " << held.y;

  // Remembered before tracking is lost, to show later that the hand the other person sees has left
  // its old place while the right one has stayed.
  const Vector3 left = FindBelow(*other.Sees(), "LeftHand")->GetTransform().Position();
  worn.left.isTracked = false;
  Until([] { return false; }, 200);
  world.Seconds(2);
  EXPECT_LT(Distance(rightHand(Body().Owner()), held), 0.15) << "only the left one is out of sight";
  EXPECT_LT(Distance(rightHand(*other.Sees()), held), 0.2);
  EXPECT_GT(Distance(FindBelow(*other.Sees(), "LeftHand")->GetTransform().Position(), left), 0.1);
  // Both hands are tracked again before the writing starts.
  worn.left.isTracked = true;

  PressByHand("WriteByHand");
  ASSERT_TRUE(IsSeen("Keyboard"));
  TypeByHand("well");
  PressByHand("Signs");
  PressByHand("w");  // that key says ? now
  PressByHand("Return");
  EXPECT_TRUE(Until([&] {
    const auto* bubble = FindBelow(*other.Sees(), "Bubble");
    return bubble && bubble->Get<engine::WorldLabel>()->text.find("well?") != std::string::npos;
  }));

  Body().SetPosition({-2.2f, 0, 4.8f});
  // After the keyboard the ray still points at the last key, so it is set straight ahead before
  // the pull that takes the seat.
  worn.right.aim.rotation = Quaternion::identity;
  world.Seconds(1);
  Push("input/trigger/value", worn.right);
  EXPECT_TRUE(Until([&] { return other.Sees()->Get<player::SittingBehaviour>()->IsSitting(); }));
}

/// Its bones lie along y. The left palm looks along -x, the right one along x.
std::string ModelWithHands() {
  std::string nodes, arms;
  // Nodes refer to their children by index, and these are appended after three that come with the
  // sample model. If that number changed there, this one would have to follow.
  int count = 3;
  // Appends one node and returns its index. Children have to be added first, as their indices go
  // into the parent's text: the first thumb gives 3 for its end, 4 for the bone that holds it and
  // 5 for the one before. The left hand is then 15, its forearm 16 and its arm 17.
  const auto add = [&](const std::string& name, const std::string& place, const std::string& below,
                       const std::string& turn = "0, 0, 0, 1") {
    nodes += R"(, {"name": ")" + name + R"(", "translation": [)" + place + R"(], "rotation": [)" +
             turn + R"(], "children": [)" + below + "]}";
    return engine::ToText(count++);
  };
  for (const std::string side : {"Left", "Right"}) {
    std::string knuckles;
    for (const auto& [finger, aside] : {std::pair<std::string, std::string>{"Thumb", "0.04"},
                                        {"Index", "0.02"},
                                        {"Middle", "0"},
                                        {"Pinky", "-0.04"}}) {
      const std::string name = side + "Hand" + finger;
      const auto end = add(name + "2", "0, 0.03, 0", add(name + "3", "0, 0.03, 0", ""));
      knuckles += (knuckles.empty() ? "" : ", ") + add(name + "1", "0, 0.09, " + aside, end);
    }
    const auto hand = add(side + "Hand", "0, 0.25, 0", knuckles);
    const bool isLeft = side == "Left";
    // A quarter turn about z lays each arm outwards: the left one runs from 0.2 along x, the right
    // one from -0.2 along -x.
    arms += (isLeft ? "" : ", ") + add(side + "Arm", isLeft ? "0.2, 1.4, 0" : "-0.2, 1.4, 0",
                                       add(side + "ForeArm", "0, 0.25, 0", hand),
                                       isLeft ? "0, 0, -0.7071, 0.7071" : "0, 0, 0.7071, 0.7071");
  }
  return engine::SampleModel(R"("skin": 0}])",
                             R"("skin": 0, "children": [)" + arms + "]}" + nodes + "]");
}

/// A bare hand, each joint of whose fingers is bent by so many degrees.
void Show(engine::StandInHeadset::Hand& hand, float bend) {
  hand.isBare = true;
  hand.joints.fill(hand.grip);
  // Follows the joint order of OpenXR, where 6, 11, 16 and 21 begin the four fingers; those stay
  // at the grip, as do the first three joints. Each later joint lies 4 cm further on and is turned
  // by the bend once more: with 40 degrees, joints 7 to 10 stand at 40, 80, 120 and 160.
  for (std::size_t i = 3; i < hand.joints.size(); ++i) {
    const bool isFirst = i >= 6 && i % 5 == 1;
    if (isFirst) continue;
    const Pose& before = hand.joints[i - 1];
    hand.joints[i] = {before.position + before.rotation * Vector3::forward * 0.04f,
                      before.rotation * Quaternion::Euler(bend, 0, 0)};
  }
}

TEST_F(HeadsetProgramTest, ABareHandBendsTheBuiltInOneWithoutTearingIt) {
  PutOn();
  for (const std::string side : {"Left", "Right"}) {
    std::map<std::string, Vector3> ways;  // from each bone to the next, in its own axes
    // The second bone's place in the axes of the first. Bending ought to turn bones and not shift
    // them, so this way must keep its direction.
    const auto wayOf = [&](const std::string& finger) {
      return FindBelow(Body().Owner(), side + "Hand" + finger + "2")
          ->GetTransform()
          .LocalPosition();
    };
    for (const char* finger : {"Thumb", "Index", "Pinky"}) ways[finger] = wayOf(finger);
    Show(side == "Left" ? worn.left : worn.right, 40);
    world.Frames(3);
    for (const auto& [finger, way] : ways) EXPECT_LT(Angle(wayOf(finger), way), 10) << finger;
  }
}

/// Knows how large the head of somebody's avatar is while he sees.
struct HeadWitness : engine::Component {
  void Look(engine::Ref<engine::Camera> eyes) {
    // Cameras other than his own eyes are passed over, as the head may have another size for them.
    if (eyes != engine::Camera::Main()) return;
    auto& avatar = PlayerAvatar::Current->Avatar()->Owner();
    size = ProgramTest::FindBelow(avatar, "Head")->GetTransform().LocalScale().x;
  }
  // Starts at full size, so the test fails if Look is never called.
  float size = 1;
};

TEST_F(HeadsetProgramTest, TheHandsOfHisSavedModelMoveAsHisOwnDo) {
  engine::HttpServer models;
  models.Answer("/own.glb", ModelWithHands());
  // The model comes from a server on this machine, so its host and port are entered as the one
  // place media may come from.
  session::Environment::Instance().Current().mediaHosts = {"127.0.0.1:" +
                                                           engine::ToText(models.Port())};
  ASSERT_TRUE(Until([] { return Presence::Instance && !Room().empty(); }));
  const Onlooker other;
  PutOn();
  engine::Assets::Load<engine::SharedInt>("variables/BodyVariant")->Set(2);
  engine::Assets::Load<engine::SharedText>("variables/ReadyPlayerMeLink")
      ->Set(models.Address() + "/own.glb");
  // Asks the same of his own avatar and of the copy the other person sees, so each check covers
  // the sending as well.
  const auto both = [&](const auto& check) {
    return Until([&] { return check(Body().Owner()) && check(*other.Sees()); }, 2000);
  };
  ASSERT_TRUE(Until([&] { return other.Sees() != nullptr; }));
  // "Face" comes with the loaded model, so finding it on both sides tells that the built-in body
  // has been replaced.
  ASSERT_TRUE(both([](const auto& avatar) { return FindBelow(avatar, "Face"); }));
  auto& witness = world.Add<HeadWitness>();
  engine::View::OnBeginCamera().Add(&witness, &HeadWitness::Look);
  world.Frames(2);
  EXPECT_LT(witness.size, 0.01f) << "he would see its face from within";

  const auto endOf = [](const engine::SceneObject& avatar, const std::string& finger) {
    // Cuts the finger's name after "Hand", so "LeftHandMiddle" leads to "LeftHand". The end of the
    // finger is then given in the axes of that hand and doesn't depend on where the arm is.
    const auto* hand = FindBelow(avatar, finger.substr(0, finger.find("Hand") + 4));
    const Vector3 end = FindBelow(avatar, finger + "3")->GetTransform().Position();
    return hand->GetTransform().ToLocalPoint(end);
  };
  const auto bothShow = [&](const std::string& finger, bool isBent) {
    // The left palm looks along -x, so its sign is turned round. A finger counts as bent if its
    // end stands more than 2 cm out towards the palm.
    const float palm = finger.starts_with("Left") ? -1 : 1;
    return both(
        [&](const auto& avatar) { return (endOf(avatar, finger).x * palm > 0.02f) == isBent; });
  };
  // Kept while the hand is still at rest, to compare after the bare hand has come and gone.
  const Vector3 thumb = endOf(Body().Owner(), "RightHandThumb");
  worn.left.buttons["input/squeeze/value"] = 1;
  EXPECT_TRUE(bothShow("LeftHandMiddle", true));
  EXPECT_TRUE(bothShow("LeftHandIndex", false)) << "he points";

  auto& glove = engine::SceneObject::Make("Glove").Add<avatar::HandTrackingEvents>();
  glove.handedness = avatar::Handedness::Right;
  Show(worn.right, 60);
  EXPECT_TRUE(bothShow("RightHandIndex", true));
  EXPECT_TRUE(glove.IsTracked()) << "a space shows that hand, too";
  Show(worn.right, 0);
  EXPECT_TRUE(bothShow("RightHandIndex", false));
  // The bones run along y, so the hand's up is the way its fingers point. The grip was never
  // turned, hence that must be the wearer's own ahead, to within about 26 degrees.
  EXPECT_TRUE(both([](const auto& avatar) {
    return Dot(FindBelow(avatar, "RightHand")->GetTransform().Up(), Person().Forward()) > 0.9f;
  })) << "it lies as he holds it";

  worn.right.isBare = false;
  worn.right.buttons["input/squeeze/value"] = 1;
  EXPECT_TRUE(bothShow("RightHandMiddle", true));
  EXPECT_TRUE(both([&](const auto& avatar) {
    return Distance(endOf(avatar, "RightHandThumb"), thumb) < 0.005f;
  })) << "nothing of the bare hand is left";
  Show(worn.right, 60);
  EXPECT_TRUE(bothShow("RightHandIndex", true));
  // Taken off while the finger is bent: the model must not be left with the last pose of the hand.
  TakeOff();
  EXPECT_TRUE(bothShow("RightHandIndex", false));
}

TEST_F(HeadsetProgramTest, WithoutTheHeadsetTheWindowIsBack) {
  for (int time = 0; time < 2; ++time) {  // he takes it off for a moment
    PutOn();
    EXPECT_FALSE(IsSeen("Offer"));
    TakeOff();
    world.Seconds(1);
    // At the window the camera stands about 6 m from the body, where in the headset it was at the
    // head.
    EXPECT_NEAR(Distance(Eyes().Position(), Body().Position()), 6, 1) << "behind him again";
    Press("OpenMenu");
    EXPECT_TRUE(Scenes::FindObject("Menu"));
    Press("OpenMenu");
    EXPECT_FALSE(Scenes::FindObject("Menu"));
  }
  PutOn();
  // Pulling the plug must lead back to the window just as taking it off does. It comes last, as
  // the headset isn't plugged in again.
  worn.Unplug();
  ASSERT_TRUE(world.Until([] { return !Scenes::FindObject("Person"); }, 3));
  Press("OpenMenu");
  EXPECT_TRUE(Scenes::FindObject("Menu"));
}

}  // namespace
}  // namespace zevrin::app
