/*
 * Passes presses of the button to the AgoraMainBehaviour and shows the states that come back;
 * nothing is switched in the display until such a state arrives.
 */
#include "voice/MicUI.h"

namespace zevrin::voice {

void MicUI::ToggleAgoraMic() {
  // Being muted is itself the new value: muted gives true and enables the stream, unmuted gives
  // false.
  agoraMainBehaviour->EnableAudioStream(agoraMainBehaviour->IsLocalAudioMuted());
}

void MicUI::UpdateMicUseState(bool isEnable) {
  if (redMute) redMute->SetActive(!isEnable);
}

void MicUI::UpdateMicBlockState(bool isBlock) {
  if (button) button->interactable = !isBlock;
}

void MicUI::UpdateMicMissingState(bool isMissing) {
  if (missing) missing->SetActive(isMissing);
}

}  // namespace zevrin::voice
