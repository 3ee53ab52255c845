/*
 * Ties an avatar to the channel named after its UID and sets in each frame how loud that voice is.
 * A new UID raises onUIDSet, whose handler JoinChannelOf leaves the old channel, claims the number
 * at the AgoraSpatialAudioChat and prepares the new channel, which is entered only once joining is
 * allowed. EachFrame renews the claim, so that a waiting avatar can take over, and then adjusts
 * the volume. Where avatars share a UID, those that aren't registered hold no channel and pass
 * their gain to the one that is.
 */
#include "voice/AgoraSpatialSpeaker.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/ZevAgoraSpatialChatZone.h"

namespace zevrin::voice {

using engine::Format, engine::LogError, engine::LogInfo, engine::LogWarning;

void AgoraSpatialSpeaker::WhenCreated() {
  onUIDSet.Add(this, &AgoraSpatialSpeaker::JoinChannelOf);
}

void AgoraSpatialSpeaker::WhenEnabled() {
  onGainMultiplierChanged.Raise(gainMultiplier_);
  seenUID_ = 0;  // so that the next frame joins again
}

void AgoraSpatialSpeaker::SetIsMine(bool isMine) {
  if (isMine == isMine_) return;
  isMine_ = isMine;
  // A channel that is already there has to be told; one that comes later gets the value in
  // JoinChannelOf.
  if (channel_) channel_->AllowAudioStreaming(isMine);
  if (!isMine) return;
  mySpeaker = this;
  if (UID == 0) SetDeviceUID();
}

engine::Routine AgoraSpatialSpeaker::SetOwnUID() {
  while (!AgoraMainBehaviour::instance) {
    LogWarning(
        "[AgoraSpatialSpeaker] AgoraMainBehaviour not found, waiting for it to be initialized",
        this);
    co_await engine::Delay(1);
  }
  AgoraMainBehaviour::instance->RegisterLocalPlayerObject(&Owner());
  SetUID(AgoraMainBehaviour::DeviceProcessUID());
}

void AgoraSpatialSpeaker::SetUID(std::uint32_t uid) {
  UID = uid;
  // Noted before the event, or EachFrame would take it for a change and join a second time.
  seenUID_ = uid;
  onUIDSet.Raise(uid);
}

void AgoraSpatialSpeaker::SetUIDAsHashOfString(const std::string& text) {
  SetUID(AgoraMainBehaviour::UIDOf(text));
}

/// Others can claim to speak as anybody. As the player only his own avatar does.
bool AgoraSpatialSpeaker::MayBeUser() const {
  return UID != 0 && (isMine_ || UID != AgoraMainBehaviour::DeviceProcessUID());
}

/// Another avatar that has this voice, if there is one. Then the channel is that one's matter.
AgoraSpatialSpeaker* AgoraSpatialSpeaker::First() const {
  const auto* chat = AgoraSpatialAudioChat::instance.Get();
  auto* first = chat ? chat->GetSpeakerByUID(UID) : nullptr;
  // The table can lag behind: an avatar whose UID has just changed stays under its old number
  // until its own Register runs, and must not count here.
  return first && first != this && first->UID == UID ? first : nullptr;
}

void AgoraSpatialSpeaker::JoinChannelOf(std::uint32_t uid) {
  if (channel_) channel_->LeaveChannel();
  channel_ = nullptr;
  // Comes before First, so that this avatar can claim a free number and then finds nobody ahead of
  // it.
  Register();
  if (First()) return;
  auto* owner = AgoraMainBehaviour::instance.Get();
  if (owner && MayBeUser()) channel_ = owner->GetOrCreateChannelByName(std::to_string(uid));
  if (!channel_) {
    return LogError(
        Format("[AgoraSpatialSpeaker] Failed to get or create channel for UID: {0}", uid), this);
  }
  // Others only listen here.
  channel_->AllowAudioStreaming(isMine_);
  channel_->RegisterListener(this);
  JoinPersonalChannel();
}

void AgoraSpatialSpeaker::JoinPersonalChannel() {
  // This is false at the start. The channel then waits in channel_ until
  // AllowJoinPersonalChannel(true) enters it.
  if (!isAllowedToJoin_) {
    return LogWarning(
        Format("[AgoraSpatialSpeaker] {0} is not allowed to join personal channel for "
               "UID '{1}'",
               Owner().name, UID),
        this);
  }
  if (!channel_) return;
  if (channel_->InChannel()) {
    channel_->Rejoin();
  } else {
    channel_->JoinChannel();
  }
}

void AgoraSpatialSpeaker::AllowJoinPersonalChannel(bool allow) {
  if (allow == isAllowedToJoin_) return;
  isAllowedToJoin_ = allow;
  if (allow) {
    JoinPersonalChannel();
  } else if (channel_) {
    channel_->LeaveChannel();
  }
}

void AgoraSpatialSpeaker::SetGainMultiplier(float multiplier) {
  gainMultiplier_ = multiplier;
  onGainMultiplierChanged.Raise(multiplier);
}

void AgoraSpatialSpeaker::SetAudioType(AudioType type) {
  if (auto* chat = AgoraSpatialAudioChat::instance.Get()) chat->SetAudioType(type);
}

void AgoraSpatialSpeaker::Block(bool isBlock) {
  if (std::exchange(isBlocked_, isBlock) == isBlock) return;
  if (auto* owner = AgoraMainBehaviour::instance.Get()) owner->BlockLocalAudioStream(isBlock);
}

void AgoraSpatialSpeaker::EachFrame() {
  // Catches a UID that was written to the field directly, past SetUID.
  if (UID != seenUID_ && AgoraMainBehaviour::instance) {
    LogInfo(Format("[AgoraSpatialSpeaker] UID changed from {0} to {1} on {2}", seenUID_, UID,
                   Owner().name));
    seenUID_ = UID;
    onUIDSet.Raise(UID);
  }
  Register();
  if (auto* first = First()) {
    first->gainOfOthers_ = std::max(first->gainOfOthers_, Gain() * gainMultiplier_);
    channel_ = nullptr;
  } else if (MayBeUser() && !channel_ && AgoraMainBehaviour::instance) {
    onUIDSet.Raise(UID);  // the first has gone, and its channel with it
  }
  if (!channel_ || !channel_->InChannel()) return;
  // Taking the others' gain also resets it to 0, so they must report again for the next frame, and
  // one that leaves stops counting. With 20 of its own and 60 reported, the voice gets 60. A
  // multiplier above 1 can lift the result over 100.
  const float gain = std::max(Gain() * gainMultiplier_, std::exchange(gainOfOthers_, 0.f));
  onSetGain.Raise(gain);
  channel_->AdjustUserPlaybackSignalVolume(UID, static_cast<int>(gain));
  ShowVolume();
}

void AgoraSpatialSpeaker::Register() {
  auto* chat = AgoraSpatialAudioChat::instance.Get();
  if (!chat) return;
  // The old number has to be given up before registeredUID_ is overwritten, or its entry would
  // stay behind.
  if (registeredUID_ != UID || !MayBeUser()) Unregister();
  // registeredUID_ is set even if the chat refuses the claim. So while another speaker holds the
  // number, this returns here and the refusal isn't logged in each frame; once the place is empty,
  // the claim is made again.
  if (!MayBeUser() || (registeredUID_ == UID && chat->GetSpeakerByUID(UID))) return;
  registeredUID_ = UID;
  chat->RegisterPlayerUID(UID, this);
}

void AgoraSpatialSpeaker::Unregister() {
  auto* chat = AgoraSpatialAudioChat::instance.Get();
  if (chat) chat->RemoveSpeaker(std::exchange(registeredUID_, 0), this);
}

float AgoraSpatialSpeaker::Gain() const {
  auto* chat = AgoraSpatialAudioChat::instance.Get();
  if (!chat) return 100;
  const engine::Ref<ZevAgoraSpatialChatZone> myZone = mySpeaker ? mySpeaker->chatZone : nullptr;
  // Two avatars without a zone count as being in the same one. This comes before the distance is
  // looked at, so another zone is silent even with controlGainByDistance off.
  if (!isMine_ && chatZone != myZone) return 0;
  if (!controlGainByDistance) return 100;
  const auto& source = audioSourceTransform ? *audioSourceTransform : GetTransform();
  return chat->GetGainByPlayerDistance(chat->DistanceTo(source.Position()));
}

void AgoraSpatialSpeaker::ShowVolume() {
  const float step = static_cast<float>(engine::Clock::Delta()) *
                     ZevAgoraChannelManager::VOLUME_INDICATOR_FREQUENCY * 0.5f * 100;
  // The shown value chases the target while the target sinks at half that speed. With a step of 10
  // and a target of 100, it shows 10, 20, 30 while the target falls to 95, 90, 85; they meet at
  // 70, and from there both fade.
  volumeSmoothed_ = engine::MoveTowards(volumeSmoothed_, targetVolume_, step);
  onVolumeChanged.Raise(volumeSmoothed_ / 100);
  onVolumeThresholdReached.Raise(volumeSmoothed_ > 0);
  targetVolume_ = engine::MoveTowards(targetVolume_, 0, step * 0.5f);
}

// Also while it joins: nobody would turn the voice down any more.
void AgoraSpatialSpeaker::WhenDisabled() {
  // Done even without a channel, so that the number is free for the next avatar that shares it.
  Unregister();
  if (!channel_) return;
  LogInfo(
      Format("[AgoraSpatialSpeaker] Leaving channel '{0}' due to spatial speaker with this uid "
             "{1} being disabled",
             channel_->channelName, UID));
  // At once, or somebody who comes back in this frame would find it.
  engine::DestroyNow(&channel_->Owner());
}

void AgoraSpatialSpeaker::WhenDestroyed() {
  Unregister();
}

}  // namespace zevrin::voice
