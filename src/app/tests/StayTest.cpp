/*
 * Plays what a signed-in person does while she stays in the program: going through doors and to
 * the city map, showing a screen on stage, muting, signing out. The fixture starts the program,
 * signs Ada in and waits for the Wardrobe; the tests then press menu entries or deliver scene
 * names and let frames pass until the expected state comes. Much of the state is static or held by
 * objects that are replaced with their scene, so the tests look up avatar and voice owner through
 * their current instance. Several tests check that something doesn't outlive a change of scene or
 * person.
 */
#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "app/SpacePreview.h"
#include "app/tests/ProgramTest.h"
#include "engine/media/Microphone.h"
#include "engine/media/VideoDevices.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/Foreign.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/ZevConfig.h"
#include "voice/ZevAgoraManager.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using voice::AgoraMainBehaviour;

/// Ada in her first space, alone.
struct StayTest : ProgramTest {
  // This ends in the Wardrobe but not necessarily in its room; a test that needs the connection
  // waits for IsInRoom itself.
  void SetUp() override {
    engine::CommandLine::Set({"test", "--alone"});
    Start();
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(ComesTo("Wardrobe"));
  }
  static bool IsInRoom() { return !Room().empty(); }
  // A failed ASSERT here leaves only this helper: the test goes on, with the failure recorded.
  void GoTo(const std::string& space) {
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", space});
    ASSERT_TRUE(ComesTo(space));
  }
  void BobSignsInInstead() {
    SignOut();
    ASSERT_TRUE(ComesTo("Welcome"));
    Type("Email", "bob@home.test");
    Click("Next");
    ASSERT_TRUE(Until([] { return IsSeen("NewPassword"); }));
    AskForAccount();
    ASSERT_TRUE(ComesTo("Wardrobe"));
    ASSERT_TRUE(Until(IsInRoom));
  }
};

// Ada leaves all she can behind: an open microphone, a screen on stage, a meetup form filled in
// but only closed, and a chat line begun and not sent. Bob signs in within the same run, so
// whatever isn't reset would reach him.
TEST_F(StayTest, TheNextPersonIsNeitherHeardNorSeenAndFindsNothingTyped) {
  ASSERT_TRUE(Until(IsInRoom));
  Press("Microphone");
  EXPECT_FALSE(AgoraMainBehaviour::instance->IsLocalAudioMuted());
  Press("ShowScreen");
  Press("ShowOnStage");
  Click("GoToMeetup");
  Type("MeetupName", "Rooftop_tea");
  Type("MeetupPassword", "sesame");
  Close("MeetupForm");
  Hit(engine::Key::Enter);
  devices->keyboard.Type("Between us, ");
  Hit(engine::Key::Escape);

  BobSignsInInstead();
  EXPECT_TRUE(AgoraMainBehaviour::instance->IsLocalAudioMuted());
  // An entry is in the menu only while it isn't the current choice, so finding "ShowScreen"
  // offered means that the screen isn't being shown.
  EXPECT_TRUE(IsInMenu("ShowScreen")) << "the camera is chosen";
  EXPECT_TRUE(IsInMenu("ShowOnStage")) << "above him";
  for (const char* field : {"MeetupName", "MeetupPassword", "Line"}) {
    EXPECT_EQ(Find(field)->Get<engine::InputField>()->Text(), "") << field;
  }
}

TEST_F(StayTest, TheDevelopersLinkShowsHowTheVoicesAreDoing) {
  // The instance is looked up at each call, so the question can be asked again after a change of
  // scene.
  const auto isShown = [] { return AgoraMainBehaviour::instance->showDebugInfo; };
  EXPECT_FALSE(isShown());
  engine::Application::LinkOpened().Raise("zevrin://dev?TRUE");
  EXPECT_TRUE(isShown());
  GoTo("Rooftop");
  EXPECT_TRUE(isShown());
  engine::Application::LinkOpened().Raise("zevrin://dev?FALSE");
  EXPECT_FALSE(isShown());
}

TEST_F(StayTest, WhoeverChangesFromHisScreenToACameraThatIsNotThereReadsSo) {
  engine::VideoDevices::SetScreen(ASSETS "/pictures/Rooftop.jpg");
  ASSERT_TRUE(Until(IsInRoom));
  Press("ShowScreen");
  ASSERT_TRUE(Until([] { return IsInMenu("ShowCamera"); }));
  world.Seconds(1);
  Press("ShowCamera");
  const auto isTold = [] { return Find("NothingToShow")->IsActive(); };
  ASSERT_TRUE(Until(isTold));
  // The message must outlast the end of the screen he showed before, and so it is looked at again
  // two seconds later.
  world.Seconds(2);
  EXPECT_TRUE(isTold()) << "the screen has ended since";
  EXPECT_TRUE(IsSeen("Unseen")) << "with the menu closed, too";
}

TEST_F(StayTest, WhatAFilmSoundsLikeIsOfferedAnewEachTimeItComesToAStage) {
  engine::VideoDevices::SetScreen(ASSETS "/pictures/Rooftop.jpg");
  engine::Microphone::AddStandIn("Monitor of the loudspeakers", {{0.5f}, 1, 48000});
  ASSERT_TRUE(Until(IsInRoom));
  const auto& manager = *AgoraMainBehaviour::instance->Owner().Get<voice::ZevAgoraManager>();
  const auto press = [&](const char* entry) {
    world.Seconds(4);  // what he pressed before takes a while
    Press(entry);
  };
  // Two frames pass first, so that a press has had time to reach the channel before its sound is
  // asked for.
  const auto isHeard = [&] {
    world.Frames(2);
    return manager.globalSceneChannel->PublishScreenCaptureAudio();
  };
  press("ShowScreen");
  EXPECT_FALSE(IsInMenu("AddSound")) << "above him it isn't heard";
  press("ShowOnStage");
  press("AddSound");
  EXPECT_TRUE(isHeard());
  const auto& room = *manager.roomInstanceChannel;
  // A new channel name stands for the way into the next room. The test waits until the old channel
  // is left and then until the video is published again, so that the silence checked afterwards
  // isn't just that of being between two rooms.
  manager.roomInstanceChannel->SetChannelName("Next door");
  EXPECT_TRUE(Until([&] { return !room.InChannel(); }));
  EXPECT_TRUE(Until([&] { return room.IsPublishingVideo(); }));
  EXPECT_FALSE(isHeard()) << "in the next room";
  // These are the ways in which the sound has to end; the empty text stands for muting by
  // BlockLocalAudioStream. That one must come last, since nothing here lifts the muting again and
  // the check after the loop relies on it.
  for (const char* end : {"EndSound", "BeSeen", "ShowCamera", "ShowAboveMe", ""}) {
    for (const char* entry : {"ShowScreen", "ShowOnStage"}) {
      // The way before may have taken him off the screen or off the stage. Only what the menu
      // offers again is pressed, so each round starts with the screen on stage and without sound.
      if (IsInMenu(entry)) press(entry);
    }
    press("AddSound");
    EXPECT_TRUE(isHeard());
    EXPECT_FALSE(IsInMenu("AddSound"));
    *end ? press(end) : AgoraMainBehaviour::instance->BlockLocalAudioStream(true);
    EXPECT_FALSE(isHeard()) << end;
    EXPECT_FALSE(IsInMenu("EndSound"));
  }
  EXPECT_FALSE(Find("AddSound")->Get<engine::Button>()->interactable) << "he is muted";
}

TEST_F(StayTest, OnlyModeratorsAreOfferedTheStagesOfAllRooms) {
  engine::VideoDevices::SetScreen(ASSETS "/pictures/Rooftop.jpg");
  engine::Microphone::AddStandIn("Monitor of the loudspeakers", {{0.5f}, 1, 48000});
  ASSERT_TRUE(Until(IsInRoom));
  const auto isOffered = [] { return IsInMenu("ShowOnAllStages"); };
  // This wait is meant to run out: it gives the entry time to turn up where it shouldn't.
  EXPECT_FALSE(Until(isOffered, 100));
  rooms::MeetupRightsCheck::currRights = rooms::MeetupRights::ADMIN;
  ASSERT_TRUE(Until(isOffered));
  world.Seconds(1);
  Press("ShowOnAllStages");
  world.Frames(2);
  EXPECT_FALSE(isOffered());
  EXPECT_TRUE(IsInMenu("ShowOnStage") && IsInMenu("ShowAboveMe"));
  Press("ShowScreen");
  const auto& scene = AgoraMainBehaviour::instance->Owner().Get<voice::ZevAgoraManager>();
  EXPECT_TRUE(Until([&] { return scene->globalSceneChannel->IsPublishingVideo(); }));
  // He starts on the stages of all rooms. Each round adds the sound and then changes the stage,
  // first to that of his room and then back to all, and the sound must end both times because
  // other people would hear it. The order matters: the check after the loop expects him on all
  // stages again.
  for (const char* entry : {"ShowOnStage", "ShowOnAllStages"}) {
    world.Seconds(4);
    Press("AddSound");
    world.Seconds(4);
    EXPECT_TRUE(IsInMenu("EndSound"));
    Press(entry);
    EXPECT_FALSE(scene->globalSceneChannel->PublishScreenCaptureAudio()) << "others are there";
  }
  EXPECT_TRUE(Until([&] { return scene->globalSceneChannel->IsPublishingVideo(); }));
  // Losing the rights while he is showing must take the video out of the channel for all rooms,
  // though he goes on showing.
  rooms::MeetupRightsCheck::EndRights();
  EXPECT_TRUE(Until([&] { return !scene->globalSceneChannel->IsPublishingVideo(); }));
  // "ShowAboveMe" is gone from the menu because it is now the current choice.
  EXPECT_TRUE(scene->Pressed().showsSomething && !IsInMenu("ShowAboveMe")) << "he is seen there";
}

TEST_F(StayTest, TheStageIsOfferedWhereThereIsOne) {
  const auto isOffered = [&] {
    world.Seconds(2);
    return Find("ShowOnStage")->Get<engine::Button>()->interactable;
  };
  EXPECT_TRUE(isOffered());
  GoTo("Gallery");
  EXPECT_FALSE(isOffered());
}

TEST_F(StayTest, WhoeverSignsOutOnHisWayIntoARoomIsNotConnectedToIt) {
  // SetUp() doesn't wait for the room, so he signs out while the way into it may still be under
  // way.
  SignOut();
  ASSERT_TRUE(ComesTo("Welcome"));
  EXPECT_FALSE(Presence::Instance);
  // Runs out on purpose: a connection that completes late would show up as a room within this
  // time.
  EXPECT_FALSE(Until(IsInRoom, 500));
}

TEST_F(StayTest, AHostsLimitForRoomsHoldsBehindTheNextDoor) {
  // The limit is delivered while he is still in the Wardrobe, so it has to be kept until the
  // Rooftop's room is made.
  Scenes::Deliver({"Network", "ApplyConfigJSON", R"({"UserRoomLimit": 3})"});
  GoTo("Rooftop");
  ASSERT_TRUE(Until(IsInRoom));
  EXPECT_EQ(rooms::QuellinRoomLauncher::Instance->currentRoomData().maxPlayers, 3);
}

TEST_F(StayTest, TheCityMapLeadsBackToWhereOneStood) {
  ASSERT_TRUE(Until([] { return PlayerAvatar::Current && PlayerAvatar::Current->Avatar(); }));
  const engine::Vector3 place{-2, 0, 1};
  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(place);
  const auto view = [] { return PlayerAvatar::Current->eye->Forward(); };
  devices->mouse.MoveTo({300, 360});
  world.Frames();
  devices->mouse.Press(engine::MouseButton::Left);
  // The mouse is dragged from 300 to 880 in steps of 20 with a frame after each, so that the
  // program sees a movement and not a single jump.
  for (float x = 320; x < 900; x += 20) {
    devices->mouse.MoveTo({x, 360});
    world.Frames();
  }
  devices->mouse.Release(engine::MouseButton::Left);
  world.Frames(3);
  const engine::Vector3 seen = view();
  // Below 0.9 the view has turned by more than about 26 degrees. Had it hardly turned, a view
  // merely reset on the way back would pass the comparison further down.
  EXPECT_LT(Dot(seen, engine::Vector3::forward), 0.9f) << "he has looked around";
  session::ZevConfig::Instance->LoadSceneRequest("ZevMap");
  ASSERT_TRUE(ComesTo("ZevMap"));
  Presence::Return();
  ASSERT_TRUE(ComesTo("Wardrobe"));
  ASSERT_TRUE(Until([] { return PlayerAvatar::Current && PlayerAvatar::Current->Avatar(); }));
  EXPECT_LT(Distance(PlayerAvatar::Current->Avatar()->GetTransform().Position(), place), 0.3f);
  world.Frames(3);
  EXPECT_LT(Distance(view(), seen), 0.05f);

  // Coming through a door is the opposite case: the remembered place belongs to the way back from
  // the map and must not be used here.
  GoTo("Rooftop");
  GoTo("Wardrobe");
  ASSERT_TRUE(Until([] { return PlayerAvatar::Current && PlayerAvatar::Current->Avatar(); }));
  EXPECT_GT(Distance(PlayerAvatar::Current->Avatar()->GetTransform().Position(), place), 1)
      << "he has come through a door";
}

TEST_F(StayTest, WhoeverOpensTheCityMapAboveNothingComesBackToTheGround) {
  // Fetched anew at each use, because the avatar from before the map is gone after it.
  const auto body = [] { return engine::Ref(&PlayerAvatar::Current->Avatar()->GetTransform()); };
  const engine::Vector3 place{-2, 0, 1}, nowhere{100, 0, 0};
  const auto goToTheMapAndBack = [&] {
    session::ZevConfig::Instance->LoadSceneRequest("ZevMap");
    ASSERT_TRUE(ComesTo("ZevMap"));
    Presence::Return();
    ASSERT_TRUE(ComesTo("Wardrobe"));
    ASSERT_TRUE(Until([] { return PlayerAvatar::Current && PlayerAvatar::Current->Avatar(); }));
  };
  ASSERT_TRUE(Until([] { return PlayerAvatar::Current && PlayerAvatar::Current->Avatar(); }));
  const auto arrival = body()->Position();
  // Half a second on the ground lets the program take note of this place. Then he is put where
  // nothing is below him and the map is opened in mid-fall; he must come back to the last ground,
  // not to the point of his fall.
  body()->SetPosition(place);
  world.Seconds(0.5);
  body()->SetPosition(nowhere);
  world.Seconds(0.5);
  goToTheMapAndBack();
  EXPECT_LT(Distance(body()->Position(), place), 0.3f);

  // What he stood on may have gone meanwhile.
  auto& raft = engine::SceneObject::Make("Raft");
  // Now there is ground at that far place, so it becomes the last one he stood on. The raft was
  // made by the test and doesn't come back with the Wardrobe, so he returns above nothing.
  raft.GetTransform().SetPosition(nowhere - engine::Vector3::up);
  raft.Add<engine::BoxCollider>();
  body()->SetPosition(nowhere);
  world.Seconds(1);
  goToTheMapAndBack();
  // Long enough to fall and be fetched back. His height must then be that of his arrival; if he
  // were put back above the void each time, he would still be falling.
  world.Seconds(8);
  EXPECT_NEAR(body()->Position().y, arrival.y, 0.2) << "he falls once";
}

TEST_F(StayTest, ThePictureOfTheNextSpaceFillsTheScreen) {
  // This screen is about 2.33 to 1, wider than the picture's 16 to 9. To cover a width of 1400 the
  // picture has to be about 788 high, so it must reach beyond the 600 of the screen.
  engine::Screen::Set(1400, 600);
  session::ZevConfig::Instance->LoadSceneRequest("Rooftop");
  const engine::Ref picture = Find("Curtain")->Get<SpacePreview>()->picture;
  // The picture is looked at on the way, as soon as it shows; the test doesn't wait for the
  // Rooftop.
  ASSERT_TRUE(Until([&] { return picture->IsActiveAndEnabled(); }));
  world.Frames(2);
  const auto& place = picture->GetRect();
  EXPECT_GE(place.SizeDelta().x, -0.01f);
  EXPECT_GE(place.SizeDelta().y, -0.01f);
  EXPECT_NEAR(place.Size().x / place.Size().y, 16.0f / 9, 0.02f) << "and isn't stretched";
}

TEST_F(StayTest, ASpaceWithAVoiceOwnerOfItsOwnDoesNotSilenceTheNextOne) {
  // A second owner of the voice stands in the Wardrobe and goes with it. Its end must not take the
  // engine away from the one that stays.
  engine::Copy(*engine::Template("templates/Voice"));
  world.Frames(3);
  GoTo("Rooftop");
  ASSERT_TRUE(Until(IsInRoom));
  EXPECT_TRUE(AgoraMainBehaviour::RtcEngine());
  Press("Microphone");
  EXPECT_FALSE(AgoraMainBehaviour::instance->IsLocalAudioMuted());
}

TEST_F(StayTest, WhatASpaceKeepsAcrossScenesEndsWithTheVisit) {
  auto& ours = engine::Copy(*engine::Template("templates/Block"));
  ours.KeepAcrossScenes();
  // This one is foreign but hangs on an object of the program. It isn't a root itself, so it must
  // be found and ended below a parent that stays.
  const engine::Ref hung = &engine::Copy(*engine::Template("templates/Block"));
  engine::Foreign::Mark(*hung);
  hung->GetTransform().SetParent(&ours.GetTransform());
  const engine::Ref theirs = &engine::Copy(*engine::Template("templates/Block"));
  engine::Foreign::Mark(*theirs);
  theirs->KeepAcrossScenes();
  // Both `ours` and `theirs` are among these roots, `hung` is not. One root fewer after the move
  // therefore means that `theirs` has gone and `ours` is still there.
  const auto kept = Scenes::Kept().Roots().size();
  GoTo("Rooftop");
  EXPECT_FALSE(theirs);
  EXPECT_FALSE(hung);
  EXPECT_EQ(Scenes::Kept().Roots().size(), kept - 1) << "the program's own stay";
}

TEST_F(StayTest, ADownloadedSceneHasNoComponentThatActsForTheProgram) {
  const std::string folder = world.platform.folder + "/theirs";
  // The folder is marked as foreign before anything is loaded from it. The scene in it asks for
  // the program's own components, for an event that sets a token and logs out, and for one of the
  // program's templates.
  engine::Foreign::AddFolder(folder);
  engine::Assets::AddFolder(folder);
  std::filesystem::create_directories(folder + "/scenes");
  engine::WriteFile(folder + "/scenes/Theirs.json", R"({"objects": [
    {"name": "Theirs", "components": [{"type": "ZevConfigBridge"}, {"type": "ZevConfigHelper"},
      {"type": "ScreenOnDemand", "key": "templates/Wallet"},
      {"type": "OnEnableEvent", "onEnable": [
        {"to": "Theirs", "on": "ZevConfigBridge", "call": "SetToken", "with": "1|mallory"},
        {"to": "Theirs", "on": "ZevConfigHelper", "call": "LogOut"},
        {"to": "Theirs", "on": "ScreenOnDemand", "call": "Open"}]}]},
    {"template": "templates/Account"}]})");
  engine::OpenScene("scenes/Theirs", engine::LoadMode::Additive);
  world.Frames(5);
  ASSERT_TRUE(Find("Theirs"));
  for (const auto* root : Find("Theirs")->GetScene().Roots()) {
    // Inactive objects are searched too, as something switched off could be switched on later. A
    // component without a registered type passes.
    for (const auto* each : root->GetAllDownwards<engine::Component>(engine::Seen::All)) {
      const auto* type = engine::Types::Of(*each);
      EXPECT_TRUE(!type || type->isForSpaces) << each->Describe();
    }
  }
  // Had the event got through, the token would be another or nobody would be signed in.
  EXPECT_EQ(session::ZevConfig::userProfile()->email, kEmail);
}

TEST_F(StayTest, AMeetupIsGivenUpOnTheWayElsewhereAndWithItsPerson) {
  using rooms::ZevPrivateMeetupConfig;
  // A wanted meetup is dropped in two ways, by going to another space and by signing out, so it
  // has to be wanted again before the second.
  ZevPrivateMeetupConfig::Want("Track_tea");
  GoTo("Rooftop");
  EXPECT_FALSE(ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
  ZevPrivateMeetupConfig::Want("Track_tea");
  SignOut();
  ASSERT_TRUE(ComesTo("Welcome"));
  EXPECT_FALSE(ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
}

TEST_F(StayTest, SigningOutIsAskedFor) {
  // The first press only opens the question; declining it has to close it and leave him signed in.
  Press("SignOut");
  Press("StaySignedIn");
  EXPECT_TRUE(session::ZevConfig::IsLoggedIn());
  EXPECT_FALSE(IsSeen("SigningOut"));
}

}  // namespace
}  // namespace zevrin::app
