#include "voice/StreamingUI.h"

#include "engine/media/Microphone.h"

namespace zevrin::voice {

void StreamingUI::EachFrame() {
  const OnAir& pressed = manager->Pressed();
  const bool showsScreen = pressed.showsSomething && pressed.source == StreamingVideoSource::Screen;
  end->SetActive(pressed.showsSomething);
  screen->SetActive(!showsScreen);
  camera->SetActive(showsScreen);
  stage->SetActive(pressed.place != StreamingChannel::ThisRoom);
  allStages->SetActive(mayUseAllStages && pressed.place != StreamingChannel::ThisScene);
  aboveHim->SetActive(pressed.place != StreamingChannel::Personal);
  OfferSound(manager->IsScreenOnStage());
}

/// It ends with what he shows, and when he is muted: then others hear nothing of his machine until
/// he presses again.
void StreamingUI::OfferSound(bool isOnStage) {
  const bool isPossible = isOnStage && !AgoraMainBehaviour::instance->IsAudioRestricted() &&
                          engine::Microphone::CanListenToOutput();
  if (!isPossible && manager->HasScreenAudio()) manager->SetScreenAudio(false);
  const bool hasSound = manager->HasScreenAudio();
  addSound->interactable = isPossible;
  addSound->Owner().SetActive(isOnStage && !hasSound);
  endSound->Owner().SetActive(hasSound);
}

}  // namespace zevrin::voice
