#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"
#include "voice/AgoraSpatialAudioChat.h"
#include "voice/ZevAgoraChannelManager.h"

namespace zevrin::voice {

class ZevAgoraSpatialChatZone;

/// The voice of an avatar. On the player's own it lets others hear him; on another's it lets the
/// player hear that one, softer with distance, and not at all when they stand in different chat
/// zones. Both happen in a channel that is named after the avatar's voice user. Of several avatars
/// with one user, the first has the voice, and the next gets it when that one has gone. Since
/// nobody can tell who of them lies, it is as loud as at the loudest of them.
class AgoraSpatialSpeaker : public engine::Component {
 public:
  inline static engine::Ref<AgoraSpatialSpeaker> mySpeaker;  // the player's own

  std::uint32_t UID = 0;  // the voice user. Replicated: it may change at any time
  bool controlGainByDistance = true;
  engine::Ref<engine::Transform> audioSourceTransform;  // where the voice comes from; none: here
  engine::Ref<ZevAgoraSpatialChatZone> chatZone;        // where the avatar stands

  engine::Event<std::uint32_t> onUIDSet;
  engine::Event<float> onSetGain;                // in percent
  engine::Event<float> onSetPan;                 // from -1, the left, to 1
  engine::Event<float> onVolumeChanged;          // how loud he speaks
  engine::Event<bool> onVolumeThresholdReached;  // whether he speaks
  engine::Event<float> onGainMultiplierChanged;

  /// Whether the avatar is the player's own.
  bool IsMine() const { return isMine_; }
  void SetIsMine(bool isMine);
  void SetUID(std::uint32_t uid);
  /// The same text gives the same user at all clients.
  void SetUIDAsHashOfString(const std::string& text);
  /// Makes it this client's own, as soon as there is an AgoraMainBehaviour.
  void SetDeviceUID() { StartRoutine(SetOwnUID()); }

  bool IsAllowedToJoinPersonalChannel() const { return isAllowedToJoin_; }
  void AllowJoinPersonalChannel(bool allow);
  /// Joins again if it is in there.
  void JoinPersonalChannel();

  float GainMultiplier() const { return gainMultiplier_; }
  void SetGainMultiplier(float multiplier);

  /// For all voices.
  void SetAudioType(AudioType type);
  void AgoraSetGain(float gain) { onSetGain.Raise(gain); }
  void AgoraSetPan(float pan) { onSetPan.Raise(pan); }

  /// Keeps the player silent, whatever he wants. That outlasts the avatar.
  void Block(bool isBlock);

  /// How loud he speaks, up to 255. It fades unless it is told again.
  void OnVolumeIndication(std::uint32_t volume) { targetVolume_ = static_cast<float>(volume); }

  ZevAgoraChannelManager* Channel() const { return channel_.Get(); }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  bool MayBeUser() const;
  AgoraSpatialSpeaker* First() const;
  void JoinChannelOf(std::uint32_t uid);
  engine::Routine SetOwnUID();
  void Register();
  void Unregister();
  float Gain() const;
  void ShowVolume();

  bool isMine_ = false;
  bool isAllowedToJoin_ = false;
  bool isBlocked_ = false;
  float gainMultiplier_ = 1;
  engine::Ref<ZevAgoraChannelManager> channel_;
  std::uint32_t seenUID_ = 0;
  std::uint32_t registeredUID_ = 0;
  float targetVolume_ = 0;
  float volumeSmoothed_ = 0;
  float gainOfOthers_ = 0;  // of those with the same voice
};
BOOST_DESCRIBE_STRUCT(AgoraSpatialSpeaker, (),
                      (UID, controlGainByDistance, audioSourceTransform, onUIDSet, onSetGain,
                       onSetPan, onVolumeChanged, onVolumeThresholdReached, onGainMultiplierChanged,
                       SetIsMine, SetUID, SetUIDAsHashOfString, SetDeviceUID,
                       AllowJoinPersonalChannel, JoinPersonalChannel, SetGainMultiplier,
                       SetAudioType, AgoraSetGain, AgoraSetPan, Block, OnVolumeIndication))

}  // namespace zevrin::voice
