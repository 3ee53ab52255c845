/*
 * Keeps the microphone's state through switching and muting, and works out from the player's
 * wishes and the stage which channel carries him. Decide() changes nothing, so it can be asked at
 * any time.
 */
#include "voice/OnAir.h"

namespace zevrin::voice {

void OnAir::SwitchMicrophone(bool on) {
  wantsToSpeak = on;
  if (!IsMuted()) microphone_ = on ? MicrophoneState::On : MicrophoneState::Off;
}

void OnAir::Mute(bool isMuted) {
  if (isMuted == IsMuted()) return;
  if (isMuted) {
    microphone_ = IsHeard() ? MicrophoneState::MutedWhileOn : MicrophoneState::MutedWhileOff;
    wantsToSpeak = false;
  } else {
    // Mute(true) has cleared the wish, so a true one was made during the mute. It has to be read
    // before the state becomes Off, and the state has to be Off before SwitchMicrophone(), which
    // only notes the wish while IsMuted().
    const bool hasAsked = wantsToSpeak && microphone_ == MicrophoneState::MutedWhileOn;
    microphone_ = MicrophoneState::Off;
    SwitchMicrophone(hasAsked);
  }
}

Carried OnAir::Decide(StageState stage) const {
  if (!showsSomething || stage == StageState::Away) return {};
  return {stage == StageState::Free ? place : StreamingChannel::Personal, source};
}

}  // namespace zevrin::voice
