/*
 * Keeps a voice and video channel in step with the Agora engine. Joining and leaving are only
 * requests: the engine's answers arrive in OnJoinChannelSuccess and OnLeaveChannel, and a rejoin
 * waits for the latter. Each frame the media options are worked out anew from the local settings
 * and the state of AgoraMainBehaviour, and sent if they differ from the last ones. All channels
 * stand in one shared list, which serves to look them up, to keep their names apart and to tell
 * whether one of them still shares the screen.
 */
#include "voice/ZevAgoraChannelManager.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Device.h"
#include "engine/scene/MainScene.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/IAgoraVideoManager.h"

namespace zevrin::voice {

using engine::Format, engine::LogError, engine::LogInfo, engine::LogWarning, engine::Ref;

namespace {

// Made on first use and never destroyed, so channels that die late, at the end of the program, can
// still take themselves off the list.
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

// Compares the name that was used to join, which differs from channelName between a renaming and
// the rejoin that follows. After Leave() a channel is no longer found here but by FindLeaving().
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

// Tells listeners the state at the start, since later events come only with a change or a call.
void ZevAgoraChannelManager::WhenStarted() {
  if (channelName.empty()) SetChannelName(Owner().name);
  onChannelBroadcasting.Raise(false);
  onChangeAudioPublishingState.Raise(false);
  onChangeVideoPublishingState.Raise(false);
  onAudioStreamingAllowed.Raise(audioStreamingAllowed);
  onVideoStreamingAllowed.Raise(videoStreamingAllowed);
}

void ZevAgoraChannelManager::WhenDestroyed() {
  // Off the list first, so that the screen capture is judged by the other channels alone.
  std::erase(Channels(), this);
  LeaveChannel();
  // Leave() may leave this to OnLeaveChannel, but the channel can't be looked up for it any more,
  // so the count is put right here.
  SetInChannel(false);
}

void ZevAgoraChannelManager::SetInChannel(bool inChannel) {
  // Only a real change may move the count, as several paths report the same state.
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
    // Two channels of one name couldn't be told apart by Find(), so the later one gives way with
    // its whole object.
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
  // A rejoin that still waits would otherwise wake up later and join again.
  rejoining_.Stop();
  connection_ = {channelName, uid};
  isJoining_ = true;
  // Kept as what the engine was last told, so that UpdateChannelMediaOptions() sends only what
  // differs.
  options_ = Wishes();
  LogInfo(Format("[AgoraChannelManager] Joining ChannelEx '{0}' with '{1}', audio:{2}, role:{3}",
                 channelName, uid, WantsToPublishAudio(), options_.clientRoleType));
  // 0 means that the request was accepted, not that the channel is joined. isJoining_ then stays
  // true until OnJoinChannelSuccess() or Leave().
  isJoining_ = engine->JoinChannelEx("", connection_, options_) == 0;
  if (isJoining_) return;
  // Without an id no options are sent for a connection that never came about.
  connection_.channelId.clear();
  LogError("[AgoraChannelManager] Failed to join channel " + channelName, this);
}

// Also calls off a planned rejoin. LeaveAndJoin() uses Leave() instead, or it would stop itself.
void ZevAgoraChannelManager::LeaveChannel() {
  rejoining_.Stop();
  Leave();
}

void ZevAgoraChannelManager::Leave() {
  isJoining_ = false;
  // Must come while the engine can still be told, and before the channel is given up, as nothing
  // updates the capture without a channel id.
  EnableScreenCapture(false);
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (engine && !connection_.channelId.empty()) {
    engine->LeaveChannelEx(connection_);
    // The id moves from connection_ to leaving_, where it stays until OnLeaveChannel(). From here
    // on no options are sent to this channel.
    leaving_ = std::exchange(connection_.channelId, "");
  } else if (!engine || leaving_.empty()) {
    // No farewell is to be expected without an engine or an open request, so the state falls at
    // once. If an earlier request is still open, OnLeaveChannel() does it.
    SetInChannel(false);
  }
  DestroyAllRemoteUsers();
}

void ZevAgoraChannelManager::Rejoin() {
  // Of several rejoins in a row only the last one goes on.
  rejoining_.Stop();
  rejoining_ = StartRoutine(LeaveAndJoin());
}

engine::Routine ZevAgoraChannelManager::LeaveAndJoin() {
  // inChannel_ falls only when the farewell has arrived, so it is asked again after each delay. If
  // the channel was merely joining, it is already false and the new join follows at once.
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
  // The old name stays, and so does the connection.
  if (IsNameTaken(newName)) {
    return LogError("[ZevAgoraChannelManager]Can't set channel name '" + newName +
                        "' because it already exists in another ZevAgoraChannelManager!",
                    this);
  }
  LogInfo("[ZevAgoraChannelManager] SetChannelName '" + newName + "'");
  channelName = newName;
  Owner().name = newName;
  // Within a channel each call rejoins, even with the same name. During a join only another name
  // does, as the one under way would lead to the wrong channel.
  if (inChannel_ || (isJoining_ && newName != connection_.channelId)) Rejoin();
}

void ZevAgoraChannelManager::SetChannelNameToSceneName() {
  const std::string scene = engine::MainScene().Name();
  LogInfo("[AgoraChannelManager] SetChannelNameToSceneName " + scene);
  // A scene "Lobby" gives "Lobby_scene".
  SetChannelName(scene + "_scene");
}

bool ZevAgoraChannelManager::IsBroadcastingChannel() const {
  if (!MayCarryPlayer()) return false;  // as most in a crowd: they needn't look through all others
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return owner && owner->BroadcastingChannel() == this;
}

// One source is enough: an open microphone, a custom track, or the sound of a shared screen. The
// last two count even while the microphone is muted.
bool ZevAgoraChannelManager::WantsToPublishAudio() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return audioStreamingAllowed && owner &&
         (!owner->IsLocalAudioMuted() || owner->GetCustomAudioTrackId() != 0 ||
          (isSharingScreen_ && WantsToPublishScreenAudio()));
}

// Who is kept silent has no way round it here.
bool ZevAgoraChannelManager::WantsToPublishScreenAudio() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  // Needs the leave to send video as well, since it accompanies the picture. Local muting doesn't
  // stop it, but a restriction does.
  return publishScreenCaptureAudio_ && audioStreamingAllowed && videoStreamingAllowed && owner &&
         !owner->IsAudioRestricted();
}

bool ZevAgoraChannelManager::WantsToPublishVideo() const {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  return videoStreamingAllowed && owner && !owner->IsLocalVideoMuted();
}

IAgoraVideoManager* ZevAgoraChannelManager::Views() const {
  return Owner().Get<IAgoraVideoManager>();
}

// Only asks for the role. AgoraMainBehaviour knows one broadcasting channel, and Wishes() takes
// the role from there when options are next worked out.
void ZevAgoraChannelManager::RequestBroadcasterRole() {
  if (auto* owner = AgoraMainBehaviour::instance.Get()) owner->ChangeBroadcastingChannel(this);
}

// True means that there is a connection and the wish was passed on, not that the engine has
// changed the role. OnClientRoleChanged() tells that.
bool ZevAgoraChannelManager::SetClientRole(rtc::CLIENT_ROLE_TYPE role) {
  if (connection_.channelId.empty()) {
    LogWarning("[ZevAgoraChannelManager] '" + channelName +
                   "' channel couldn't set role because channel == null ",
               this);
    return false;
  }
  if (role == rtc::CLIENT_ROLE_BROADCASTER) {
    RequestBroadcasterRole();
  } else if (IsBroadcastingChannel()) {
    AgoraMainBehaviour::instance->StopBroadcastingChannel();
  }
  return true;
}

// Changes nothing, so it can be called in each frame and before the channel is joined.
rtc::ChannelMediaOptions ZevAgoraChannelManager::Wishes() const {
  using engine::Device;
  rtc::ChannelMediaOptions wishes{.autoSubscribeAudio = subscribeAudio,
                                  .autoSubscribeVideo = subscribeVideo};
  // A channel that doesn't broadcast only gets its subscriptions, whatever is allowed or unmuted.
  if (!IsBroadcastingChannel()) return wishes;
  wishes.clientRoleType = rtc::CLIENT_ROLE_BROADCASTER;

  // IsBroadcastingChannel() was true, so the instance exists.
  const auto& owner = *AgoraMainBehaviour::instance;
  if (audioStreamingAllowed) {
    wishes.publishCustomAudioTrackId = owner.GetCustomAudioTrackId();
    // A track id of 0 stands for no custom track.
    wishes.publishCustomAudioTrack = wishes.publishCustomAudioTrackId != 0;
    // A direct custom track takes the place of the microphone, while one of another type is sent
    // beside it.
    const bool isReplaced =
        wishes.publishCustomAudioTrack &&
        owner.customAudioTrackController->audioTrackType() == rtc::AUDIO_TRACK_DIRECT;
    // Asked anew each time, so the microphone joins in by itself once the user has granted the
    // permission.
    wishes.publishMicrophoneTrack = !owner.IsLocalAudioMuted() && !isReplaced &&
                                    Device::HasPermission("android.permission.RECORD_AUDIO");
  }
  if (WantsToPublishVideo()) {
    // Screen and camera exclude each other: a wish to share turns the camera track off even if its
    // permission is there.
    wishes.publishScreenTrack = wantsToShareScreen_;
    wishes.publishScreenCaptureAudio = wantsToShareScreen_ && WantsToPublishScreenAudio();
    wishes.publishCameraTrack =
        !wantsToShareScreen_ && Device::HasPermission("android.permission.CAMERA");
  }
  return wishes;
}

void ZevAgoraChannelManager::UpdateChannelMediaOptions() {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  if (connection_.channelId.empty() || !engine) return;
  const auto wishes = Wishes();
  // Comes before the comparison, so the capture follows the wishes even when the options are the
  // same, and it is started before its track is published.
  EnableScreenCapture(wishes.publishScreenTrack);
  // The new options are stored whatever the engine answers, so a refused set is not sent and
  // logged again in each frame, but only after the wishes have changed.
  if (std::exchange(options_, wishes) == wishes) return;
  if (const int result = engine->UpdateChannelMediaOptionsEx(wishes, connection_)) {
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
  // Doesn't wait for the next frame, so a ban takes effect at once.
  UpdateChannelMediaOptions();
}

void ZevAgoraChannelManager::AllowVideoStreaming(bool allow) {
  LogInfo(Format("[AgoraChannelManager] '{0}' AllowVideoStreaming({1})", channelName, allow));
  videoStreamingAllowed = allow;
  onVideoStreamingAllowed.Raise(allow);
  UpdateChannelMediaOptions();
}

// Notes the wish only. The capture starts with the next options, and only if this channel
// broadcasts and may send video.
void ZevAgoraChannelManager::EnableScreenSharing(bool enable) {
  if (enable == wantsToShareScreen_) return;
  wantsToShareScreen_ = enable;
  LogInfo(Format("[ZevAgoraChannelManager] '{0}' screen sharing wants: {1}", channelName, enable));
  onChangeWantsScreenSharing.Raise(enable);
}

void ZevAgoraChannelManager::EnableScreenCapture(bool enable) {
  auto* engine = AgoraMainBehaviour::RtcEngine();
  // The flag is set before anything else, even without an engine. For this reason IsScreenShared()
  // below no longer counts this channel when it stops.
  if (std::exchange(isSharingScreen_, enable) == enable || !engine) return;
  if (enable) {
    const int result = engine->StartScreenCapture();
    LogInfo(Format("[AgoraChannelManager] '{0}' StartScreenCapture {1}", channelName, result));
  } else if (!IsScreenShared()) {  // another channel may have begun to
    LogInfo("[AgoraChannelManager] '" + channelName + "' StopScreenCapture");
    // The capture belongs to the engine, not to a channel. If A stops after B has started, B still
    // counts as sharing and the capture goes on.
    engine->StopScreenCapture();
  }
}

void ZevAgoraChannelManager::DisableStreaming() {
  AllowAudioStreaming(false);
  AllowVideoStreaming(false);
}

void ZevAgoraChannelManager::AdjustUserPlaybackSignalVolume(std::uint32_t uid, int volume) {
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) {
    engine->AdjustUserPlaybackSignalVolumeEx(uid, volume, connection_);
  }
}

void ZevAgoraChannelManager::EachFrame() {
  // Muting, permissions and the choice of the broadcasting channel change elsewhere without a call
  // to this channel, so they are looked up in each frame.
  UpdateChannelMediaOptions();
  const bool wantsToPublish = WantsToPublishAudio() || WantsToPublishVideo();
  // Raised when the answer flips, not when audio takes over from video: with one of them wanted
  // throughout, it stays true.
  if (std::exchange(wantedToPublish_, wantsToPublish) == wantsToPublish) return;
  onChangedWantsToPublishAudioOrVideo.Raise(this);
}

void ZevAgoraChannelManager::OnJoinChannelSuccess() {
  // State before events, so that listeners of onChannelConnected already find the channel joined.
  SetInChannel(true);
  isJoining_ = false;
  LogInfo(Format("[AgoraChannelManager] '{0}' OnJoinChannelSuccess. (publishMicrophoneTrack:{1})",
                 channelName, options_.publishMicrophoneTrack));
  onChannelConnected.Raise(true);
  constexpr int kSmooth = 3;
  if (auto* engine = AgoraMainBehaviour::RtcEngine()) {
    // The engine wants an interval in milliseconds: five reports a second would be 200.
    engine->EnableAudioVolumeIndicationEx(1000 / VOLUME_INDICATOR_FREQUENCY, kSmooth, true,
                                          connection_);
  }
}

void ZevAgoraChannelManager::OnLeaveChannel(int durationSeconds) {
  // The request is answered, so FindLeaving() no longer finds this channel. The next line ends the
  // wait in LeaveAndJoin().
  leaving_.clear();
  SetInChannel(false);
  LogInfo(Format("[AgoraChannelManager] '{0}' OnLeaveChannel. Left channel. Duration: {1}s",
                 channelName, durationSeconds));
  // Nobody tells these after a farewell.
  OnAudioPublishStateChanged(rtc::PUB_STATE_NO_PUBLISHED);
  // These handlers ignore a state that they already have, so a channel that only listened raises
  // none of their events here.
  OnVideoPublishStateChanged(rtc::PUB_STATE_NO_PUBLISHED);
  OnClientRoleChanged(rtc::CLIENT_ROLE_AUDIENCE);
  onChannelConnected.Raise(false);
}

void ZevAgoraChannelManager::OnClientRoleChanged(rtc::CLIENT_ROLE_TYPE newRole) {
  if (newRole == clientRole_) return;
  LogInfo(Format("[AgoraChannelManager] '{0}' OnClientRoleChanged. New role: {1}", channelName,
                 newRole));
  clientRole_ = newRole;
  onChannelBroadcasting.Raise(newRole == rtc::CLIENT_ROLE_BROADCASTER);
}

void ZevAgoraChannelManager::OnAudioPublishStateChanged(rtc::STREAM_PUBLISH_STATE newState) {
  if (newState == audioPublishState_) return;
  audioPublishState_ = newState;
  // The state is stored first, because both events carry answers that are read from it.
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
  auto* views = Views();
  // Only a picture that is really being sent gets a surface, and only if the object has something
  // to show it.
  if (newState != rtc::PUB_STATE_PUBLISHED || !views) return;
  // User 0 is the local one. The source depends on what is being captured now, screen or camera.
  views->SetupVideoSurfaceForUser(
      0, isSharingScreen_ ? rtc::VIDEO_SOURCE_SCREEN_PRIMARY : rtc::VIDEO_SOURCE_CAMERA_PRIMARY);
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
  // Raised before the check below, so listeners hear of a repeated uid too.
  onUserJoinedChannel.Raise(uid);
  // A known uid whose object is gone counts as new and gets another object. One that still has its
  // object is kept as it is.
  if (const auto known = remoteUsers_.find(uid); known != remoteUsers_.end() && known->second) {
    return LogError(Format("[AgoraChannelManager] [{0}] RemoteUser {1} already exists in "
                           "remoteUsers",
                           channelName, uid),
                    this);
  }
  const std::string name = std::to_string(uid);
  if (!playerObjectTemplate) {
    // Without a template the user still gets an empty object named after the uid, so that messages
    // and the clean-up have something to find.
    remoteUsers_[uid] = &engine::SceneObject::Make(name, &GetTransform());
    return;
  }
  auto* root = playerObjectSpawnRoot ? playerObjectSpawnRoot.Get() : &GetTransform();
  auto& user = engine::Copy(*playerObjectTemplate, root);
  user.name = name;
  // The template may be switched off in the scene, and its copy would be too.
  user.SetActive(true);
  remoteUsers_[uid] = &user;
  user.Send("SetClientChannelName", {channelName});
  user.Send("SetClientUID", {uid});
}

void ZevAgoraChannelManager::OnUserOffline(std::uint32_t uid) {
  onUserLeftChannel.Raise(uid);
  // The entry leaves the map before the object is destroyed. An unknown uid gives an empty node,
  // and nothing is destroyed.
  const auto user = remoteUsers_.extract(uid);
  if (user && user.mapped()) engine::Destroy(user.mapped().Get());
}

void ZevAgoraChannelManager::DestroyAllRemoteUsers() {
  // The map is emptied first, so nothing that happens during the destruction can disturb the loop
  // or find a dying user.
  for (const auto& [uid, user] : std::exchange(remoteUsers_, {})) {
    if (user) engine::Destroy(user.Get());
  }
}

void ZevAgoraChannelManager::RegisterListener(AgoraSpatialSpeaker* speaker) {
  if (!speaker) {
    return LogWarning("[AgoraChannelManager] RegisterListener called with null AgoraSpatialSpeaker",
                      this);
  }
  // Drops speakers that are gone, and this one if it is already there. Registering twice therefore
  // leaves one entry, at the end.
  std::erase_if(listeners_, [&](const auto& each) { return !each || each == speaker; });
  listeners_.push_back(speaker);
}

void ZevAgoraChannelManager::OnAudioVolumeIndication(
    const std::vector<rtc::AudioVolumeInfo>& speakers) {
  const auto* owner = AgoraMainBehaviour::instance.Get();
  for (const auto& speaker : speakers) {
    // Remote users are looked up first. A uid of 0 that isn't among them means the local player,
    // and others without an object are passed over.
    const auto user = remoteUsers_.find(speaker.uid);
    auto* object = user != remoteUsers_.end()  ? user->second.Get()
                   : speaker.uid == 0 && owner ? owner->localPlayerObject.Get()
                                               : nullptr;
    if (object) object->Send("OnVolumeIndication", {speaker.volume});
  }
  for (const auto& speaker : speakers) {
    // Of several listeners with the same UID only the one registered first is told.
    const auto listener = std::ranges::find_if(
        listeners_, [&](const auto& each) { return each && each->UID == speaker.uid; });
    if (listener != listeners_.end()) (*listener)->OnVolumeIndication(speaker.volume);
  }
}

void ZevAgoraChannelManager::OnActiveSpeaker(std::uint32_t uid) {
  LogInfo(Format("[AgoraChannelManager] '{0}' OnActiveSpeaker uid: {1}", channelName, uid));
}

}  // namespace zevrin::voice
