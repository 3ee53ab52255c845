#pragma once
#include <atomic>
#include <boost/describe/class.hpp>
#include <map>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "voice/RtcTypes.h"

namespace zevrin::voice {

class AgoraSpatialSpeaker;

/// One voice channel. It joins as this client, hears who speaks there, and lets the others hear the
/// player while that is wanted, allowed, and his voice goes to no other channel. Each remote
/// speaker gets an object that is named after his user id.
class ZevAgoraChannelManager : public engine::Component {
 public:
  static constexpr int VOLUME_INDICATOR_FREQUENCY = 5;  // in a second

  /// All that there are, wherever they are in the scene.
  static const std::vector<engine::Ref<ZevAgoraChannelManager>>& allChannels();
  static ZevAgoraChannelManager* Find(const std::string& name);
  /// How many are joined. From any thread.
  static int JoinedChannels() { return joinedChannels_; }

  std::string channelName;                               // empty: the object's name
  engine::Ref<engine::Transform> playerObjectSpawnRoot;  // none: the channel itself
  engine::Ref<engine::SceneObject> playerObjectTemplate;
  bool subscribeAudio = false;
  bool audioStreamingAllowed = false;

  engine::Event<bool> onChannelConnected;
  engine::Event<bool> onChannelBroadcasting;
  engine::Event<bool> onChannelPublishState;
  engine::Event<bool> onChangeAudioPublishingState;
  engine::Event<engine::Ref<ZevAgoraChannelManager>> onChangedWantsToPublishAudioOrVideo;
  engine::Event<bool> onAudioStreamingAllowed;
  engine::Event<std::uint32_t> onUserJoinedChannel;
  engine::Event<std::uint32_t> onUserLeftChannel;

  /// As the client's own voice user, or another. One that is joined leaves first.
  void JoinChannel();
  void JoinChannelAs(std::uint32_t uid);
  void LeaveChannel();
  void Rejoin();
  /// A joined channel moves to the one of that name.
  void SetChannelName(std::string newName);
  void SetChannelNameToSceneName();

  /// Asks to be the one channel that the player's voice goes to.
  void RequestBroadcasterRole();
  void ChangeClientRole(CLIENT_ROLE_TYPE role);
  bool SetClientRole(CLIENT_ROLE_TYPE role);

  void AllowAudioStreaming(bool allow);
  void ToggleAudioStreaming() { AllowAudioStreaming(!audioStreamingAllowed); }
  void MuteLocalAudioStream(bool mute);
  void AdjustUserPlaybackSignalVolume(std::uint32_t uid, int volume);

  /// Tells a speaker how loud his user is.
  void RegisterListener(AgoraSpatialSpeaker* speaker);

  bool InChannel() const { return inChannel_; }
  bool IsJoining() const { return isJoining_; }
  const RtcConnection& Connection() const { return connection_; }
  bool IsBroadcastingChannel() const;
  bool WantsToPublishAudio() const;
  bool IsPublishingAudio() const { return audioPublishState_ > PUB_STATE_NO_PUBLISHED; }
  CLIENT_ROLE_TYPE ClientRole() const { return clientRole_; }
  const std::map<std::uint32_t, engine::Ref<engine::SceneObject>>& RemoteUsers() const {
    return remoteUsers_;
  }

  // What the voice engine tells.
  void OnJoinChannelSuccess();
  void OnLeaveChannel(int durationSeconds);
  void OnClientRoleChanged(CLIENT_ROLE_TYPE newRole);
  void OnUserJoined(std::uint32_t uid);
  void OnUserOffline(std::uint32_t uid);
  void OnAudioPublishStateChanged(STREAM_PUBLISH_STATE newState);
  void OnAudioVolumeIndication(const std::vector<AudioVolumeInfo>& speakers);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDestroyed() override;

 private:
  bool IsNameTaken(const std::string& name) const;
  void SetInChannel(bool inChannel);
  engine::Routine LeaveAndJoin();
  void UpdateOptions();
  void UpdateChannelMediaOptions();
  void UpdateLocalStreaming();
  void DestroyAllRemoteUsers();

  inline static std::atomic<int> joinedChannels_ = 0;

  bool inChannel_ = false;
  bool isJoining_ = false;
  engine::RunningRoutine rejoining_;
  RtcConnection connection_;  // without a name until the first join
  ChannelMediaOptions options_;
  CLIENT_ROLE_TYPE clientRole_ = CLIENT_ROLE_AUDIENCE;
  STREAM_PUBLISH_STATE audioPublishState_ = PUB_STATE_NO_PUBLISHED;
  bool wantedToPublish_ = false;
  bool localAudioStreamMuted_ = false;
  double lastUpdate_ = 0;
  std::map<std::uint32_t, engine::Ref<engine::SceneObject>> remoteUsers_;
  std::vector<engine::Ref<AgoraSpatialSpeaker>> listeners_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraChannelManager, (),
                      (channelName, playerObjectSpawnRoot, playerObjectTemplate, subscribeAudio,
                       audioStreamingAllowed, onChannelConnected, onChannelBroadcasting,
                       onChannelPublishState, onChangeAudioPublishingState, onAudioStreamingAllowed,
                       onUserJoinedChannel, onUserLeftChannel, JoinChannel, LeaveChannel, Rejoin,
                       SetChannelName, SetChannelNameToSceneName, RequestBroadcasterRole,
                       AllowAudioStreaming, ToggleAudioStreaming))

}  // namespace zevrin::voice
