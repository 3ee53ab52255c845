/*
 * Each play copies the source's object and destroys the copy when its time is up. A flag, cleared
 * by a delayed call after the same time, turns away calls in between.
 */
#include "player/building/SoundPlayer.h"

#include "engine/core/Console.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player::building {

using namespace engine;

void SoundPlayer::PlaySound() {
  if (isPlaying_ || !audioSource) return;
  if (!isPlayFull && ranges.empty())
    return LogWarning("[SoundPlayer] There is no range to play", this);
  const SoundRange range =
      isPlayFull ? SoundRange{0, audioSource->clip->Length()} : ranges[next_ % ranges.size()];
  // Only the length counts: {1, 1.5} plays for 0.5 s.
  const float seconds = range.End - range.Start;

  SceneObject& point = Copy(audioSource->Owner(), GetTransform().Position(), Quaternion::identity);
  auto& source = point.Need<AudioSource>();
  if (!isPlayFull && isUsePitch) source.pitch = Random::Range(pitchRange.x, pitchRange.y);
  source.Play();
  Destroy(&point, seconds);

  isPlaying_ = true;
  CallLater(&SoundPlayer::ResetPlaying, seconds);
  NextRange();
}

void SoundPlayer::StopSound() {
  NextRange();
  if (audioSource) audioSource->Stop();
  // A reset still pending from the old sound would otherwise unlock the player in the middle of
  // the next one.
  CancelCalls();
  ResetPlaying();
}

void SoundPlayer::NextRange() {
  if (++next_ >= ranges.size()) next_ = 0;
}

}  // namespace zevrin::player::building
