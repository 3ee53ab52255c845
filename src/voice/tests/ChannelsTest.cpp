/*
 * Checks how the player's channels are joined, renamed, left and chosen to carry his voice. The
 * tests act on the main behaviour and on single channels, partly through Call, which takes a
 * method's name as a string. They let time pass with Live and compare what a channel says of
 * itself with what the engine or a listener reports. Several requests are made without any time
 * between them on purpose, because the last one has to win.
 */
#include <gmock/gmock.h>

#include "voice/ZevAgoraManager.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::voice {
namespace {

class VoiceChannels : public SpatialVoices {
 protected:
  /// The channel that the engine is in for that one; empty if none.
  static std::string WhereIs(const ZevAgoraChannelManager& channel) {
    // The engine's own state is checked against the channel's on each call, so a channel that
    // merely believes it is connected fails the test here.
    const auto state = AgoraMainBehaviour::RtcEngine()->GetConnectionStateEx(channel.Connection());
    EXPECT_EQ(channel.InChannel(), state == CONNECTION_STATE_CONNECTED);
    return channel.InChannel() ? channel.Connection().channelId : "";
  }

  AgoraMainBehaviour& main = *AgoraMainBehaviour::instance;
  const std::uint32_t me = AgoraMainBehaviour::DeviceProcessUID();
};

TEST_F(VoiceChannels, AreJoinedAndLeftByTheirNames) {
  const auto& own = *AddAvatar("Me", true).Channel();
  Call(main, "CreateChannelByName", "hall");
  Call(main, "JoinChannel", "hall");
  // No channel of this name was created, so the request must leave nothing behind: not connected,
  // and a user id of 0.
  Call(main, "JoinChannel", "nowhere");
  Live(0.5);
  EXPECT_TRUE(Call(main, "IsConnected", "hall").As<bool>());
  EXPECT_EQ(Call(main, "GetCurrentUID", "hall").As<std::uint32_t>(), me);
  EXPECT_FALSE(main.IsConnected("nowhere"));
  EXPECT_EQ(main.GetCurrentUID("nowhere"), 0);
  EXPECT_TRUE(main.IsMine(me));
  EXPECT_FALSE(main.IsMine(7));

  Call(main, "LeaveChannel", "hall");
  Live(0.5);
  EXPECT_FALSE(main.IsConnected("hall"));
  EXPECT_TRUE(own.InChannel());
  EXPECT_TRUE(main.IsStreamingAudioToAnyChannel());
  // Without a name it leaves the remaining channel too, the player's own, which the call with
  // "hall" had left alone.
  Call(main, "LeaveChannel");
  Live(0.5);
  EXPECT_FALSE(own.InChannel());
  EXPECT_FALSE(main.IsPublishingToAnyChannel());
}

TEST_F(VoiceChannels, CarryThePlayerUnlessASceneStopsThem) {
  auto& own = *AddAvatar("Me", true).Channel();
  other.engine.JoinChannelEx("", {own.channelName, 7}, kListening);
  main.EnableAudioStream(true);
  // The rows build on one another, so their order matters: new options alone don't undo the stop
  // of the row before, and only choosing the channel again does.
  const std::tuple<const char*, std::function<void()>, bool> steps[] = {
      {"at first", [] {}, true},
      {"stopped", [&] { Call(main, "StopBroadcastingChannel"); }, false},
      {"stopped, with new options", [&] { Call(own, "AllowAudioStreaming", true); }, false},
      {"chosen again", [&] { Call(main, "ChangeBroadcastingChannel", &own); }, true},
      {"audience", [&] { Call(own, "ChangeClientRole", "CLIENT_ROLE_AUDIENCE"); }, false},
      {"broadcaster", [&] { Call(own, "SetClientRole", 1); }, true},
      {"engine muted", [&] { Call(main, "EngineMuteLocalAudio", true); }, false},
      {"no more", [&] { Call(main, "EngineMuteLocalAudio", false); }, true},
  };
  for (const auto& [what, act, isHeard] : steps) {
    act();
    EXPECT_EQ(IsPlayerHeard(), isHeard) << what;
  }
}

TEST_F(VoiceChannels, EndUpWhereTheyWereSentLast) {
  auto& channel = *main.CreateChannelByName("A");
  channel.JoinChannel();
  // No frame has run since the first join, so the new name arrives while that join is still under
  // way.
  channel.SetChannelName("B");
  channel.JoinChannel();
  Live(2);
  EXPECT_EQ(WhereIs(channel), "B") << "renamed while it joined";

  channel.Rejoin();
  Live(0.2);
  channel.LeaveChannel();
  Live(2);
  EXPECT_EQ(WhereIs(channel), "") << "left while it was about to join again";

  channel.JoinChannel();
  Live(1);
  auto& next = *main.CreateChannelByName("C");
  // The channel is in "B" here, and the new name alone must move it to "D", without another call
  // to join. Only then is "B" free for the other one, which asks for it at once.
  channel.SetChannelName("D");
  next.SetChannelName("B");
  next.JoinChannel();
  Live(3);
  EXPECT_EQ(WhereIs(next), "B") << "as soon as the other had left it";
  EXPECT_EQ(WhereIs(channel), "D");
}

struct Ear : engine::Component {
  void Hear(const engine::Ref<ZevAgoraChannelManager>&) { ++heard; }
  int heard = 0;
};

TEST_F(VoiceChannels, TellOfWishesThatConcernThem) {
  auto& channel = *main.CreateChannelByName("A");
  auto& ear = world.Add<Ear>();
  channel.onChangedWantsToPublishAudioOrVideo.Add(&ear, &Ear::Hear);
  main.EnableAudioStream(true);
  world.Frames();
  EXPECT_EQ(ear.heard, 0) << "it doesn't carry his voice";
  channel.AllowAudioStreaming(true);
  world.Frames();
  // The count is never reset, so 1 also proves that the wish was told once and not repeated.
  EXPECT_EQ(ear.heard, 1);
}

}  // namespace
}  // namespace zevrin::voice
