#pragma once
#include <boost/describe/class.hpp>
#include <map>

#include "engine/math/Vector.h"
#include "engine/media/AudioListener.h"
#include "engine/scene/Component.h"
#include "engine/text/Enumeration.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice {

class AgoraSpatialSpeaker;

enum class AudioType { Audio2D, Audio3D };
BOOST_DESCRIBE_ENUM(AudioType, Audio2D, Audio3D)

/// How far voices carry, and whose avatar speaks as which voice user. Sits beside the
/// AgoraMainBehaviour; there is one.
class AgoraSpatialAudioChat : public engine::Component {
 public:
  inline static engine::Ref<AgoraSpatialAudioChat> instance;
  static constexpr float MIN_CHAT_DISTANCE = 1.5f;  // up to here a voice is at its loudest

  float maxChatRadius = 20;  // from here on it isn't heard
  bool fadeByDistance = true;
  // What was chosen for the room. Voices themselves go by `fadeByDistance`.
  AudioType audioType = AudioType::Audio3D;
  float audio2Dvolume = 100;
  engine::Ref<engine::AudioListener> MainAudioListener;  // none: the scene's first

  engine::Event<std::uint32_t> OnPlayerRegistered;
  engine::Event<std::uint32_t> OnPlayerRemoved;

  /// Without a speaker it only notes that there is such a user.
  void RegisterPlayerUID(std::uint32_t id, engine::Ref<AgoraSpatialSpeaker> speaker);
  void RemovePlayerUID(std::uint32_t id);
  /// The same, if that speaker is the one that is registered.
  void RemoveSpeaker(std::uint32_t id, const AgoraSpatialSpeaker* speaker);
  AgoraSpatialSpeaker* GetSpeakerByUID(std::uint32_t uid) const;

  /// In percent.
  float GetGainByPlayerDistance(float distanceToPlayer) const;
  /// From -1, where he is on the left of `myTransform`, to 1 on its right.
  static float GetPanByPlayerOrientation(const engine::Transform& otherPlayer,
                                         const engine::Transform& myTransform);
  /// How far it is from the ears; none without ears.
  float DistanceTo(const engine::Vector3& place);

  /// 1 means 20 m.
  void SetmaxChatRadius(float volume) { maxChatRadius = volume * 20; }
  void SetAudioType(AudioType type) { audioType = type; }
  void Set2DVolume(float volume) { audio2Dvolume = volume; }

  void OnUserJoinedHandler(rtc::RtcConnection connection, std::uint32_t uid, int);
  void OnUserOfflineHandler(rtc::RtcConnection connection, std::uint32_t uid, int);

 protected:
  void WhenStarted() override;
  void WhenDestroyed() override;

 private:
  engine::Routine WaitForEngine();

  std::map<std::uint32_t, engine::Ref<AgoraSpatialSpeaker>> players_;
};
BOOST_DESCRIBE_STRUCT(AgoraSpatialAudioChat, (),
                      (maxChatRadius, fadeByDistance, MainAudioListener, OnPlayerRegistered,
                       OnPlayerRemoved, SetmaxChatRadius, SetAudioType, Set2DVolume))

}  // namespace zevrin::voice
