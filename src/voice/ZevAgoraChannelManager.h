#pragma once
#include <atomic>
#include <boost/describe/class.hpp>
#include <map>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice {

class AgoraSpatialSpeaker;
class IAgoraVideoManager;

/// One voice channel. It joins as this client, hears who speaks there, and lets the others hear the
/// player and see what he shows while that is wanted and allowed, and the AgoraMainBehaviour says
/// that it goes here. Each remote speaker gets an object that is named after his user id. Who is
/// seen where is the matter of a video manager beside it.
class ZevAgoraChannelManager : public engine::Component {
 public:
  static constexpr int VOLUME_INDICATOR_FREQUENCY = 5;  // in a second

  /// All that there are, wherever they are in the scene.
  static const std::vector<engine::Ref<ZevAgoraChannelManager>>& allChannels();
  static ZevAgoraChannelManager* Find(const std::string& name);
  /// By the channel of its connection. While it moves to another, that isn't its name.
  static ZevAgoraChannelManager* FindConnected(const std::string& channelId);
  /// The one that has said farewell there and is still to be told that it has left.
  static ZevAgoraChannelManager* FindLeaving(const std::string& channelId);
  /// How many are joined. From any thread.
  static int JoinedChannels() { return joinedChannels_; }

  std::string channelName;                               // empty: the object's name
  engine::Ref<engine::Transform> playerObjectSpawnRoot;  // none: the channel itself
  engine::Ref<engine::SceneObject> playerObjectTemplate;
  bool subscribeAudio = false;
  bool subscribeVideo = false;
  bool audioStreamingAllowed = false;
  bool videoStreamingAllowed = false;

  engine::Event<bool> onChannelConnected;
  engine::Event<bool> onChannelBroadcasting;
  engine::Event<bool> onChannelPublishState;
  engine::Event<bool> onChangeAudioPublishingState;
  engine::Event<bool> onChangeVideoPublishingState;
  engine::Event<bool> onChangeWantsScreenSharing;
  engine::Event<engine::Ref<ZevAgoraChannelManager>> onChangedWantsToPublishAudioOrVideo;
  engine::Event<bool> onAudioStreamingAllowed;
  engine::Event<bool> onVideoStreamingAllowed;
  engine::Event<std::uint32_t> onUserJoinedChannel;
  engine::Event<std::uint32_t> onUserLeftChannel;
  /// The channel, who, and whether he shows something.
  engine::Event<std::string, std::uint32_t, bool> onRemoteVideoStateChanged;
  /// How his pictures arrive. Wired to a video manager, it hides him while none do.
  engine::Event<rtc::RtcConnection, rtc::RemoteVideoStats> onRemoteVideoStats;

  /// As the client's own voice user, or another. One that is joined leaves first.
  void JoinChannel();
  void JoinChannelAs(std::uint32_t uid);
  /// For good: also when it was about to join again.
  void LeaveChannel();
  void Rejoin();
  /// A channel that is joined, or joins, moves to the one of that name.
  void SetChannelName(std::string newName);
  void SetChannelNameToSceneName();

  /// Asks to be the one channel that the player's voice goes to.
  void RequestBroadcasterRole();
  /// The same, or if it is that one, he only listens from now on.
  void ChangeClientRole(rtc::CLIENT_ROLE_TYPE role) { SetClientRole(role); }
  bool SetClientRole(rtc::CLIENT_ROLE_TYPE role);

  /// Tells the engine what is wanted and allowed now, as each frame does.
  void UpdateChannelMediaOptions();
  void UpdateLocalStreaming() { UpdateChannelMediaOptions(); }

  void AllowAudioStreaming(bool allow);
  void ToggleAudioStreaming() { AllowAudioStreaming(!audioStreamingAllowed); }
  void MuteLocalAudioStream(bool mute) { AllowAudioStreaming(!mute); }

  void AllowVideoStreaming(bool allow);
  void ToggleVideoStreaming() { AllowVideoStreaming(!videoStreamingAllowed); }
  void MuteLocalVideoStream(bool mute) { AllowVideoStreaming(!mute); }
  /// The player wants others here to see his screen, in place of his camera.
  void EnableScreenSharing(bool enable);
  void ToggleScreenShareStreaming() { EnableScreenSharing(!wantsToShareScreen_); }
  bool WantsToShareScreen() const { return wantsToShareScreen_; }
  /// Whether they also hear what his machine plays meanwhile, the voices of others included.
  bool PublishScreenCaptureAudio() const { return publishScreenCaptureAudio_; }
  void SetPublishScreenCaptureAudio(bool publish) { publishScreenCaptureAudio_ = publish; }
  void EnableScreenCapture(bool enable);
  /// Lets nothing more out.
  void DisableStreaming();

  void AdjustUserPlaybackSignalVolume(std::uint32_t uid, int volume);

  /// Tells a speaker how loud his user is.
  void RegisterListener(AgoraSpatialSpeaker* speaker);

  bool InChannel() const { return inChannel_; }
  bool IsJoining() const { return isJoining_; }
  /// Whether he is there, or will be, and may be heard or seen.
  bool MayCarryPlayer() const {
    return (inChannel_ || isJoining_) && (audioStreamingAllowed || videoStreamingAllowed);
  }
  const rtc::RtcConnection& Connection() const { return connection_; }
  bool IsBroadcastingChannel() const;
  bool WantsToPublishAudio() const;
  bool WantsToPublishVideo() const;
  bool IsPublishingAudio() const { return audioPublishState_ > rtc::PUB_STATE_NO_PUBLISHED; }
  bool IsPublishingVideo() const { return videoPublishState_ > rtc::PUB_STATE_NO_PUBLISHED; }
  bool IsPublishing() const { return IsPublishingAudio() || IsPublishingVideo(); }
  bool IsSharingScreen() const { return isSharingScreen_; }
  rtc::CLIENT_ROLE_TYPE ClientRole() const { return clientRole_; }
  const std::map<std::uint32_t, engine::Ref<engine::SceneObject>>& RemoteUsers() const {
    return remoteUsers_;
  }

  // What the voice engine tells.
  void OnJoinChannelSuccess();
  void OnLeaveChannel(int durationSeconds);
  void OnClientRoleChanged(rtc::CLIENT_ROLE_TYPE newRole);
  void OnUserJoined(std::uint32_t uid);
  void OnUserOffline(std::uint32_t uid);
  void OnAudioPublishStateChanged(rtc::STREAM_PUBLISH_STATE newState);
  void OnVideoPublishStateChanged(rtc::STREAM_PUBLISH_STATE newState);
  void OnRemoteVideoStateChanged(std::uint32_t uid, bool isActive);
  void OnAudioVolumeIndication(const std::vector<rtc::AudioVolumeInfo>& speakers);
  void OnActiveSpeaker(std::uint32_t uid);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDestroyed() override;

 private:
  bool IsNameTaken(const std::string& name) const;
  void SetInChannel(bool inChannel);
  void Leave();
  engine::Routine LeaveAndJoin();
  bool WantsToPublishScreenAudio() const;
  rtc::ChannelMediaOptions Wishes() const;
  IAgoraVideoManager* Views() const;
  void DestroyAllRemoteUsers();

  inline static std::atomic<int> joinedChannels_ = 0;

  bool inChannel_ = false;
  bool isJoining_ = false;
  engine::RunningRoutine rejoining_;
  rtc::RtcConnection connection_;     // without a name while it is nowhere
  std::string leaving_;               // the name of that which it leaves
  rtc::ChannelMediaOptions options_;  // as last told

  // As the engine has told.
  rtc::CLIENT_ROLE_TYPE clientRole_ = rtc::CLIENT_ROLE_AUDIENCE;
  rtc::STREAM_PUBLISH_STATE audioPublishState_ = rtc::PUB_STATE_NO_PUBLISHED;
  rtc::STREAM_PUBLISH_STATE videoPublishState_ = rtc::PUB_STATE_NO_PUBLISHED;

  bool wantedToPublish_ = false;  // in the last frame
  bool wantsToShareScreen_ = false;
  bool isSharingScreen_ = false;
  bool publishScreenCaptureAudio_ = false;
  std::map<std::uint32_t, engine::Ref<engine::SceneObject>> remoteUsers_;
  std::vector<engine::Ref<AgoraSpatialSpeaker>> listeners_;
};
BOOST_DESCRIBE_STRUCT(
    ZevAgoraChannelManager, (),
    (channelName, playerObjectSpawnRoot, playerObjectTemplate, subscribeAudio, subscribeVideo,
     audioStreamingAllowed, videoStreamingAllowed, onChannelConnected, onChannelBroadcasting,
     onChannelPublishState, onChangeAudioPublishingState, onChangeVideoPublishingState,
     onChangeWantsScreenSharing, onAudioStreamingAllowed, onVideoStreamingAllowed,
     onUserJoinedChannel, onUserLeftChannel, onRemoteVideoStateChanged, JoinChannel, LeaveChannel,
     Rejoin, SetChannelName, SetChannelNameToSceneName, RequestBroadcasterRole, AllowAudioStreaming,
     ToggleAudioStreaming, AllowVideoStreaming, ToggleVideoStreaming, EnableScreenSharing,
     ToggleScreenShareStreaming, DisableStreaming, onChangedWantsToPublishAudioOrVideo,
     onRemoteVideoStats, JoinChannelAs, ChangeClientRole, SetClientRole, MuteLocalAudioStream,
     MuteLocalVideoStream, AdjustUserPlaybackSignalVolume, EnableScreenCapture,
     UpdateChannelMediaOptions, UpdateLocalStreaming))

}  // namespace zevrin::voice
