/*
 * Turns what the player presses into orders for three voice channels. The buttons write to the
 * onAir record of the AgoraMainBehaviour. Follow, which runs in each frame and straight after
 * several of the presses, lets that record decide which channel carries him and with what picture,
 * and Carry passes this on if it differs from last time. carried_ and carrier_ hold that last
 * order, so a frame without a change leaves the channels alone.
 */
#include "voice/ZevAgoraManager.h"

#include <array>

#include "engine/core/Console.h"
#include "engine/media/VideoDevices.h"
#include "engine/text/Format.h"
#include "voice/ZevAgoraSingleVideoManager.h"

namespace zevrin::voice {

using engine::Format, engine::LogInfo;

namespace {

constexpr std::array kPlaces{StreamingChannel::Personal, StreamingChannel::ThisRoom,
                             StreamingChannel::ThisScene};

}  // namespace

void ZevAgoraManager::WhenCreated() {
  owner_ = Owner().Get<AgoraMainBehaviour>();
  owner_->SetDefaultVideosurfaceForChannel(globalSceneChannel);
  owner_->SetDefaultVideosurfaceForChannel(roomInstanceChannel);
}

// The personal channel is looked up by user id at each call, since it can be exchanged along with
// the avatar. Callers must be ready for null.
ZevAgoraManager::Channel ZevAgoraManager::ChannelOf(StreamingChannel channel) const {
  switch (channel) {
    case StreamingChannel::Personal:
      // None while he has no avatar.
      return owner_->GetChannelByName(std::to_string(AgoraMainBehaviour::DeviceProcessUID()));
    case StreamingChannel::ThisRoom:
      return roomInstanceChannel;
    case StreamingChannel::ThisScene:
      return globalSceneChannel;
  }
  return nullptr;
}

void ZevAgoraManager::DisableInteractions() {
  constexpr double kChange = 3;  // seconds until the others have followed
  OnInteractable.Raise(false);
  // A second press starts the wait anew: pressed at 0 and at 2 seconds, the controls come back at
  // 5, not at 3.
  CancelCalls();
  CallLater(&ZevAgoraManager::EnableInteractions, kChange);
}

void ZevAgoraManager::ToggleVideoStreaming() {
  DisableInteractions();
  if (owner_->onAir.showsSomething) {
    JoinAsListener();
  } else {
    StreamTo(owner_->onAir.place);
  }
}

void ZevAgoraManager::ToggleDebug() {
  owner_->showDebugInfo = !owner_->showDebugInfo;
  onDebug.Raise(owner_->showDebugInfo);
}

void ZevAgoraManager::StreamTo(StreamingChannel channel) {
  OnAir& onAir = owner_->onAir;
  onAir.place = channel;
  // The exchange gives the old value, so the voice is switched on only as he begins. Moving from
  // the room to the scene while he is seen doesn't do it again.
  if (!std::exchange(onAir.showsSomething, true)) owner_->EnableAudioStream(true);
  Follow();
}

void ZevAgoraManager::ToggleCamera() {
  if (!owner_->onAir.showsSomething) SetCameraMode();
  ToggleVideoStreaming();
}

void ZevAgoraManager::StreamScreen() {
  SetScreenMode();
  // Set here and not through StreamTo, which would also switch his voice on.
  owner_->onAir.showsSomething = true;
  Follow();
}

void ZevAgoraManager::JoinAsListener() {
  owner_->onAir.showsSomething = false;
  // After an empty Carried, Follow returns at once until he shows something again, so nothing is
  // decided anew meanwhile.
  Carry({}, ChannelOf(StreamingChannel::Personal));
}

void ZevAgoraManager::StopStreaming() {
  if (owner_->onAir.showsSomething) JoinAsListener();
}

/// Somebody else may come to the stage, a room be left, and an avatar be exchanged, with the
/// channel above it.
void ZevAgoraManager::Follow() {
  if (!owner_) return;  // another one has taken over
  OnAir& onAir = owner_->onAir;
  if (!onAir.showsSomething && carried_ == Carried()) return;
  const StageState stage = StageNow();
  const Carried now = onAir.Decide(stage);
  const Channel carrier = ChannelOf(now.channel);
  // Both are compared: an exchanged avatar can give the same decision but another channel, and
  // that one hasn't had its orders yet.
  if (now != carried_ || carrier != carrier_) Carry(now, carrier);
  if (!onAir.showsSomething || stage != StageState::Taken) return;
  // From the next frame on StageNow finds the personal place, which is free, so the event comes
  // once and not in every frame.
  onAir.place = StreamingChannel::Personal;
  OnStageTaken.Raise();
}

StageState ZevAgoraManager::StageNow() const {
  const StreamingChannel place = owner_->onAir.place;
  if (place == StreamingChannel::Personal) return StageState::Free;
  const Channel channel = ChannelOf(place);
  if (!channel || !channel->InChannel()) return StageState::Away;
  // While he is carried there with a picture, Carry has allowed his video, so a permission that is
  // gone means he has lost the stage. Before that the view beside the channel is asked, and a
  // channel without one counts as free.
  const bool isThere = carried_.picture && carrier_ == channel;
  const auto* stage = channel->Owner().Get<ZevAgoraSingleVideoManager>();
  const bool isTaken = isThere ? !channel->videoStreamingAllowed : stage && stage->IsTaken();
  return isTaken ? StageState::Taken : StageState::Free;
}

void ZevAgoraManager::Carry(const Carried& now, const Channel& carrier) {
  carried_ = now;
  carrier_ = carrier;
  const bool isSeen = now.picture.has_value();
  LogInfo(Format("[ZevAgoraManager] {0} carries the player, seen: {1}", now.channel, isSeen));
  // The others are silenced before the carrier is opened, so that he isn't let out in two places
  // at once.
  for (const auto place : kPlaces) {
    const Channel other = ChannelOf(place);
    if (other && other != carrier) other->DisableStreaming();
  }
  owner_->EnableVideoStream(isSeen);
  TellWhetherThereIsNothing();
  // The order is noted even without a carrier. While he shows something, Follow comes back as soon
  // as ChannelOf finds one, because that differs from the null noted here.
  if (!carrier) return;
  carrier->EnableScreenSharing(now.picture == StreamingVideoSource::Screen);
  carrier->RequestBroadcasterRole();
  carrier->AllowAudioStreaming(true);
  carrier->AllowVideoStreaming(isSeen);
}

void ZevAgoraManager::SetStreamingChannel(StreamingChannel channel) {
  if (std::exchange(owner_->onAir.place, channel) == channel) return;
  SetScreenAudio(false);  // there are others than those whom he let hear it
  if (owner_->onAir.showsSomething) DisableInteractions();
  Follow();
}

void ZevAgoraManager::RestartStreaming() {
  // Repeats the last order directly, as Follow would see no difference where only the channels
  // were changed.
  if (owner_->onAir.showsSomething) return Carry(carried_, carrier_);
  LogInfo("[ZevAgoraManager] Can't Restart Streaming: isStreamingVideo false");
}

void ZevAgoraManager::SetStreamingMode(StreamingVideoSource mode) {
  if (std::exchange(owner_->onAir.source, mode) == mode) return;
  LogInfo(Format("[ZevAgoraManager] SetStreamingMode {0}", mode));
  if (owner_->onAir.showsSomething) DisableInteractions();
  for (const auto place : kPlaces) {
    if (const Channel channel = ChannelOf(place)) {
      channel->EnableScreenSharing(mode == StreamingVideoSource::Screen);
    }
  }
  Follow();
}

void ZevAgoraManager::ToggleScreenMode() {
  SwitchCameraMode(owner_->onAir.source == StreamingVideoSource::Screen);
}

// The engine finds out only once somebody looks.
void ZevAgoraManager::TellWhetherThereIsNothing() {
  // Raised with false too, so that an earlier failure is taken back once he changes to the screen
  // or a camera is found.
  owner_->onLocalVideoFailed.Raise(carried_.picture == StreamingVideoSource::Camera &&
                                   engine::VideoDevices::Cameras().empty());
}

void ZevAgoraManager::SetScreenAudio(bool capture) {
  for (const auto& channel : {roomInstanceChannel, globalSceneChannel}) {
    if (channel) channel->SetPublishScreenCaptureAudio(capture);
  }
}

}  // namespace zevrin::voice
