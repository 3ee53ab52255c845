/*
 * Keeps the table of which avatar speaks as which voice user, and works out loudness and pan from
 * places in the scene. A user enters the table in two ways: by joining, which notes his number
 * without a speaker, and through his avatar, which fills that empty place. The first speaker keeps
 * the place until it is removed; speakers ask GetSpeakerByUID to learn who holds a number. Nothing
 * is subscribed until the AgoraMainBehaviour has its engine.
 */
#include "voice/AgoraSpatialAudioChat.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::voice {

using engine::Format, engine::LogError, engine::LogInfo, engine::LogWarning;

void AgoraSpatialAudioChat::WhenStarted() {
  StartRoutine(WaitForEngine());
}

engine::Routine AgoraSpatialAudioChat::WaitForEngine() {
  while (!AgoraMainBehaviour::instance || !AgoraMainBehaviour::RtcEngine()) {
    co_await engine::NextFrame();
  }
  // Checked after the wait, since several may wait at once. The first to get through becomes the
  // instance, and a later one destroys its whole object.
  if (instance) {
    LogError("[AgoraSpatialAudioChat] instance already exists, destroying this one", this);
    engine::Destroy(&Owner());
    co_return;
  }
  instance = this;
  LogInfo("[AgoraSpatialAudioChat] starting");
  auto& owner = *AgoraMainBehaviour::instance;
  owner.onUserJoined.Add(this, &AgoraSpatialAudioChat::OnUserJoinedHandler);
  owner.onUserOffline.Add(this, &AgoraSpatialAudioChat::OnUserOfflineHandler);
}

void AgoraSpatialAudioChat::WhenDestroyed() {
  auto* owner = AgoraMainBehaviour::instance.Get();
  // One that lost to another instance never subscribed, so it has nothing to remove.
  if (instance != this || !owner) return;
  owner->onUserJoined.Remove(this, &AgoraSpatialAudioChat::OnUserJoinedHandler);
  owner->onUserOffline.Remove(this, &AgoraSpatialAudioChat::OnUserOfflineHandler);
}

void AgoraSpatialAudioChat::RegisterPlayerUID(std::uint32_t id,
                                              engine::Ref<AgoraSpatialSpeaker> speaker) {
  auto& known = players_[id];
  // An entry made by a join holds no speaker yet, so the avatar can still fill it. A second avatar
  // with the same number is refused and logged, while a null speaker or the same one again changes
  // nothing.
  if (!known) {
    known = speaker;
    LogInfo(
        Format("[AgoraSpatialAudioChat] registered AgoraSpatialSpeaker for player id '{0}': {1}",
               id, speaker ? speaker->Describe() : "null"));
  } else if (speaker && speaker != known) {
    LogError(Format("[AgoraSpatialAudioChat] player id '{0}' for agora spatial chat already "
                    "registered: {1}",
                    id, known->Describe()),
             this);
  }
  OnPlayerRegistered.Raise(id);
}

void AgoraSpatialAudioChat::RemovePlayerUID(std::uint32_t id) {
  if (players_.erase(id) == 0) {
    LogWarning(Format("[AgoraSpatialAudioChat] player id '{0}' for agora spatial chat wasn't "
                      "registered!",
                      id),
               this);
  }
  OnPlayerRemoved.Raise(id);
}

void AgoraSpatialAudioChat::RemoveSpeaker(std::uint32_t id, const AgoraSpatialSpeaker* speaker) {
  // Without the comparison, an avatar that was refused this number would throw out the entry of
  // the one that holds it.
  if (speaker && GetSpeakerByUID(id) == speaker) RemovePlayerUID(id);
}

AgoraSpatialSpeaker* AgoraSpatialAudioChat::GetSpeakerByUID(std::uint32_t uid) const {
  const auto player = players_.find(uid);
  return player == players_.end() ? nullptr : player->second.Get();
}

float AgoraSpatialAudioChat::GetGainByPlayerDistance(float distanceToPlayer) const {
  // Between the two limits the gain falls in a straight line: with a radius of 20, a distance of
  // 10.75 gives 9.25 / 18.5, so 50. The two early returns also keep the divisor above zero, even
  // if the radius is 1.5 or less.
  if (!fadeByDistance || distanceToPlayer <= MIN_CHAT_DISTANCE) return 100;
  if (distanceToPlayer >= maxChatRadius) return 0;
  return (maxChatRadius - distanceToPlayer) / (maxChatRadius - MIN_CHAT_DISTANCE) * 100;
}

float AgoraSpatialAudioChat::GetPanByPlayerOrientation(const engine::Transform& otherPlayer,
                                                       const engine::Transform& myTransform) {
  // Only the direction counts, not the distance. With the right at (1, 0, 0), an offset of (3, 0,
  // 4) gives 0.6; straight ahead and straight behind both give 0.
  const auto way = otherPlayer.Position() - myTransform.Position();
  return engine::Dot(engine::Normalized(way), myTransform.Right());
}

float AgoraSpatialAudioChat::DistanceTo(const engine::Vector3& place) {
  if (!MainAudioListener) MainAudioListener = engine::AudioListener::Current();
  // GetGainByPlayerDistance turns 0 into 100, so without ears nothing is faded.
  if (!MainAudioListener) return 0;
  return engine::Distance(MainAudioListener->GetTransform().Position(), place);
}

void AgoraSpatialAudioChat::OnUserJoinedHandler(rtc::RtcConnection, std::uint32_t uid, int) {
  RegisterPlayerUID(uid, nullptr);
}

// His avatar may still be there.
void AgoraSpatialAudioChat::OnUserOfflineHandler(rtc::RtcConnection, std::uint32_t uid, int) {
  // The entry then stays until the speaker takes itself out through RemoveSpeaker.
  if (GetSpeakerByUID(uid)) return;
  LogInfo(Format("[AgoraSpatialAudioChat] Player disconnected. RemovePlayerUID {0}", uid));
  RemovePlayerUID(uid);
}

}  // namespace zevrin::voice
