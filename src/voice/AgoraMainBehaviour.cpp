/*
 * Connects the scene to a single shared voice engine. On creation an object makes the engine or
 * takes over the running one, and registers itself for the engine's events. Calls from the scene
 * go out through the static engine pointer, while events come back in as callbacks that look up
 * the channel concerned by its id and pass the news on. Which channel carries the player is worked
 * out on request from the last choice, the listen-only flag and the state of the channels. Whether
 * he is heard comes from onAir, and UpdateHeard passes the result to the engine. Setup has to
 * succeed before audio observers are registered; most later calls check for an engine themselves.
 */
#include "voice/AgoraMainBehaviour.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/math/Scalar.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/text/Format.h"
#include "engine/text/Hash.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Image.h"
#include "engine/view/MeshRenderer.h"
#include "voice/Choices.h"
#include "voice/ZevAgoraSingleVideoManager.h"

namespace zevrin::voice {

using engine::Format, engine::LogError, engine::LogInfo, engine::LogWarning;
using engine::Preferences, engine::Ref;

namespace {

// std::invoke lets callers pass either a lambda or a pointer to a member function of the channel.
// False when there are no channels.
template <class Condition>
bool AnyChannel(Condition holds) {
  return std::ranges::any_of(ZevAgoraChannelManager::allChannels(), [&](const auto& channel) {
    // The list may hold empty references, so each is checked before it is dereferenced.
    return channel && std::invoke(holds, *channel);
  });
}

}  // namespace

// The static is filled in on the first call and kept until the process ends. That matters because
// GetDeviceProcessUID gives a new value at each call, while the name of the main channel is built
// from this one.
std::uint32_t AgoraMainBehaviour::DeviceProcessUID() {
  static const std::uint32_t uid = GetDeviceProcessUID();
  return uid;
}

// The fresh GUID makes the text differ from call to call, even on the same device and in the same
// process.
std::uint32_t AgoraMainBehaviour::GetDeviceProcessUID() {
  return UIDOf(
      Format("{0}-{1}-{2}", engine::Device::Id(), engine::Device::ProcessId(), engine::NewGuid()));
}

// Builds the number from the first four chars of the digest, the first one lowest, so the result
// doesn't depend on the byte order of the machine. Bytes 01 02 03 04 give 0x04030201, which is
// 67305985. Two texts can still meet in the same 32 bits.
std::uint32_t AgoraMainBehaviour::UIDOf(const std::string& text) {
  const std::string digest = engine::Sha256(text);
  std::uint32_t uid = 0;
  // Without the cast a char above 127 could be negative, and its sign bits would overwrite the
  // bytes already shifted up.
  for (int i = 3; i >= 0; --i) uid = uid << 8 | static_cast<unsigned char>(digest[i]);
  return std::max(uid, 1u);  // 0 means this client
}

void AgoraMainBehaviour::WhenCreated() {
  if (instance) {
    LogWarning("[AgoraMainBehaviour] instance was replaced! ", this);
    engine::Destroy(instance.Get());
  }
  // WhenDestroyed compares instance with its own object. A predecessor whose WhenDestroyed runs
  // after this line therefore leaves the engine alone.
  instance = this;
  // Or-ed in, so a flag set in the scene also holds in other builds.
  showDebugInfo |= engine::Application::IsDevelopmentBuild();
  engine::Gui::OnDraw().Add(this, &AgoraMainBehaviour::DrawDebugInfo);
  // Must come before InitAudioFrameObservers, which uses engine_ without a check. After a failure
  // this object stays the instance, but without an engine.
  if (!SetupEngine()) {
    return LogError("[AgoraMainBehaviour] RtcEngine is null after SetupEngine", this);
  }
  InitAudioFrameObservers();
  customAudioTrackController = Owner().Get<AgoraCustomAudioTrackController>();
}

// The lock is held while the call runs, so SetEngine on another thread waits until it is done. The
// mutex isn't recursive: the call must not use UseEngine or SetEngine itself. Nothing happens when
// there is no engine.
void AgoraMainBehaviour::UseEngine(const std::function<void(rtc::RtcEngineEx&)>& call) {
  const std::lock_guard lock(engineMutex_);
  if (engine_) call(*engine_);
}

// The assignment also destroys the former engine, still under the lock. With nullptr this is how
// the engine is disposed of.
void AgoraMainBehaviour::SetEngine(std::unique_ptr<rtc::RtcEngineEx> engine) {
  const std::lock_guard lock(engineMutex_);
  engine_ = std::move(engine);
}

// The engine is static and can outlast the object that made it. A successor then skips the whole
// creation block, so its own APPID, area, scenario and profile have no effect on the running
// engine.
bool AgoraMainBehaviour::SetupEngine() {
  if (!engine_) {
    LogInfo("[AgoraMainBehaviour] Creating RtcEngine");
    // The results are written back into the fields, which afterwards show what the engine was
    // given.
    defaultAudioScenario = choices::Or(choices::kScenario, defaultAudioScenario);
    defaultAudioProfile = choices::Or(choices::kProfile, defaultAudioProfile);
    auto engine = std::make_unique<rtc::RtcEngineEx>();
    // Any result but 0 counts as failure. The half-made engine is still local here, so returning
    // destroys it and engine_ stays empty.
    if (const int result = engine->Initialize(
            {.appId = APPID, .audioScenario = defaultAudioScenario, .areaCode = areaCode})) {
      LogError(Format("[AgoraMainBehaviour] Failed to initialize Agora RtcEngineEx. initCode: {0}",
                      result),
               this);
      return false;
    }
    engine->SetAudioProfile(defaultAudioProfile);
    // With no stored id the engine keeps the device it picks by itself; the same goes for the
    // camera below.
    if (const auto id = Preferences::Text(choices::kMicrophone); !id.empty()) {
      engine->SetRecordingDevice(id);
    }
    if (const auto id = Preferences::Text(choices::kCamera); !id.empty()) {
      engine->SetVideoDevice(id);
    }
    // Handed over only after profile and devices are set, so another thread in UseEngine doesn't
    // meet an engine without them.
    SetEngine(std::move(engine));
  }
  // Outside the block on purpose: an engine that was taken over must report to this object, no
  // longer to its predecessor.
  engine_->InitEventHandler(this);
  return true;
}

// Takes the observers that sit on the same object as this component. Needs an engine, so it runs
// only after SetupEngine has returned true.
void AgoraMainBehaviour::InitAudioFrameObservers() {
  for (auto* observer : Owner().GetAll<rtc::IAudioFrameObserver>()) {
    engine_->RegisterAudioFrameObserver(observer);
  }
}

// One that was replaced leaves the engine to its successor.
void AgoraMainBehaviour::WhenDestroyed() {
  if (!engine_ || instance != this) return;
  LogInfo(" [AgoraMainBehaviour] OnDestroy. Disposing RtcEngine");
  SetEngine(nullptr);
}

// The flag is read at every draw, so it can be switched while the program runs.
void AgoraMainBehaviour::DrawDebugInfo() {
  if (showDebugInfo) debugWindow_.Draw(*this);
}

void AgoraMainBehaviour::RegisterLocalPlayerObject(Ref<engine::SceneObject> player) {
  localPlayerObject = player;
}

// The name is the uid in decimal, such as "67305985". The channel is created on first use, so the
// result is never null and callers use it unchecked.
ZevAgoraChannelManager* AgoraMainBehaviour::mainChannel() {
  return GetOrCreateChannelByName(std::to_string(DeviceProcessUID()));
}

ZevAgoraChannelManager* AgoraMainBehaviour::GetChannelByName(const std::string& name) const {
  return ZevAgoraChannelManager::Find(name);
}

ZevAgoraChannelManager* AgoraMainBehaviour::GetOrCreateChannelByName(const std::string& name) {
  auto* channel = GetChannelByName(name);
  return channel ? channel : CreateChannelByName(name);
}

// An existing channel of that name is returned with a warning rather than doubled. Otherwise the
// new one goes below this object, which is where OwnChannel and ChildChannel look for it.
ZevAgoraChannelManager* AgoraMainBehaviour::CreateChannelByName(const std::string& name) {
  if (auto* channel = GetChannelByName(name)) {
    LogWarning("[AgoraMainBehaviour] Channel " + name + " already exist", channel);
    return channel;
  }
  auto& object = defaultChannelTemplate
                     ? engine::Copy(defaultChannelTemplate->Owner(), &GetTransform())
                     : engine::SceneObject::Make(name, &GetTransform());
  // ChildChannel searches by the name of the object, not by channelName, so both have to be set to
  // the same text.
  object.name = name;
  // A template may be kept inactive in the scene; the channel made from it must not be.
  object.SetActive(true);
  auto* channel = object.Get<ZevAgoraChannelManager>();
  if (!channel) channel = &object.Add<ZevAgoraChannelManager>();
  channel->SetChannelName(name);
  // A player template that came with the copied channel wins over the default.
  if (!channel->playerObjectTemplate) channel->playerObjectTemplate = defaultPlayerTemplate;
  return channel;
}

std::vector<ZevAgoraChannelManager*> AgoraMainBehaviour::OwnChannels() const {
  return Owner().GetAllDownwards<ZevAgoraChannelManager>();
}

// Compares channelName and searches all levels below this object, whereas ChildChannel compares
// object names and looks at direct children alone. Null when nothing matches.
ZevAgoraChannelManager* AgoraMainBehaviour::OwnChannel(const std::string& name) const {
  const auto channels = OwnChannels();
  const auto found = std::ranges::find(channels, name, &ZevAgoraChannelManager::channelName);
  return found == channels.end() ? nullptr : *found;
}

// The first child with the name decides. If it has no channel component, the result is null and
// the search doesn't go on to a later child of the same name.
ZevAgoraChannelManager* AgoraMainBehaviour::ChildChannel(const std::string& name,
                                                         bool isNeeded) const {
  for (const auto* child : GetTransform().Children()) {
    if (child->Owner().name != name) continue;
    auto* channel = child->Owner().Get<ZevAgoraChannelManager>();
    if (!channel) {
      LogError("[AgoraMainBehaviour] No ZevAgoraChannelManager component found on channel " + name,
               this);
    }
    return channel;
  }
  (isNeeded ? LogError : LogWarning)("[AgoraMainBehaviour] No channel " + name + " created yet",
                                     this);
  return nullptr;
}

void AgoraMainBehaviour::SetChannelName(const std::string& name) {
  LogError("[AgoraMainBehaviour] SetChannelName " + name +
               " is deprecated. Use GetOrCreateChannelByName instead",
           this);
  GetOrCreateChannelByName(name);
}

// The verb only completes the warning, as in "can't join channels".
bool AgoraMainBehaviour::MayUseChannels(const std::string& verb) const {
  if (Owner().IsActiveInHierarchy()) return true;
  LogWarning("[AgoraMainBehaviour] agora controller disabled. can't " + verb + " channels", this);
  return false;
}

void AgoraMainBehaviour::JoinChannel() {
  LogInfo("[AgoraMainBehaviour] Joining player main channel...");
  if (!MayUseChannels("join")) return;
  const auto* channel = mainChannel();
  // Returning here leaves the choice of the broadcasting channel as it was, since
  // JoinChannelByName is what would change it.
  if (channel->InChannel()) {
    return LogWarning("[AgoraMainBehaviour] Already in main channel: " + channel->channelName,
                      this);
  }
  JoinChannelByName(channel->channelName);
}

// Unlike JoinChannelByName this neither creates a channel nor logs anything: an unknown name is
// passed over silently.
void AgoraMainBehaviour::JoinChannel(const std::string& name) {
  if (auto* channel = OwnChannel(name)) channel->JoinChannel();
}

void AgoraMainBehaviour::LeaveChannel() {
  LogInfo("[AgoraMainBehaviour] Leaving player main channel...");
  if (MayUseChannels("leave")) mainChannel()->LeaveChannel();
}

void AgoraMainBehaviour::LeaveChannel(const std::string& name) {
  if (auto* channel = OwnChannel(name)) channel->LeaveChannel();
}

// Creates the channel if needed, then either chooses it for broadcasting or calls its JoinChannel;
// the two branches exclude each other. Null when this object is inactive, so callers have to
// check.
ZevAgoraChannelManager* AgoraMainBehaviour::JoinChannelByName(const std::string& name,
                                                              bool forceBroadcasting) {
  LogInfo("[AgoraMainBehaviour] Joining channel: " + name);
  if (!MayUseChannels("join")) return nullptr;
  auto* channel = GetOrCreateChannelByName(name);
  SetDefaultVideosurfaceForChannel(channel);
  if (forceBroadcasting) {
    ChangeBroadcastingChannel(channel);
  } else {
    channel->JoinChannel();
  }
  return channel;
}

void AgoraMainBehaviour::JoinAllChannels() {
  if (MayUseChannels("join")) StartRoutine(JoinAllInNextFrame());
}

engine::Routine AgoraMainBehaviour::JoinAllInNextFrame() {
  co_await engine::NextFrame();
  // A copy of the list, so the loop stays valid even if joining adds or removes channels. The
  // number logged includes empty references, which the loop skips.
  const auto channels = ZevAgoraChannelManager::allChannels();
  LogInfo(Format("[AgoraMainBehaviour] Joining all available channels: {0}", channels.size()));
  for (const auto& channel : channels) {
    if (!channel) continue;
    SetDefaultVideosurfaceForChannel(channel);
    channel->JoinChannel();
  }
}

// Covers the channels below this object, while JoinAllChannels goes through the whole shared list.
// It also works while this object is inactive.
void AgoraMainBehaviour::LeaveAllChannels() {
  for (auto* channel : OwnChannels()) channel->LeaveChannel();
}

// False both for a channel that isn't joined and for one that doesn't exist; the latter logs a
// warning at each call.
bool AgoraMainBehaviour::IsConnected(const std::string& name) const {
  const auto* channel = ChildChannel(name, false);
  return channel && channel->InChannel();
}

// 0 stands for no such channel, which is also logged as an error.
std::uint32_t AgoraMainBehaviour::GetCurrentUID(const std::string& name) const {
  const auto* channel = ChildChannel(name, true);
  return channel ? channel->Connection().localUid : 0;
}

bool AgoraMainBehaviour::IsMine(std::uint32_t uid) const {
  return AnyChannel([&](const auto& channel) { return channel.Connection().localUid == uid; });
}

bool AgoraMainBehaviour::IsStreamingAudioToAnyChannel() const {
  return AnyChannel(&ZevAgoraChannelManager::IsPublishingAudio);
}

bool AgoraMainBehaviour::IsPublishingToAnyChannel() const {
  return AnyChannel(&ZevAgoraChannelManager::IsPublishing);
}

// Worked out anew at each call. Say A may not carry the player, B may, and C was chosen: the
// answer is C while C may carry him, B while it may not, and C again once it may, because the
// choice itself is kept. Listening only overrules all of this.
ZevAgoraChannelManager* AgoraMainBehaviour::BroadcastingChannel() const {
  const auto carries = [](const auto& channel) { return channel && channel->MayCarryPlayer(); };
  if (onlyListens_) return nullptr;
  if (carries(chosenChannel_)) return chosenChannel_.Get();
  const auto& channels = ZevAgoraChannelManager::allChannels();
  const auto first = std::ranges::find_if(channels, carries);
  return first == channels.end() ? nullptr : first->Get();
}

// Only notes the choice; UpdateAudioBroadcastingChannelMute makes the channels act on it at once.
// An empty reference is refused, and the former choice stays.
void AgoraMainBehaviour::ChangeBroadcastingChannel(Ref<ZevAgoraChannelManager> channel) {
  if (!channel) {
    return LogWarning("[AgoraMainBehaviour] ChangeBroadcastingChannel activeChannel is null", this);
  }
  chosenChannel_ = channel;
  onlyListens_ = false;
  LogInfo("[AgoraMainBehaviour] '" + channel->channelName + "' is now set as broadcasting channel");
}

void AgoraMainBehaviour::BroadcastChannelByName(const std::string& name) {
  if (auto* channel = GetChannelByName(name)) return ChangeBroadcastingChannel(channel);
  LogWarning("[AgoraMainBehaviour] Couldn't find channel " + name + " to BroadcastChannelByName",
             this);
}

// Goes to all channels because a change concerns the one that loses the player as much as the one
// that gains him.
void AgoraMainBehaviour::UpdateAudioBroadcastingChannelMute() {
  for (const auto& channel : ZevAgoraChannelManager::allChannels()) {
    if (channel) channel->UpdateChannelMediaOptions();
  }
}

// The wish is stored before UpdateHeard looks for an engine, so it is kept even when there is
// none.
void AgoraMainBehaviour::EnableAudioStream(bool enable) {
  onAir.SwitchMicrophone(enable);
  UpdateHeard();
}

// Listeners hear OnLocalAudioEnabled first and OnLocalAudioStreamBlocked after it. Without an
// engine only the second one is raised.
void AgoraMainBehaviour::BlockLocalAudioStream(bool block) {
  LogInfo(Format("[AgoraMainBehaviour] audio restricted: {0}", block));
  onAir.Mute(block);
  UpdateHeard();
  OnLocalAudioStreamBlocked.Raise(block);
}

// The one place where the state in onAir reaches the engine; whoever changes onAir calls this
// afterwards for it to take effect.
void AgoraMainBehaviour::UpdateHeard() {
  if (!engine_) {
    return LogWarning("[AgoraMainBehaviour] Can't EnableAudioStream. RtcEngine is null", this);
  }
  const bool isHeard = onAir.IsHeard();
  engine_->MuteLocalAudioStream(!isHeard);
  OnLocalAudioEnabled.Raise(isHeard);
  // 100 leaves the recorded volume as it is, 0 silences it in addition to the mute above.
  engine_->AdjustRecordingSignalVolume(isHeard ? 100 : 0);
}

// Fills a gap and never replaces a surface that the channel's view already has. The scene is
// searched again at each call until a surface is found, then the result is kept.
void AgoraMainBehaviour::SetDefaultVideosurfaceForChannel(Ref<ZevAgoraChannelManager> channel) {
  if (!videoSurface) videoSurface = VideoSurface::FindInScenes();
  auto* view = channel ? channel->Owner().Get<ZevAgoraSingleVideoManager>() : nullptr;
  if (videoSurface && view && !view->videoSurface) view->videoSurface = videoSurface;
}

// Changes what this listener hears, not what others do. 0.5 becomes 50 and 1 becomes 100; the
// volume isn't clamped here.
void AgoraMainBehaviour::StreamerAdjustAudio(float volume) {
  if (!videoSurface || !engine_) return;
  engine_->AdjustUserPlaybackSignalVolume(videoSurface->Uid(),
                                          engine::ToInteger<int>(volume * 100));
}

// The flag holds the wish and is set even if there is no engine to carry it out.
void AgoraMainBehaviour::EnableVideoStream(bool enable) {
  isLocalVideoMuted_ = !enable;
  EnableLocalVideo(enable);
}

// Goes past onAir, so IsLocalAudioMuted doesn't notice, and the next UpdateHeard overrules it.
void AgoraMainBehaviour::EngineMuteLocalAudio(bool mute) {
  LogInfo(Format("[AgoraMainBehaviour] MuteLocalAudioStream {0}", mute));
  if (engine_) engine_->MuteLocalAudioStream(mute);
}

// Stops sending the picture while the camera may go on; EnableLocalVideo switches the capture
// itself. Neither touches isLocalVideoMuted_.
void AgoraMainBehaviour::EngineMuteLocalVideo(bool mute) {
  LogInfo(Format("[AgoraMainBehaviour] EngineMuteLocalVideo {0}", mute));
  if (engine_) engine_->MuteLocalVideoStream(mute);
}

void AgoraMainBehaviour::EnableLocalVideo(bool enable) {
  if (!engine_) {
    return LogError("[AgoraMainBehaviour] EnableLocalVideo RtcEngine is null", this);
  }
  LogInfo(Format("[AgoraMainBehaviour] RtcEngine.EnableLocalVideo {0}", enable));
  engine_->EnableLocalVideo(enable);
}

// Although const, the first call may add a component to the owner. Never null, so the methods
// below use the result directly.
AgoraDevicesManager* AgoraMainBehaviour::devicesManager() const {
  auto* manager = Owner().Get<AgoraDevicesManager>();
  return manager ? manager : &Owner().Add<AgoraDevicesManager>();
}

void AgoraMainBehaviour::SetCurrentRecordingDevice(const std::string& id) {
  devicesManager()->SetCurrentRecordingDevice(id);
}

void AgoraMainBehaviour::SetCurrentRecordingDevice(int index) {
  devicesManager()->SetCurrentRecordingDevice(index);
}

void AgoraMainBehaviour::SetCurrentVideoDevice(const std::string& id) {
  devicesManager()->SetCurrentVideoDevice(id);
}

void AgoraMainBehaviour::ChangeCurrentVideoDevice(int index) {
  devicesManager()->ChangeCurrentVideoDevice(index);
}

void AgoraMainBehaviour::EnableShareScreen() {
  if (engine_) engine_->StartScreenCapture();
}

void AgoraMainBehaviour::DisableShareScreen() {
  if (engine_) engine_->StopScreenCapture();
}

// A whole new configuration: fields not named here go back to their defaults, whatever was set
// before. This one is 16:9, the next one square.
void AgoraMainBehaviour::AdjustVideoEncodedConfiguration640() {
  if (engine_) engine_->SetVideoEncoderConfiguration({.width = 640, .height = 360});
}

void AgoraMainBehaviour::AdjustVideoEncodedConfiguration480() {
  if (engine_) engine_->SetVideoEncoderConfiguration({.width = 480, .height = 480});
}

void AgoraMainBehaviour::StartPreview() {
  if (!engine_) return;
  engine_->StartPreview();
  MakeVideoView(0, "");
}

void AgoraMainBehaviour::StopPreview() {
  // The view goes even when the engine has already gone.
  DestroyVideoView(0);
  if (engine_) engine_->StopPreview();
}

// At most one view for a uid, whatever the channel: if user 42 has one, a call for 42 with another
// channel changes nothing. Uid 0 shows the local camera, any other a remote user.
void AgoraMainBehaviour::MakeVideoView(std::uint32_t uid, const std::string& channelId) {
  if (videoViews_[uid]) return;
  auto& surface = MakeImageSurface(std::to_string(uid));
  videoViews_[uid] = &surface.Owner();
  surface.SetForUser(uid, channelId,
                     uid == 0 ? rtc::VIDEO_SOURCE_CAMERA_PRIMARY : rtc::VIDEO_SOURCE_REMOTE);
  surface.SetEnable(true);
}

void AgoraMainBehaviour::DestroyVideoView(std::uint32_t uid) {
  // The entry is emptied before the object is destroyed, so a later MakeVideoView for this uid
  // builds a new view.
  engine::Destroy(std::exchange(videoViews_[uid], nullptr).Get());
}

VideoSurface& AgoraMainBehaviour::MakeImageSurface(const std::string& name) {
  // Without such an object the surface is made all the same, but with no parent.
  auto* canvas = engine::Scenes::FindObject("VideoCanvas");
  auto& object = engine::SceneObject::Make(name, canvas ? &canvas->GetTransform() : nullptr);
  object.Add<engine::RawImage>();
  object.GetTransform().SetLocalScale({3, 3, 1});
  return object.Add<VideoSurface>();
}

VideoSurface& AgoraMainBehaviour::MakePlaneSurface(const std::string& name) {
  auto& object = engine::SceneObject::Make(name);
  auto& renderer = object.Add<engine::MeshRenderer>();
  renderer.mesh = engine::Assets::Load<engine::Mesh>("meshes/Quad");
  // Unlit, so that the lights of the scene don't change the colours of the video.
  renderer.OwnMaterial().shader = "Unlit";
  return object.Add<VideoSurface>();
}

void AgoraMainBehaviour::OnError(int err, std::string msg) {
  LogInfo(Format("[AgoraMainBehaviour] OnError err: {0}, msg: {1}", err, msg));
  // Other errors are just logged. The next successful join or rejoin raises false and so ends this
  // state.
  if (err == rtc::ERR_TIMEDOUT) onUnreachable.Raise(true);
}

void AgoraMainBehaviour::OnJoinChannelSuccess(rtc::RtcConnection connection, int) {
  onUnreachable.Raise(false);
  if (auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId)) {
    channel->OnJoinChannelSuccess();
  } else {
    LogError("[AgoraMainBehaviour] No channel found for " + connection.channelId, this);
  }
}

// A return after a lost connection takes the same path as a first join, so it also clears
// onUnreachable.
void AgoraMainBehaviour::OnRejoinChannelSuccess(rtc::RtcConnection connection, int elapsedMs) {
  OnJoinChannelSuccess(std::move(connection), elapsedMs);
}

void AgoraMainBehaviour::OnLeaveChannel(rtc::RtcConnection connection, int durationSeconds) {
  remoteVideoStats_.erase(connection);
  // The other callbacks use FindConnected. Here the channel is on its way out, so it is looked up
  // among those that are leaving.
  auto* channel = ZevAgoraChannelManager::FindLeaving(connection.channelId);
  if (channel) channel->OnLeaveChannel(durationSeconds);
}

void AgoraMainBehaviour::OnClientRoleChanged(rtc::RtcConnection connection, rtc::CLIENT_ROLE_TYPE,
                                             rtc::CLIENT_ROLE_TYPE newRole) {
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  if (channel) channel->OnClientRoleChanged(newRole);
}

void AgoraMainBehaviour::OnUserJoined(rtc::RtcConnection connection, std::uint32_t uid,
                                      int elapsedMs) {
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  // The channel learns of it first, so listeners of the event below find it up to date. The event
  // is raised even if no channel matches. OnUserOffline keeps the same order.
  if (channel) channel->OnUserJoined(uid);
  onUserJoined.Raise(connection, uid, elapsedMs);
}

void AgoraMainBehaviour::OnUserOffline(rtc::RtcConnection connection, std::uint32_t uid,
                                       rtc::USER_OFFLINE_REASON_TYPE reason) {
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  if (channel) channel->OnUserOffline(uid);
  onUserOffline.Raise(connection, uid, reason);
}

void AgoraMainBehaviour::OnAudioPublishStateChanged(std::string name, rtc::STREAM_PUBLISH_STATE,
                                                    rtc::STREAM_PUBLISH_STATE now, int) {
  if (auto* channel = ZevAgoraChannelManager::FindConnected(name))
    channel->OnAudioPublishStateChanged(now);
}

void AgoraMainBehaviour::OnLocalAudioStateChanged(rtc::LOCAL_AUDIO_STATE state) {
  // Raised at every change of state: any state but failed gives false, which takes back an earlier
  // failure.
  onLocalAudioFailed.Raise(state == rtc::LOCAL_AUDIO_STATE_FAILED);
}

void AgoraMainBehaviour::OnAudioVolumeIndication(rtc::RtcConnection connection,
                                                 std::vector<rtc::AudioVolumeInfo> speakers, int) {
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  if (channel) channel->OnAudioVolumeIndication(speakers);
}

void AgoraMainBehaviour::OnActiveSpeaker(rtc::RtcConnection connection, std::uint32_t uid) {
  LogInfo(Format("[AgoraMainBehaviour] OnActiveSpeaker: {0} {1}", connection.channelId, uid));
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  if (channel) channel->OnActiveSpeaker(uid);
}

void AgoraMainBehaviour::OnVideoPublishStateChanged(rtc::VIDEO_SOURCE_TYPE, std::string name,
                                                    rtc::STREAM_PUBLISH_STATE,
                                                    rtc::STREAM_PUBLISH_STATE now, int) {
  if (auto* channel = ZevAgoraChannelManager::FindConnected(name))
    channel->OnVideoPublishStateChanged(now);
}

void AgoraMainBehaviour::OnLocalVideoStateChanged(rtc::VIDEO_SOURCE_TYPE source,
                                                  rtc::LOCAL_VIDEO_STATE state,
                                                  std::string reason) {
  LogInfo(
      Format("[AgoraMainBehaviour] OnLocalVideoStateChanged source: {0}, state: {1}, reason: "
             "{2}",
             source, state, reason));
  // If the camera has failed and the screen then reports that it stopped, that report would raise
  // false and hide the failure. It would also make the screen the last source used. A stop of the
  // last source itself does pass.
  const bool isOtherOneOff = state == rtc::LOCAL_VIDEO_STATE_STOPPED && source != videoSource_;
  if (isOtherOneOff) return;  // the screen, after the camera that he has changed to
  videoSource_ = source;
  onLocalVideoFailed.Raise(state == rtc::LOCAL_VIDEO_STATE_FAILED);
}

void AgoraMainBehaviour::OnRemoteVideoStateChanged(rtc::RtcConnection connection, std::uint32_t uid,
                                                   rtc::REMOTE_VIDEO_STATE state, int elapsedMs) {
  LogInfo(Format("[AgoraMainBehaviour] OnRemoteVideoStateChanged {0} {1} {2} {3}",
                 connection.channelId, uid, state, elapsedMs));
  // A frozen picture counts as neither started nor ended, so the channel keeps its last state.
  if (state == rtc::REMOTE_VIDEO_STATE_FROZEN) return;
  const bool isActive =
      state == rtc::REMOTE_VIDEO_STATE_STARTING || state == rtc::REMOTE_VIDEO_STATE_DECODING;
  if (!isActive) remoteVideoStats_.erase(connection);
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  if (channel) channel->OnRemoteVideoStateChanged(uid, isActive);
}

void AgoraMainBehaviour::OnRemoteVideoStats(rtc::RtcConnection connection,
                                            rtc::RemoteVideoStats stats) {
  // The newest figures replace the former ones of that user. They are stored before the event is
  // raised, so its listeners already find them in VideoStats.
  remoteVideoStats_[connection][stats.uid] = stats;
  auto* channel = ZevAgoraChannelManager::FindConnected(connection.channelId);
  if (channel) channel->onRemoteVideoStats.Raise(connection, stats);
}

}  // namespace zevrin::voice
