#pragma once
#include <boost/describe/class.hpp>
#include <map>

#include "engine/math/Vector.h"
#include "engine/media/AudioListener.h"
#include "engine/scene/Component.h"
#include "voice/RtcTypes.h"

namespace zevrin::voice {

class AgoraSpatialSpeaker;

/// How far voices carry, and whose avatar speaks as which voice user. Sits beside the
/// AgoraMainBehaviour; there is one.
class AgoraSpatialAudioChat : public engine::Component {
 public:
  inline static engine::Ref<AgoraSpatialAudioChat> instance;
  static constexpr float MIN_CHAT_DISTANCE = 1.5f;  // up to here a voice is at its loudest

  float maxChatRadius = 20;  // from here on it isn't heard
  bool fadeByDistance = true;
  engine::Ref<engine::AudioListener> MainAudioListener;  // none: the scene's first

  engine::Event<std::uint32_t> OnPlayerRegistered;
  engine::Event<std::uint32_t> OnPlayerRemoved;

  /// Without a speaker it only notes that there is such a user.
  void RegisterPlayerUID(std::uint32_t id, engine::Ref<AgoraSpatialSpeaker> speaker);
  void RemovePlayerUID(std::uint32_t id);
  AgoraSpatialSpeaker* GetSpeakerByUID(std::uint32_t uid) const;

  /// In percent.
  float GetGainByPlayerDistance(float distanceToPlayer) const;
  /// How far it is from the ears; none without ears.
  float DistanceTo(const engine::Vector3& place);

  /// 1 means 20 m.
  void SetmaxChatRadius(float volume) { maxChatRadius = volume * 20; }

  void OnUserJoinedHandler(RtcConnection connection, std::uint32_t uid, int);
  void OnUserOfflineHandler(RtcConnection connection, std::uint32_t uid, int);

 protected:
  void WhenStarted() override;
  void WhenDestroyed() override;

 private:
  engine::Routine WaitForEngine();

  std::map<std::uint32_t, engine::Ref<AgoraSpatialSpeaker>> players_;
};
BOOST_DESCRIBE_STRUCT(AgoraSpatialAudioChat, (),
                      (maxChatRadius, fadeByDistance, MainAudioListener, OnPlayerRegistered,
                       OnPlayerRemoved, SetmaxChatRadius))

}  // namespace zevrin::voice
