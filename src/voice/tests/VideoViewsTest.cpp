/*
 * Checks where video appears: above an avatar, on the stage shared by a room, or in a gallery, and
 * who gets the stage when several want it. The other client publishes from its own engine, and the
 * player acts through the manager or directly on channels. SeenOn reduces what a surface shows to
 * "camera", "screen" or "nothing", and Uid tells whose picture it is, with 0 for the player
 * himself. Joining, handing over and hiding take time, so the checks come after some seconds of
 * Live.
 */
#include <gmock/gmock.h>

#include "engine/ui/Camera.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "voice/ZevAgoraManager.h"
#include "voice/ZevAgoraPersonalVideoManager.h"
#include "voice/ZevAgoraSingleVideoManager.h"
#include "voice/ZevAgoraVideoManager.h"
#include "voice/rtc/tests/Flags.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::voice {
namespace {

using engine::SceneObject;
using testing::Each, testing::ElementsAre;

/// The player's own scene with a stage in it, and somebody else who shows his camera.
class VideoViews : public SpatialVoices {
 protected:
  VideoViews() {
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    ShowFlags(world.platform.folder);
    other.engine.EnableLocalVideo(true);
    eye.GetTransform().SetPosition({0, 0, -10});
  }

  static VideoSurface& AddSurface(std::string name, engine::Transform* parent = nullptr) {
    auto& object = SceneObject::Make(std::move(name), parent);
    object.Add<engine::MeshRenderer>();
    return object.Add<VideoSurface>();
  }

  // A surface whose renderer is off counts as "nothing", whatever its texture still holds.
  static std::string SeenOn(const VideoSurface& surface) {
    auto& renderer = *surface.Owner().Get<engine::MeshRenderer>();
    if (!renderer.IsActiveAndEnabled()) return "nothing";
    const auto picture = renderer.OwnMaterial().FindTexture("_MainTex")->GetPicture();
    return ShownBy(&picture);
  }

  // Looks among the children of the main object, so the name must be that of a channel already
  // there: a missing one is not caught.
  static ZevAgoraChannelManager& Channel(const std::string& name) {
    return *AgoraMainBehaviour::instance->GetTransform()
                .Find(name)
                ->Owner()
                .Get<ZevAgoraChannelManager>();
  }
  static ZevAgoraManager& Manager() {
    return *AgoraMainBehaviour::instance->Owner().Get<ZevAgoraManager>();
  }

  // These two are made after the base class has set up the world and before the constructor's
  // body, which already moves the eye.
  engine::Camera& eye = world.Add<engine::Camera>("Eye");
  VideoSurface& stage = AddSurface("Stage");
};

TEST_F(VideoViews, OfSomebodyAreAboveHisAvatar) {
  auto& avatar = AddAvatar("Other", false);
  auto& view = avatar.Owner().Add<ZevAgoraPersonalVideoManager>();
  auto& surface = AddSurface("View", &avatar.GetTransform());
  view.videoSurface = &surface;
  avatar.UID = 7;
  // The number has to match the avatar's UID and the channel that the other joins below.
  view.SetupForChannel(7);
  const RtcConnection his{"7", 7};
  other.engine.JoinChannelEx("", his, kShowing);
  Live(1.5);
  EXPECT_EQ(SeenOn(surface), "camera");
  EXPECT_EQ(surface.Owner().name, "7");
  // The surface is widened to the shape of the picture: 16 / 9 is about 1.78.
  EXPECT_NEAR(surface.GetTransform().LocalScale().x, 16.0 / 9, 0.05);
  EXPECT_EQ(SeenOn(stage), "nothing");

  other.TakeEvents();
  // Half a turn takes the surface out of view. The other's device is told to rest after some
  // seconds, hence the wait of 6, but must be back within half a second of being looked at again.
  eye.GetTransform().Turn({0, 180, 0});
  Live(6);
  EXPECT_THAT(other.TakeEvents(), ElementsAre("device 0")) << "nobody looks";
  eye.GetTransform().Turn({0, 180, 0});
  Live(0.5);
  EXPECT_THAT(other.TakeEvents(), ElementsAre("device 1"));
  EXPECT_EQ(SeenOn(surface), "camera");

  other.engine.EnableLocalVideo(false);
  Live(0.5);
  EXPECT_EQ(SeenOn(surface), "nothing");
  other.engine.EnableLocalVideo(true);
  Live(1);
  EXPECT_EQ(SeenOn(surface), "camera");
  other.engine.LeaveChannelEx(his);
  Live(0.5);
  EXPECT_EQ(SeenOn(surface), "nothing");
}

TEST_F(VideoViews, OfThePlayerAreWhereHeChooses) {
  auto& me = AddAvatar("Me", true);
  auto& view = me.Owner().Add<ZevAgoraPersonalVideoManager>();
  auto& own = AddSurface("View", &me.GetTransform());
  view.videoSurface = &own;
  view.SetupForChannel(AgoraMainBehaviour::DeviceProcessUID());
  Channel("Room").JoinChannel();
  const std::string mine = std::to_string(AgoraMainBehaviour::DeviceProcessUID());
  // One engine watches in two channels at once, so it can tell which of them the player sends to.
  other.engine.JoinChannelEx("", {mine, 7}, kWatching);
  other.engine.JoinChannelEx("", {"Room", 7}, kWatching);
  // By others who meet him, by others in the room, above his avatar, on the stage.
  const auto seen = [&](double seconds = 2.5) {
    const auto uid = AgoraMainBehaviour::DeviceProcessUID();
    std::shared_ptr<const engine::Picture> here, room;
    // Asks for the pictures every tenth of a second as a steady viewer would, and keeps the last
    // answers.
    for (double passed = 0; passed < seconds; passed += 0.1) {
      Live(0.1);
      here = other.engine.See(uid, mine, VIDEO_SOURCE_REMOTE);
      room = other.engine.See(uid, "Room", VIDEO_SOURCE_REMOTE);
    }
    return std::vector{ShownBy(here.get()), ShownBy(room.get()), SeenOn(own), SeenOn(stage)};
  };
  EXPECT_THAT(seen(), Each("nothing"));
  Manager().ToggleVideoStreaming();
  EXPECT_THAT(seen(), ElementsAre("camera", "nothing", "camera", "nothing"));
  // Changing the source while streaming keeps the target: his own channel and avatar go from
  // camera to screen, and the room still gets nothing.
  Manager().SetScreenMode();
  EXPECT_THAT(seen(), ElementsAre("screen", "nothing", "screen", "nothing"));
  Manager().SetStreamingToThisRoom();
  // Changing the target takes longer, as one channel has to stop before the other starts, so this
  // check waits 6 s and not 2.5.
  EXPECT_THAT(seen(6), ElementsAre("nothing", "screen", "nothing", "screen"));
  Manager().SetCameraMode();
  EXPECT_THAT(seen(), ElementsAre("nothing", "camera", "nothing", "camera"));
  Manager().ToggleVideoStreaming();
  EXPECT_THAT(seen(), Each("nothing"));
  // Video moved between the channels, but the voice must still belong to his own and not to the
  // room.
  EXPECT_TRUE(me.Channel()->audioStreamingAllowed);
  EXPECT_FALSE(Channel("Room").audioStreamingAllowed);
}

TEST_F(VideoViews, AndVoiceGoOnThoughTheAvatarIsExchangedOnTheWayToAnotherChannel) {
  const engine::Ref before = &AddAvatar("Me", true).Owner();
  const std::string mine = std::to_string(AgoraMainBehaviour::DeviceProcessUID());
  other.engine.JoinChannelEx("", {mine, 7}, {.autoSubscribeAudio = true});
  Live(1);
  Manager().ToggleVideoStreaming();
  Live(2);
  Manager().RestartStreaming();
  Live(3.5);
  // The old avatar goes while streaming is being restarted, so the restart must not depend on it.
  // The new one has to take the voice on.
  engine::DestroyNow(before.Get());
  AddAvatar("Me again", true);
  Live(2);
  EXPECT_TRUE(IsPlayerHeard());
}

TEST_F(VideoViews, OfTheScreenFollowItFromChannelToChannel) {
  auto& me = AddAvatar("Me", true);
  Channel("Room").JoinChannel();
  Live(0.5);
  AgoraMainBehaviour::instance->EnableVideoStream(true);
  Manager().SetScreenMode();
  // The room comes twice, since going back to a channel that was left has to work as well as
  // reaching a new one.
  for (auto* channel : {&Channel("Room"), me.Channel(), &Channel("Room")}) {
    const auto& name = channel->channelName;
    other.engine.JoinChannelEx("", {name, 7}, kWatching);
    channel->AllowVideoStreaming(true);
    channel->RequestBroadcasterRole();
    std::shared_ptr<const engine::Picture> seen;
    for (int i = 0; i < 25; ++i) {
      Live(0.1);
      seen = other.engine.See(AgoraMainBehaviour::DeviceProcessUID(), name, VIDEO_SOURCE_REMOTE);
    }
    EXPECT_EQ(ShownBy(seen.get()), "screen") << name;
  }
}

// A component, so that its method can be added to an event of the scene.
struct RefusalCounter : engine::Component {
  void Hear() { ++heard; }
  int heard = 0;
};

TEST_F(VideoViews, TheStageIsForTheFirstOfThose) {
  auto& room = Channel("Room");
  auto& told = world.Add<RefusalCounter>();
  Manager().OnStageTaken.Add(&told, &RefusalCounter::Hear);
  // Of two who begin at the same moment, the one with the smaller number counts as the first.
  Client last{0xffffffff, *relay, AppId()};
  last.engine.EnableLocalVideo(true);
  const auto show = [](Client& client) {
    client.engine.JoinChannelEx("", {"Room", client.hall.localUid}, kShowing);
  };
  const auto leave = [](Client& client) {
    client.engine.LeaveChannelEx({"Room", client.hall.localUid});
  };
  // No client here has this uid. 0 can't stand for nobody, as it means the player.
  const std::uint32_t nobody = 1;
  struct Step {
    const char* what;
    std::function<void()> act;
    std::uint32_t seen;
    // The total so far and not what the step adds: the counter is never set back.
    int refusals;
  };
  room.JoinChannel();
  // When 7 comes, the player loses the stage, which is the first refusal, and the one with the
  // highest number is seen. His new try is the second refusal. After that one leaves, 7 moves up,
  // and only when both have gone does the player get the stage, with no further refusal.
  for (const Step& step : std::vector<Step>{
           {"the player", [] { Manager().StreamToRoomInstance(); }, 0, 0},
           {"another at the same moment, behind him", [&] { show(last); }, 0, 0},
           {"and one before him", [&] { show(other); }, last.hall.localUid, 1},
           {"he tries again", [] { Manager().StreamToRoomInstance(); }, last.hall.localUid, 2},
           {"the first ends", [&] { leave(last); }, 7, 2},
           {"and the second", [&] { leave(other); }, nobody, 2},
           {"now he may", [] { Manager().StreamToRoomInstance(); }, 0, 2},
           {"and ends", [] { Manager().ToggleVideoStreaming(); }, nobody, 2}}) {
    step.act();
    Live(3);
    EXPECT_EQ(SeenOn(stage), step.seen == nobody ? "nothing" : "camera") << step.what;
    // With nobody on the stage its uid says nothing, so it is compared only when a picture is
    // expected.
    if (step.seen != nobody) {
      EXPECT_EQ(stage.Uid(), step.seen) << step.what;
    }
    EXPECT_EQ(room.IsPublishingVideo(), step.seen == 0) << step.what;
    EXPECT_EQ(told.heard, step.refusals) << step.what;
  }
}

TEST_F(VideoViews, WhoeverIsOnAllStagesIsSeenInPlaceOfThoseInTheRoom) {
  auto& told = world.Add<RefusalCounter>();
  Manager().OnStageTaken.Add(&told, &RefusalCounter::Hear);
  // Both channels show on the same stage, and "Scene" goes before "Room".
  for (const char* name : {"Room", "Scene"}) Channel(name).JoinChannel();
  Client host{9, *relay, AppId()};
  host.engine.EnableLocalVideo(true);
  const auto seen = [&] {
    Live(3);
    EXPECT_EQ(SeenOn(stage), "camera");
    return stage.Uid();
  };
  Manager().StreamToRoomInstance();
  EXPECT_EQ(seen(), 0);
  host.engine.JoinChannelEx("", {"Scene", 9}, kShowing);
  EXPECT_EQ(seen(), 9);
  // The player is told once that he had to give way, and his camera stops being published in the
  // room.
  EXPECT_EQ(told.heard, 1);
  EXPECT_FALSE(Channel("Room").IsPublishingVideo());
  // As when the player's camera starts in the frame in which the host comes.
  Channel("Room").Owner().Get<ZevAgoraSingleVideoManager>()->SetupVideoSurfaceForUser(
      0, rtc::VIDEO_SOURCE_CAMERA_PRIMARY);
  EXPECT_EQ(seen(), 9);
  other.engine.JoinChannelEx("", {"Room", 7}, kShowing);
  EXPECT_EQ(seen(), 9);
  // While the host was there, 7 was in the room but not shown. Now he appears without having to
  // join again.
  host.engine.LeaveChannelEx({"Scene", 9});
  EXPECT_EQ(seen(), 7);
  // Over the channel for all stages the player in turn goes before 7, who is still in the room.
  Manager().StreamToSceneGlobal();
  EXPECT_EQ(seen(), 0);
}

TEST_F(VideoViews, AStageCanBeGivenAwayToWhoeverComesNext) {
  auto& room = Channel("Room");
  // Turns the rule of the stage round: a newcomer takes it from whoever has it. The player loses
  // it to 7 and gets it back by starting again.
  room.Owner().Get<ZevAgoraSingleVideoManager>()->giveAwayStream = true;
  room.JoinChannel();
  const auto seen = [&](double seconds = 3) {
    Live(seconds);
    EXPECT_EQ(SeenOn(stage), "camera");
    return stage.Uid();
  };
  Manager().StreamToRoomInstance();
  EXPECT_EQ(seen(), 0);
  other.engine.JoinChannelEx("", {"Room", 7}, kShowing);
  EXPECT_EQ(seen(), 7);
  EXPECT_FALSE(room.IsPublishingVideo());
  Manager().StreamToRoomInstance();
  EXPECT_EQ(seen(), 0);
}

TEST_F(VideoViews, OfAChannelAreThoseOfTheOneItMovedTo) {
  auto& room = Channel("Room");
  room.JoinChannel();
  Live(0.5);
  // The other waits in the channel under its new name, so a picture on the stage proves that the
  // move was made and not just the name changed.
  other.engine.JoinChannelEx("", {"Next door", 7}, kShowing);
  room.SetChannelName("Next door");
  Live(2.5);
  EXPECT_EQ(room.Connection().channelId, "Next door");
  EXPECT_EQ(SeenOn(stage), "camera");
}

TEST_F(VideoViews, AGalleryHasRoomForAll) {
  auto& hall = AgoraMainBehaviour::instance->CreateChannelByName("hall")->Owner();
  auto& gallery = hall.Add<ZevAgoraVideoManager>();
  // The stage serves as the pattern for one surface per user, and each copy is named after the uid
  // it shows.
  gallery.videoSurfaceTemplate = &stage;
  gallery.videoSpawnPoint = &SceneObject::Make("Wall").GetTransform();
  hall.Get<ZevAgoraChannelManager>()->JoinChannel();
  Client third{8, *relay, AppId()};
  third.engine.EnableLocalVideo(true);
  for (Client* client : {&other, &third}) client->engine.JoinChannelEx("", client->hall, kShowing);
  const auto seen = [&] {
    std::vector<std::string> seen;
    for (const auto* object : gallery.GetUserVideos()) {
      seen.push_back(object->name + " " + SeenOn(*object->Get<VideoSurface>()));
    }
    return seen;
  };
  Live(1);
  EXPECT_THAT(seen(), ElementsAre("7 camera", "8 camera"));
  gallery.OnRemoteVideoStats({"elsewhere", 1}, {.uid = 7});
  // The bitrate is left out and so is zero, which takes 7 from the gallery while 8 stays. The 9
  // given later brings him back.
  gallery.OnRemoteVideoStats({"hall", 1}, {.uid = 7});
  EXPECT_THAT(seen(), ElementsAre("8 camera"));
  gallery.OnRemoteVideoStats({"hall", 1}, {.uid = 7, .receivedBitrate = 9});
  third.engine.LeaveChannelEx(third.hall);
  Live(0.5);
  EXPECT_THAT(seen(), ElementsAre("7 camera"));
  // When the player leaves, the surface of 7 goes too, although 7 himself is still in the channel.
  hall.Get<ZevAgoraChannelManager>()->LeaveChannel();
  Live(0.1);
  EXPECT_THAT(seen(), ElementsAre());
}

TEST_F(VideoViews, TheStageIsFreeInTheNextRoom) {
  auto& room = Channel("Room");
  room.JoinChannel();
  other.engine.JoinChannelEx("", {"Room", 7}, kShowing);
  Live(1);
  ASSERT_EQ(stage.Uid(), 7);
  // 7 stays behind in the old room. His claim to the stage must not come along, or the player
  // could not start in the new one.
  room.SetChannelName("Next door");
  Live(2);
  EXPECT_FALSE(stage.Owner().IsActive());
  Manager().StreamToRoomInstance();
  Live(2.5);
  EXPECT_TRUE(room.IsPublishingVideo());
  EXPECT_EQ(stage.Uid(), 0);
}

TEST_F(VideoViews, ThatAreWiredToStatisticsAreHiddenWhileNothingComes) {
  // The event is wired to an operation on the same object, as scenes do it. Through it the manager
  // learns how much arrives.
  Build(R"([{"name": "hall", "components": [
    {"type": "ZevAgoraChannelManager", "channelName": "hall", "subscribeVideo": true,
     "onRemoteVideoStats": [{"to": ".", "call": "OnRemoteVideoStats"}]},
    {"type": "ZevAgoraSingleVideoManager"}]}])");
  On<ZevAgoraChannelManager>("hall").JoinChannel();
  // Without a camera the other publishes, but no picture comes. The stage is his at first and is
  // hidden once that has lasted some seconds.
  engine::VideoDevices::RemoveStandIn("Camera");
  other.engine.JoinChannelEx("", other.hall, kShowing);
  Live(1);
  ASSERT_EQ(stage.Uid(), 7);
  EXPECT_TRUE(stage.Owner().IsActive());
  Live(4);
  EXPECT_FALSE(stage.Owner().IsActive());
  ShowFlags(world.platform.folder);
  // Waits at most 50 s and stops as soon as the picture is back.
  for (int i = 0; i < 100 && SeenOn(stage) != "camera"; ++i) Live(0.5);
  EXPECT_EQ(SeenOn(stage), "camera");
}

TEST_F(VideoViews, OfAPreviewEndWithoutTakingAnybodyAlong) {
  auto& main = *AgoraMainBehaviour::instance;
  // Bears the name "0", the uid that stands for the player himself. Ending the preview must remove
  // the surface under the canvas and not something found by that name.
  const engine::Ref<SceneObject> person = &SceneObject::Make("0");
  const auto& canvas = SceneObject::Make("VideoCanvas").GetTransform();
  main.StartPreview();
  EXPECT_EQ(canvas.Children().size(), 1);
  main.StopPreview();
  // What was destroyed is gone only after a frame, so the children are counted after it.
  world.Frames();
  EXPECT_EQ(canvas.Children().size(), 0);
  EXPECT_TRUE(person);
}

TEST_F(VideoViews, OfTheScreenHaveItsSoundWhereThatIsWantedAndOffered) {
  auto& main = *AgoraMainBehaviour::instance;
  Channel("Room").JoinChannel();
  other.engine.JoinChannelEx("", {"Room", 7}, kListening);
  Manager().SetScreenMode();
  Manager().StreamToRoomInstance();
  Live(2);
  // With microphone and custom track both off, whatever the other still hears can only be the
  // sound of the screen.
  main.EnableAudioStream(false);
  main.customAudioTrackController->SetEnabled(false);
  const auto hasSound = [&](bool isWanted) {
    Call(Manager(), "SetScreenAudio", isWanted);
    return IsPlayerHeard();
  };
  // Where the machine can't record its own output, there is no sound whether wanted or not. It is
  // wanted twice here, but the log may say so only once.
  if (!engine::Microphone::ListenToOutput(48000)) {
    for (const bool isWanted : {true, false, true}) EXPECT_FALSE(hasSound(isWanted));
    EXPECT_THAT(world.lines.Texts(),
                testing::Contains(testing::HasSubstr("can't be recorded")).Times(1));
  }
  engine::Microphone::AddStandIn("Monitor of the loudspeakers", Sentence());
  EXPECT_FALSE(hasSound(false));
  EXPECT_TRUE(hasSound(true));
  main.BlockLocalAudioStream(true);
  EXPECT_FALSE(IsPlayerHeard()) << "he is kept silent";
  main.BlockLocalAudioStream(false);
  EXPECT_TRUE(IsPlayerHeard());
  Manager().SetCameraMode();
  EXPECT_FALSE(IsPlayerHeard()) << "only with the screen";
}

}  // namespace
}  // namespace zevrin::voice
