#include "voice/ZevAgoraManager.h"

#include "engine/core/Console.h"
#include "engine/media/VideoDevices.h"
#include "engine/text/Format.h"
#include "voice/ZevAgoraSingleVideoManager.h"

namespace zevrin::voice {

using engine::Format, engine::LogInfo;

namespace {

constexpr double kChange = 3;  // seconds until the others have followed

}  // namespace

void ZevAgoraManager::WhenCreated() {
  owner_ = Owner().Get<AgoraMainBehaviour>();
  owner_->SetDefaultVideosurfaceForChannel(globalSceneChannel);
  owner_->SetDefaultVideosurfaceForChannel(roomInstanceChannel);
}

std::array<ZevAgoraManager::Channel, 3> ZevAgoraManager::Channels() const {
  return {owner_->mainChannel(), roomInstanceChannel, globalSceneChannel};
}

void ZevAgoraManager::DisableInteractions() {
  OnInteractable.Raise(false);
  CancelCalls();
  CallLater(&ZevAgoraManager::EnableInteractions, kChange);
}

void ZevAgoraManager::ToggleVideoStreaming() {
  DisableInteractions();
  if (isStreamingVideo_) {
    JoinAsListener();
  } else {
    StreamTo(target_);
  }
}

void ZevAgoraManager::ToggleDebug() {
  owner_->showDebugInfo = !owner_->showDebugInfo;
  onDebug.Raise(owner_->showDebugInfo);
}

void ZevAgoraManager::StreamToScenePersonal() {
  StreamTo(StreamingChannel::Personal);
}
void ZevAgoraManager::StreamToRoomInstance() {
  StreamTo(StreamingChannel::ThisRoom);
}
void ZevAgoraManager::StreamToSceneGlobal() {
  StreamTo(StreamingChannel::ThisScene);
}

void ZevAgoraManager::StreamTo(StreamingChannel channel) {
  Start(Stream(Channels().at(static_cast<std::size_t>(channel)), true));
}

void ZevAgoraManager::JoinAsListener() {
  Start(Stream(owner_->mainChannel(), false));
}

void ZevAgoraManager::StopStreaming() {
  if (isStreamingVideo_ || changing_.IsRunning()) JoinAsListener();
}

// Whatever was under way before would undo it.
void ZevAgoraManager::Start(engine::Routine routine) {
  changing_.Stop();
  changing_ = StartRoutine(std::move(routine));
}

engine::Routine ZevAgoraManager::Stream(Channel target, bool showsVideo) {
  isStreamingVideo_ = showsVideo;
  streaming_ = target;
  LogInfo("[ZevAgoraManager] StreamToChannel() " + target->channelName);
  SilenceOthers();
  co_await engine::Delay(1);
  if (showsVideo) owner_->EnableAudioStream(true);
  owner_->EnableVideoStream(showsVideo);
  TellWhetherThereIsNothing();
  if (!streaming_) streaming_ = owner_->mainChannel();  // the avatar has been exchanged
  Open();
}

void ZevAgoraManager::SilenceOthers() {
  for (const auto& other : Channels()) {
    if (!other || other == streaming_) continue;
    other->AllowAudioStreaming(false);
    other->AllowVideoStreaming(false);
  }
}

bool ZevAgoraManager::IsTaken() const {
  const auto* stage = streaming_ ? streaming_->Owner().Get<ZevAgoraSingleVideoManager>() : nullptr;
  return stage && stage->IsTaken();
}

void ZevAgoraManager::Open() {
  streaming_->AllowAudioStreaming(true);
  streaming_->AllowVideoStreaming(isStreamingVideo_ && !IsTaken());
  streaming_->EnableScreenSharing(isStreamingVideo_ && source_ == StreamingVideoSource::Screen);
  streaming_->RequestBroadcasterRole();
}

// Somebody else may have the stage, and with a new avatar the player has another channel.
void ZevAgoraManager::EachFrame() {
  const bool isOpen = streaming_ && streaming_->videoStreamingAllowed;
  if (!isStreamingVideo_ || changing_.IsRunning() || isOpen) return;
  if (IsTaken()) OnStageTaken.Raise();
  JoinAsListener();
}

void ZevAgoraManager::SetStreamingChannel(StreamingChannel channel) {
  if (std::exchange(target_, channel) != channel && isStreamingVideo_) RestartStreaming();
}

void ZevAgoraManager::RestartStreaming() {
  if (isStreamingVideo_) return Start(StopAndStream());
  LogInfo("[ZevAgoraManager] Can't Restart Streaming: isStreamingVideo false");
}

engine::Routine ZevAgoraManager::StopAndStream() {
  DisableInteractions();
  owner_->StopBroadcastingChannel();
  isStreamingVideo_ = false;
  co_await engine::Delay(kChange);
  ToggleVideoStreaming();
}

void ZevAgoraManager::SetStreamingMode(StreamingVideoSource mode) {
  if (std::exchange(source_, mode) == mode) return;
  LogInfo(Format("[ZevAgoraManager] SetStreamingMode {0}", mode));
  if (isStreamingVideo_) DisableInteractions();
  for (const auto& channel : Channels()) {
    if (channel) channel->EnableScreenSharing(mode == StreamingVideoSource::Screen);
  }
  TellWhetherThereIsNothing();
}

// The engine finds out only once somebody looks.
void ZevAgoraManager::TellWhetherThereIsNothing() {
  owner_->onLocalVideoFailed.Raise(isStreamingVideo_ && source_ == StreamingVideoSource::Camera &&
                                   engine::VideoDevices::Cameras().empty());
}

void ZevAgoraManager::SetScreenAudio(bool capture) {
  for (const auto& channel : {roomInstanceChannel, globalSceneChannel}) {
    if (channel) channel->SetPublishScreenCaptureAudio(capture);
  }
}

}  // namespace zevrin::voice
