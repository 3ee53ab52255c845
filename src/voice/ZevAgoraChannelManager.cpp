#include "voice/ZevAgoraChannelManager.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Device.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/IAgoraVideoManager.h"

namespace zevrin::voice {

using engine::Format, engine::LogError, engine::LogInfo, engine::LogWarning, engine::Ref;

namespace {

constexpr double kUpdateInterval = 0.5;  // seconds

std::vector<Ref<ZevAgoraChannelManager>>& Channels() {
  static auto* channels = new std::vector<Ref<ZevAgoraChannelManager>>;
  return *channels;
}

bool IsScreenShared() {
  return std::ranges::any_of(
      Channels(), [](const auto& channel) { return channel && channel->IsSharingScreen(); });
}

}  // namespace

const std::vector<Ref<ZevAgoraChannelManager>>& ZevAgoraChannelManager::allChannels() {
  return Channels();
}

ZevAgoraChannelManager* ZevAgoraChannelManager::Find(const std::string& name) {
  for (const auto& channel : Channels()) {
    if (channel && channel->channelName == name) return channel.Get();
  }
  return nullptr;
}

ZevAgoraChannelManager* ZevAgoraChannelManager::FindConnected(const std::string& channelId) {
  for (const auto& channel : Channels()) {
    if (channel && channel->connection_.channelId == channelId) return channel.Get();
  }
  return nullptr;
}

ZevAgoraChannelManager* ZevAgoraChannelManager::FindLeaving(const std::string& channelId) {
  for (const auto& channel : Channels()) {
    if (channel && channel->leaving_ == channelId) return channel.Get();
  }
  return nullptr;
}

bool ZevAgoraChannelManager::IsNameTaken(const std::string& name) const {
  return std::ranges::any_of(Channels(), [&](const auto& other) {
    return other && other != this && other->channelName == name;
  });
}

void ZevAgoraChannelManager::WhenCreated() {
  Channels().push_back(this);
}

void ZevAgoraChannelManager::WhenStarted() {
  if (channelName.empty()) SetChannelName(Owner().name);
  onChannelBroadcasting.Raise(false);
  onChangeAudioPublishingState.Raise(false);
  onChangeVideoPublishingState.Raise(false);
  onAudioStreamingAllowed.Raise(audioStreamingAllowed);
  onVideoStreamingAllowed.Raise(videoStreamingAllowed);
}

void ZevAgoraChannelManager::WhenDestroyed() {
  std::erase(Channels(), this);
  LeaveChannel();
  SetInChannel(false);
}

void ZevAgoraChannelManager::SetInChannel(bool inChannel) {
  if (inChannel == inChannel_) return;
  inChannel_ = inChannel;
  joinedChannels_ += inChannel ? 1 : -1;
}

void ZevAgoraChannelManager::JoinChannel() {
  JoinChannelAs(AgoraMainBehaviour::DeviceProcessUID());
}

void ZevAgoraChannelManager::JoinChannelAs(std::uint32_t uid) {
  const std::string title = "[ZevAgoraChannelManager] '" + channelName + "' ";
  if (!IsActiveAndEnabled()) {
    return LogWarning(title + "JoinChannel called but component or game object is disabled!", this);
  }
  if (IsNameTaken(channelName)) {
    LogWarning(
        "[ZevAgoraChannelManager] Channel '" + channelName +
            "' already exists in another ZevAgoraChannelManager! Disabling this game object.",
        this);
    return Owner().SetActive(false);
  }
  if (isJoining_) return LogWarning(title + "JoinChannel already in progress!", this);
  if (channelName.empty()) {
    LogWarning("Channel name is empty", this);
    channelName = Owner().name;
  }
  Owner().name = channelName;
  if (inChannel_) {
    LogWarning("[ZevAgoraChannelManager] Already InChannel '" + channelName + "'! Rejoining...",
               this);
    return Rejoin();
  }
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!engine) return LogError("[AgoraChannelManager] Failed to join channel " + channelName, this);
  rejoining_.Stop();
  connection_ = {channelName, uid};
  UpdateOptions();
  LogInfo(Format("[AgoraChannelManager] Joining ChannelEx '{0}' with '{1}', audio:{2}, role:{3}",
                 channelName, uid, WantsToPublishAudio(), options_.clientRoleType));
  localAudioStreamMuted_ = localVideoStreamMuted_ = false;
  isJoining_ = engine->JoinChannelEx("", connection_, options_) == 0;
  if (!isJoining_) LogError("[AgoraChannelManager] Failed to join channel " + channelName, this);
}

void ZevAgoraChannelManager::LeaveChannel() {
  rejoining_.Stop();
  Leave();
}

void ZevAgoraChannelManager::Leave() {
  isJoining_ = false;
  if (isSharingScreen_) EnableScreenCapture(false);
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (engine && !connection_.channelId.empty()) {
    engine->LeaveChannelEx(connection_);
    leaving_ = std::exchange(connection_.channelId, "");
  } else if (!engine || leaving_.empty()) {
    SetInChannel(false);
  }
  DestroyAllRemoteUsers();
}

void ZevAgoraChannelManager::Rejoin() {
  rejoining_.Stop();
  rejoining_ = StartRoutine(LeaveAndJoin());
}

engine::Routine ZevAgoraChannelManager::LeaveAndJoin() {
  if (inChannel_ || isJoining_) Leave();
  while (inChannel_) co_await engine::RealDelay(1);
  LogInfo("[ZevAgoraChannelManager] Rejoin '" + channelName + "'");
  JoinChannel();
}

void ZevAgoraChannelManager::SetChannelName(std::string newName) {
  if (newName.empty()) {
    LogWarning("[ZevAgoraChannelManager] Channel name is empty, using gameObject name instead",
               this);
    newName = Owner().name;
  }
  if (IsNameTaken(newName)) {
    return LogError("[ZevAgoraChannelManager]Can't set channel name '" + newName +
                        "' because it already exists in another ZevAgoraChannelManager!",
                    this);
  }
  LogInfo("[ZevAgoraChannelManager] SetChannelName '" + newName + "'");
  channelName = newName;
  Owner().name = newName;
  if (inChannel_ || (isJoining_ && newName != connection_.channelId)) Rejoin();
}

void ZevAgoraChannelManager::SetChannelNameToSceneName() {
  const std::string scene = engine::Scenes::Active().Name();
  LogInfo("[AgoraChannelManager] SetChannelNameToSceneName " + scene);
  SetChannelName(scene + "_scene");
}

bool ZevAgoraChannelManager::IsBroadcastingChannel() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return owner && owner->broadcastingChannel == this;
}

bool ZevAgoraChannelManager::WantsToPublishAudio() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return audioStreamingAllowed && owner &&
         (!owner->IsLocalAudioMuted() || owner->GetCustomAudioTrackId() != 0 ||
          (isSharingScreen_ && WantsToPublishScreenAudio()));
}

// Who is kept silent has no way round it here.
bool ZevAgoraChannelManager::WantsToPublishScreenAudio() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return publishScreenCaptureAudio_ && videoStreamingAllowed && owner &&
         !owner->IsAudioRestricted();
}

bool ZevAgoraChannelManager::WantsToPublishVideo() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return videoStreamingAllowed && owner && !owner->IsLocalVideoMuted();
}

IAgoraVideoManager* ZevAgoraChannelManager::Views() const {
  return Owner().Get<IAgoraVideoManager>();
}

void ZevAgoraChannelManager::RequestBroadcasterRole() {
  if (auto* owner = AgoraMainBehaviour::instance.Get()) owner->ChangeBroadcastingChannel(this);
}

void ZevAgoraChannelManager::ChangeClientRole(rtc::CLIENT_ROLE_TYPE role) {
  options_.clientRoleType = role;
  SetClientRole(role);
}

bool ZevAgoraChannelManager::SetClientRole(rtc::CLIENT_ROLE_TYPE role) {
  staysAudience_ = role == rtc::CLIENT_ROLE_AUDIENCE;
  if (connection_.channelId.empty()) {
    LogWarning("[ZevAgoraChannelManager] '" + channelName +
                   "' channel couldn't set role because channel == null ",
               this);
    return false;
  }
  if (role == clientRole_) {
    LogWarning(Format("[ZevAgoraChannelManager] '{0}' channel role already set to {1} ",
                      channelName, role),
               this);
    return true;
  }
  options_.clientRoleType = role;
  auto* engine = AgoraMainBehaviour::RtcEngine();
  const int result = engine ? engine->UpdateChannelMediaOptionsEx(options_, connection_) : -1;
  if (result != 0) {
    LogWarning(Format("[AgoraChannelManager] SetClientRole in channel '{0}' role {1} failed. Error "
                      "code: {2}",
                      channelName, role, result),
               this);
    return false;
  }
  if (inChannel_) UpdateLocalStreaming();
  return true;
}

// Only one channel at a time carries the player's voice and pictures.
void ZevAgoraChannelManager::UpdateOptions() {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  const bool maySpeak = (audioStreamingAllowed || videoStreamingAllowed) && !staysAudience_ &&
                        owner && (!owner->HasActiveBroadcaster() || IsBroadcastingChannel());
  options_.clientRoleType = maySpeak ? rtc::CLIENT_ROLE_BROADCASTER : rtc::CLIENT_ROLE_AUDIENCE;
  options_.autoSubscribeAudio = subscribeAudio;
  options_.publishMicrophoneTrack =
      owner && !owner->IsLocalAudioMuted() &&
      engine::Device::HasPermission("android.permission.RECORD_AUDIO");
  options_.publishCustomAudioTrackId = owner ? owner->GetCustomAudioTrackId() : 0;
  options_.publishCustomAudioTrack =
      audioStreamingAllowed && options_.publishCustomAudioTrackId != 0;
  options_.autoSubscribeVideo = subscribeVideo;
  options_.publishScreenTrack = wantsToShareScreen_ && videoStreamingAllowed;
  options_.publishScreenCaptureAudio = WantsToPublishScreenAudio();
  options_.publishCameraTrack = WantsToPublishVideo() && !wantsToShareScreen_ &&
                                engine::Device::HasPermission("android.permission.CAMERA");
  if (options_.publishCustomAudioTrack &&
      owner->customAudioTrackController->audioTrackType() == rtc::AUDIO_TRACK_DIRECT) {
    options_.publishMicrophoneTrack = false;
  }
}

void ZevAgoraChannelManager::UpdateChannelMediaOptions() {
  UpdateOptions();
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!inChannel_ || !engine) return;
  constexpr int kHasLeft = -113;  // and hasn't been told yet
  const int result = engine->UpdateChannelMediaOptionsEx(options_, connection_);
  if (result != 0 && result != kHasLeft) {
    LogError(
        Format("[AgoraChannelManager] {0} UpdateChannelMediaOptionsEx(WantsToPublishAudio:{1}, "
               "WantsToPublishCamera:{2}, WantsToShareScreen:{3}) failed with error code {4}",
               channelName, WantsToPublishAudio(), WantsToPublishVideo(), wantsToShareScreen_,
               result),
        this);
  }
}

void ZevAgoraChannelManager::AllowAudioStreaming(bool allow) {
  LogInfo(Format("[AgoraChannelManager] '{0}' AllowAudioStreaming({1})", channelName, allow));
  audioStreamingAllowed = allow;
  onAudioStreamingAllowed.Raise(allow);
  UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::MuteLocalAudioStream(bool mute) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (mute == localAudioStreamMuted_ || !engine) return;
  localAudioStreamMuted_ = mute;
  engine->MuteLocalAudioStreamEx(mute, connection_);
  UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::AllowVideoStreaming(bool allow) {
  LogInfo(Format("[AgoraChannelManager] '{0}' AllowVideoStreaming({1})", channelName, allow));
  videoStreamingAllowed = allow;
  onVideoStreamingAllowed.Raise(allow);
  UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::MuteLocalVideoStream(bool mute) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (mute == localVideoStreamMuted_ || !engine) return;
  localVideoStreamMuted_ = mute;
  LogInfo(Format("[AgoraChannelManager] '{0}' MuteLocalVideoStream: {1}", channelName, mute));
  engine->MuteLocalVideoStreamEx(mute, connection_);
  UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::EnableScreenSharing(bool enable) {
  if (enable == wantsToShareScreen_) return;
  wantsToShareScreen_ = enable;
  LogInfo(Format("[ZevAgoraChannelManager] '{0}' screen sharing wants: {1}", channelName, enable));
  onChangeWantsScreenSharing.Raise(enable);
}

void ZevAgoraChannelManager::SetPublishScreenCaptureAudio(bool publish) {
  if (std::exchange(publishScreenCaptureAudio_, publish) != publish) UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::EnableScreenCapture(bool enable) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (!engine) return;
  isSharingScreen_ = enable;
  if (enable) {
    const int result = engine->StartScreenCapture();
    LogInfo(Format("[AgoraChannelManager] '{0}' StartScreenCapture {1}", channelName, result));
    if (auto* views = Views()) views->SetupVideoSurfaceForUser(0, rtc::VIDEO_SOURCE_SCREEN_PRIMARY);
  } else if (!IsScreenShared()) {  // another channel may have begun to
    LogInfo("[AgoraChannelManager] '" + channelName + "' StopScreenCapture");
    engine->StopScreenCapture();
  }
  UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::DisableStreaming() {
  MuteLocalAudioStream(true);
  MuteLocalVideoStream(true);
  EnableScreenCapture(false);
}

void ZevAgoraChannelManager::AdjustUserPlaybackSignalVolume(std::uint32_t uid, int volume) {
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) {
    engine->AdjustUserPlaybackSignalVolumeEx(uid, volume, connection_);
  }
}

void ZevAgoraChannelManager::EachFrame() {
  if (inChannel_ && engine::Clock::Now() - lastUpdate_ > kUpdateInterval) {
    lastUpdate_ = engine::Clock::Now();
    UpdateLocalStreaming();
  }
  const auto* owner = AgoraMainBehaviour::instance.Get();
  const std::array wants{owner && !owner->IsLocalAudioMuted(), WantsToPublishScreenAudio(),
                         WantsToPublishAudio(), WantsToPublishVideo()};
  const auto before = std::exchange(wantedToPublish_, wants);
  if (wants == before) return;
  UpdateChannelMediaOptions();
  const auto wantsAny = [](const auto& wishes) { return wishes[2] || wishes[3]; };
  if (wantsAny(wants) != wantsAny(before)) onChangedWantsToPublishAudioOrVideo.Raise(this);
}

void ZevAgoraChannelManager::UpdateLocalStreaming() {
  if (!inChannel_) return;
  const bool isBroadcaster = clientRole_ == rtc::CLIENT_ROLE_BROADCASTER;
  if (isBroadcaster) {
    const bool speaks = WantsToPublishAudio(), shows = WantsToPublishVideo();
    if (speaks != IsPublishingAudio()) MuteLocalAudioStream(!speaks);
    if (shows != IsPublishingVideo()) MuteLocalVideoStream(!shows);
  }
  const bool sharesScreen = wantsToShareScreen_ && isBroadcaster;
  if (sharesScreen != isSharingScreen_) EnableScreenCapture(sharesScreen);
}

void ZevAgoraChannelManager::OnJoinChannelSuccess() {
  SetInChannel(true);
  isJoining_ = false;
  LogInfo(Format("[AgoraChannelManager] '{0}' OnJoinChannelSuccess. (publishMicrophoneTrack:{1})",
                 channelName, options_.publishMicrophoneTrack));
  UpdateChannelMediaOptions();  // wishes may have changed on the way in
  onChannelConnected.Raise(true);
  constexpr int kSmooth = 3;
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) {
    engine->EnableAudioVolumeIndicationEx(1000 / VOLUME_INDICATOR_FREQUENCY, kSmooth, true,
                                          connection_);
  }
}

void ZevAgoraChannelManager::OnLeaveChannel(int durationSeconds) {
  leaving_.clear();
  SetInChannel(false);
  LogInfo(Format("[AgoraChannelManager] '{0}' OnLeaveChannel. Left channel. Duration: {1}s",
                 channelName, durationSeconds));
  // Nobody tells these after a farewell.
  OnAudioPublishStateChanged(rtc::PUB_STATE_NO_PUBLISHED);
  OnVideoPublishStateChanged(rtc::PUB_STATE_NO_PUBLISHED);
  OnClientRoleChanged(rtc::CLIENT_ROLE_AUDIENCE);
  onChannelConnected.Raise(false);
}

void ZevAgoraChannelManager::OnClientRoleChanged(rtc::CLIENT_ROLE_TYPE newRole) {
  if (newRole == clientRole_) return;
  LogInfo(Format("[AgoraChannelManager] '{0}' OnClientRoleChanged. New role: {1}", channelName,
                 newRole));
  clientRole_ = newRole;
  const bool speaks = newRole == rtc::CLIENT_ROLE_BROADCASTER;
  if (speaks && !IsBroadcastingChannel()) RequestBroadcasterRole();
  UpdateChannelMediaOptions();
  onChannelBroadcasting.Raise(speaks);
  UpdateLocalStreaming();
}

void ZevAgoraChannelManager::OnAudioPublishStateChanged(rtc::STREAM_PUBLISH_STATE newState) {
  if (newState == audioPublishState_) return;
  if (newState == rtc::PUB_STATE_PUBLISHED && !IsBroadcastingChannel()) {
    LogInfo("[ZevAgoraChannelManager] '" + channelName +
            "' became broadcaster because audio was published");
    RequestBroadcasterRole();
  }
  audioPublishState_ = newState;
  onChangeAudioPublishingState.Raise(IsPublishingAudio());
  onChannelPublishState.Raise(IsPublishing());
}

void ZevAgoraChannelManager::OnVideoPublishStateChanged(rtc::STREAM_PUBLISH_STATE newState) {
  if (newState == videoPublishState_) return;
  LogInfo(
      Format("[AgoraChannelManager] '{0}' video stream publish status '{1}' isSharingScreen={2}",
             channelName, newState, isSharingScreen_));
  videoPublishState_ = newState;
  onChangeVideoPublishingState.Raise(IsPublishingVideo());
  onChannelPublishState.Raise(IsPublishing());
  if (newState != rtc::PUB_STATE_PUBLISHED) return;
  if (!WantsToPublishVideo()) {
    LogWarning(Format("[AgoraChannelManager] '{0}' channel DIDN'T WANT TO PUBLISH VIDEO! "
                      "WantsToPublishCamera?{1}, wantsToShareScreen?{2}",
                      channelName, WantsToPublishVideo(), wantsToShareScreen_),
               this);
    MuteLocalVideoStream(true);
  } else if (auto* views = Views()) {
    views->SetupVideoSurfaceForUser(
        0, isSharingScreen_ ? rtc::VIDEO_SOURCE_SCREEN_PRIMARY : rtc::VIDEO_SOURCE_CAMERA_PRIMARY);
  }
}

void ZevAgoraChannelManager::OnRemoteVideoStateChanged(std::uint32_t uid, bool isActive) {
  onRemoteVideoStateChanged.Raise(channelName, uid, isActive);
  auto* views = Views();
  if (!views) return;
  if (isActive) {
    views->SetupVideoSurfaceForUser(uid, rtc::VIDEO_SOURCE_REMOTE);
  } else {
    views->RemoveUserVideoSurface(uid);
  }
}

void ZevAgoraChannelManager::OnUserJoined(std::uint32_t uid) {
  LogInfo(Format("[AgoraChannelManager] [{0}] RemoteUser {1} connected", channelName, uid));
  onUserJoinedChannel.Raise(uid);
  if (const auto known = remoteUsers_.find(uid); known != remoteUsers_.end() && known->second) {
    return LogError(Format("[AgoraChannelManager] [{0}] RemoteUser {1} already exists in "
                           "remoteUsers",
                           channelName, uid),
                    this);
  }
  const std::string name = std::to_string(uid);
  if (!playerObjectTemplate) {
    remoteUsers_[uid] = &engine::SceneObject::Make(name, &GetTransform());
    return;
  }
  auto* root = playerObjectSpawnRoot ? playerObjectSpawnRoot.Get() : &GetTransform();
  auto& user = engine::Copy(*playerObjectTemplate, root);
  user.name = name;
  user.SetActive(true);
  remoteUsers_[uid] = &user;
  user.Send("SetClientChannelName", {channelName});
  user.Send("SetClientUID", {uid});
}

void ZevAgoraChannelManager::OnUserOffline(std::uint32_t uid) {
  onUserLeftChannel.Raise(uid);
  const auto user = remoteUsers_.extract(uid);
  if (user && user.mapped()) engine::Destroy(user.mapped().Get());
}

void ZevAgoraChannelManager::DestroyAllRemoteUsers() {
  for (const auto& [uid, user] : std::exchange(remoteUsers_, {})) {
    if (user) engine::Destroy(user.Get());
  }
}

void ZevAgoraChannelManager::RegisterListener(AgoraSpatialSpeaker* speaker) {
  if (!speaker) {
    return LogWarning("[AgoraChannelManager] RegisterListener called with null AgoraSpatialSpeaker",
                      this);
  }
  std::erase_if(listeners_, [&](const auto& each) { return !each || each == speaker; });
  listeners_.push_back(speaker);
}

void ZevAgoraChannelManager::OnAudioVolumeIndication(
    const std::vector<rtc::AudioVolumeInfo>& speakers) {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  for (const auto& speaker : speakers) {
    const auto user = remoteUsers_.find(speaker.uid);
    auto* object = user != remoteUsers_.end()  ? user->second.Get()
                   : speaker.uid == 0 && owner ? owner->localPlayerObject.Get()
                                               : nullptr;
    if (object) object->Send("OnVolumeIndication", {speaker.volume});
  }
  for (const auto& speaker : speakers) {
    const auto listener = std::ranges::find_if(
        listeners_, [&](const auto& each) { return each && each->UID == speaker.uid; });
    if (listener != listeners_.end()) (*listener)->OnVolumeIndication(speaker.volume);
  }
}

void ZevAgoraChannelManager::OnActiveSpeaker(std::uint32_t uid) {
  LogInfo(Format("[AgoraChannelManager] '{0}' OnActiveSpeaker uid: {1}", channelName, uid));
}

}  // namespace zevrin::voice
