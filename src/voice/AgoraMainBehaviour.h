#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <memory>
#include <mutex>
#include <string>

#include "engine/scene/Component.h"
#include "voice/AgoraCustomAudioTrackController.h"
#include "voice/AgoraDebugWindow.h"
#include "voice/AgoraDevicesManager.h"
#include "voice/OnAir.h"
#include "voice/VideoSurface.h"
#include "voice/ZevAgoraChannelManager.h"
#include "voice/rtc/RtcEngineEx.h"

namespace zevrin::voice {

/// Owns the voice engine: makes it, tells the channels what happens in them and ends it. Knows what
/// may go out, and into which one channel. There is one at a time; a new one takes over the engine.
class AgoraMainBehaviour : public engine::Component, public rtc::IRtcEngineEventHandler {
 public:
  inline static engine::Ref<AgoraMainBehaviour> instance;

  /// None before there is an owner, after it has gone, and when the engine can't start.
  static rtc::RtcEngineEx* RtcEngine() { return engine_.get(); }
  /// For other threads: the engine stays for as long as the call runs, if there is one.
  static void UseEngine(const std::function<void(rtc::RtcEngineEx&)>& call);

  /// Who this client is in every channel, also the name of his personal one. Another in each run.
  static std::uint32_t DeviceProcessUID();
  static std::uint32_t GetDeviceProcessUID();  // a new one
  /// A voice user whom a text stands for, the same at all clients. Never 0.
  static std::uint32_t UIDOf(const std::string& text);

  engine::Ref<ZevAgoraChannelManager> defaultChannelTemplate;
  engine::Ref<engine::SceneObject> defaultPlayerTemplate;  // for channels without one

  // For the engine when it is made.
  std::string APPID;  // voices reach those who have the same
  std::uint32_t areaCode = rtc::AREA_CODE_GLOB;
  rtc::AUDIO_SCENARIO_TYPE defaultAudioScenario = rtc::AUDIO_SCENARIO_CHATROOM;
  rtc::AUDIO_PROFILE_TYPE defaultAudioProfile = rtc::AUDIO_PROFILE_MUSIC_STANDARD;
  void SetDefaultAudioScenario(rtc::AUDIO_SCENARIO_TYPE scenario) {
    defaultAudioScenario = scenario;
  }
  void SetDefaultAudioProfile(rtc::AUDIO_PROFILE_TYPE profile) { defaultAudioProfile = profile; }

  engine::Event<bool> OnLocalAudioEnabled;
  engine::Event<bool> OnLocalAudioStreamBlocked;
  engine::Event<bool> onAnyChannelPublishingVideo;
  engine::Event<bool> onLocalAudioFailed;  // he is to be heard, and there is no microphone
  engine::Event<bool> onLocalVideoFailed;  // the player wants to be seen, and there is no picture
  engine::Event<bool> onUnreachable;       // whether voices get through in neither direction
  engine::Event<rtc::RtcConnection, std::uint32_t, int> onUserJoined;
  engine::Event<rtc::RtcConnection, std::uint32_t, int> onUserOffline;

  engine::Ref<engine::SceneObject> localPlayerObject;
  engine::Ref<AgoraCustomAudioTrackController> customAudioTrackController;  // beside this
  void RegisterLocalPlayerObject(engine::Ref<engine::SceneObject> player);

  /// The player's own.
  ZevAgoraChannelManager* mainChannel();
  ZevAgoraChannelManager* GetChannelByName(const std::string& name) const;
  ZevAgoraChannelManager* GetOrCreateChannelByName(const std::string& name);
  ZevAgoraChannelManager* CreateChannelByName(const std::string& name);
  /// What older scenes say for GetOrCreateChannelByName.
  void SetChannelName(const std::string& name);

  /// The player's own, or one below this object.
  void JoinChannel();
  void JoinChannel(const std::string& name);
  void LeaveChannel();
  void LeaveChannel(const std::string& name);
  /// Lets a channel carry the player's voice when it is joined, or else joins it to listen.
  ZevAgoraChannelManager* JoinChannelByName(const std::string& name, bool forceBroadcasting = true);
  void JoinAllChannels();
  void LeaveAllChannels();
  /// From any thread.
  static bool IsConnectedToAnyChannel() { return ZevAgoraChannelManager::JoinedChannels() > 0; }
  /// Of a channel directly below this object: whether it is joined, and as whom.
  bool IsConnected(const std::string& name) const;
  std::uint32_t GetCurrentUID(const std::string& name) const;
  /// Whether this client is that user in some channel.
  bool IsMine(std::uint32_t uid) const;
  bool IsStreamingAudioToAnyChannel() const;
  bool IsPublishingToAnyChannel() const;  // sound or pictures

  /// The one channel into which the player speaks now, and shows what he shows: the one that was
  /// chosen last, or else the first, if he is there and it may carry something. None while he only
  /// listens. Each channel sees to it for itself, in each frame.
  ZevAgoraChannelManager* BroadcastingChannel() const;
  void ChangeBroadcastingChannel(engine::Ref<ZevAgoraChannelManager> channel);
  void BroadcastChannelByName(const std::string& name);
  /// He only listens, until the next change of the broadcasting channel.
  void StopBroadcastingChannel() { onlyListens_ = true; }
  /// At once, not in the next frame.
  void UpdateAudioBroadcastingChannelMute();

  /// What the player has pressed, and what follows from it.
  OnAir onAir;
  /// Whether the player wants to be heard. He is if no moderator forbids it.
  void EnableAudioStream(bool enable);
  void ToggleAudioStream() { EnableAudioStream(!onAir.wantsToSpeak); }
  /// Only notes what he wants.
  void SetEnableAudioStreamOnJoin(bool enable) { onAir.wantsToSpeak = enable; }
  bool EnableAudioStreamOnJoin() const { return onAir.wantsToSpeak; }
  /// Forbids it for a while. Afterwards he is silent, unless he asks to be heard meanwhile.
  void BlockLocalAudioStream(bool block);
  bool IsLocalAudioMuted() const { return !onAir.IsHeard(); }
  bool IsAudioRestricted() const { return onAir.IsMuted(); }
  /// 0 when the program has no sound of its own for others.
  std::uint32_t GetCustomAudioTrackId() const {
    return customAudioTrackController ? customAudioTrackController->GetCustomAudioTrackId() : 0;
  }

  /// Where those are seen who show something in a channel that has no surface of its own. None: the
  /// first that there is in the scene.
  engine::Ref<VideoSurface> videoSurface;
  void SetDefaultVideosurfaceForChannel(engine::Ref<ZevAgoraChannelManager> channel);
  /// How loud the one is heard who is seen there: 0 to 1.
  void StreamerAdjustAudio(float volume);

  /// Whether the player wants to be seen.
  void EnableVideoStream(bool enable);
  bool IsLocalVideoMuted() const { return isLocalVideoMuted_; }
  /// The screen may be seen, whatever channels want.
  void EnableShareScreen();
  void DisableShareScreen();
  void AdjustVideoEncodedConfiguration640();
  void AdjustVideoEncodedConfiguration480();

  /// Tell the engine alone; what the player wants stays as it is.
  void EngineMuteLocalAudio(bool mute);
  void EngineMuteLocalVideo(bool mute);
  void EnableLocalVideo(bool enable);

  /// Beside this; added when it is missing.
  AgoraDevicesManager* devicesManager() const;
  /// By id, or by the place in its list, as a dropdown tells it.
  void SetCurrentRecordingDevice(const std::string& id);
  void SetCurrentRecordingDevice(int index);
  void SetCurrentVideoDevice(const std::string& id);
  void ChangeCurrentVideoDevice(int index);

  /// Lets the player see himself on the object "VideoCanvas".
  void StartPreview();
  void StopPreview();
  /// Surfaces of their own; the object of a view is named after the user, as those of others may
  /// be.
  void MakeVideoView(std::uint32_t uid, const std::string& channelId);
  void DestroyVideoView(std::uint32_t uid);
  VideoSurface& MakeImageSurface(const std::string& name);
  VideoSurface& MakePlaneSurface(const std::string& name);

  /// How others' pictures arrive, by channel and user.
  const std::map<rtc::RtcConnection, std::map<std::uint32_t, rtc::RemoteVideoStats>>& VideoStats()
      const {
    return remoteVideoStats_;
  }

  /// Whether developers see what happens in the channels.
  bool showDebugInfo = false;
  float upBps = 0, downBps = 0;  // what travels, in bits a second
  /// Those below this object that are active.
  std::vector<ZevAgoraChannelManager*> OwnChannels() const;

  void OnError(int err, std::string msg) override;
  void OnJoinChannelSuccess(rtc::RtcConnection connection, int elapsedMs) override;
  void OnRejoinChannelSuccess(rtc::RtcConnection connection, int elapsedMs) override;
  void OnLeaveChannel(rtc::RtcConnection connection, int durationSeconds) override;
  void OnClientRoleChanged(rtc::RtcConnection connection, rtc::CLIENT_ROLE_TYPE oldRole,
                           rtc::CLIENT_ROLE_TYPE newRole) override;
  void OnUserJoined(rtc::RtcConnection connection, std::uint32_t uid, int elapsedMs) override;
  void OnUserOffline(rtc::RtcConnection connection, std::uint32_t uid,
                     rtc::USER_OFFLINE_REASON_TYPE reason) override;
  void OnAudioPublishStateChanged(std::string channel, rtc::STREAM_PUBLISH_STATE before,
                                  rtc::STREAM_PUBLISH_STATE now, int elapsedMs) override;
  void OnLocalAudioStateChanged(rtc::LOCAL_AUDIO_STATE state) override;
  void OnAudioVolumeIndication(rtc::RtcConnection connection,
                               std::vector<rtc::AudioVolumeInfo> speakers,
                               int totalVolume) override;
  void OnActiveSpeaker(rtc::RtcConnection connection, std::uint32_t uid) override;
  void OnUplinkNetworkInfoUpdated(int bitsPerSecond) override { upBps = bitsPerSecond; }
  void OnDownlinkNetworkInfoUpdated(int bitsPerSecond) override { downBps = bitsPerSecond; }
  void OnVideoPublishStateChanged(rtc::VIDEO_SOURCE_TYPE source, std::string channel,
                                  rtc::STREAM_PUBLISH_STATE before, rtc::STREAM_PUBLISH_STATE now,
                                  int elapsedMs) override;
  void OnLocalVideoStateChanged(rtc::VIDEO_SOURCE_TYPE source, rtc::LOCAL_VIDEO_STATE state,
                                std::string reason) override;
  void OnRemoteVideoStateChanged(rtc::RtcConnection connection, std::uint32_t uid,
                                 rtc::REMOTE_VIDEO_STATE state, int elapsedMs) override;
  void OnRemoteVideoStats(rtc::RtcConnection connection, rtc::RemoteVideoStats stats) override;

 protected:
  void WhenCreated() override;
  void WhenDestroyed() override;

 private:
  bool SetupEngine();
  void InitAudioFrameObservers();
  void DrawDebugInfo();
  void UpdateHeard();
  engine::Routine JoinAllInNextFrame();
  bool MayUseChannels(const std::string& verb) const;
  ZevAgoraChannelManager* OwnChannel(const std::string& name) const;
  /// Warns when there is none; an error where it is needed.
  ZevAgoraChannelManager* ChildChannel(const std::string& name, bool isNeeded) const;

  static void SetEngine(std::unique_ptr<rtc::RtcEngineEx> engine);
  inline static std::mutex engineMutex_;
  // Not torn down with the program: then the threads that it needs are gone.
  inline static auto& engine_ = *new std::unique_ptr<rtc::RtcEngineEx>;

  engine::Ref<ZevAgoraChannelManager> chosenChannel_;
  bool onlyListens_ = false;
  bool isLocalVideoMuted_ = true;
  std::map<std::uint32_t, engine::Ref<engine::SceneObject>> videoViews_;
  std::map<rtc::RtcConnection, std::map<std::uint32_t, rtc::RemoteVideoStats>> remoteVideoStats_;
  rtc::VIDEO_SOURCE_TYPE videoSource_ = rtc::VIDEO_SOURCE_CAMERA_PRIMARY;  // that was used last
  AgoraDebugWindow debugWindow_;
};
// There are too many for one description: see VoiceTypes.cpp for the rest.
BOOST_DESCRIBE_STRUCT(
    AgoraMainBehaviour, (),
    (defaultChannelTemplate, defaultPlayerTemplate, APPID, areaCode, defaultAudioScenario,
     defaultAudioProfile, SetDefaultAudioScenario, SetDefaultAudioProfile, OnLocalAudioEnabled,
     OnLocalAudioStreamBlocked, onAnyChannelPublishingVideo, onLocalAudioFailed, onLocalVideoFailed,
     onUnreachable, videoSurface, StreamerAdjustAudio, EnableVideoStream, EnableShareScreen,
     DisableShareScreen, AdjustVideoEncodedConfiguration640, AdjustVideoEncodedConfiguration480,
     StartPreview, StopPreview, JoinAllChannels, LeaveAllChannels, BroadcastChannelByName,
     StopBroadcastingChannel, EnableAudioStream, ToggleAudioStream, SetEnableAudioStreamOnJoin,
     BlockLocalAudioStream, showDebugInfo, RegisterLocalPlayerObject, EngineMuteLocalAudio,
     EngineMuteLocalVideo, EnableLocalVideo, SetCurrentVideoDevice, ChangeCurrentVideoDevice,
     MakeVideoView, DestroyVideoView))

}  // namespace zevrin::voice
