#include "voice/StreamingUI.h"

namespace zevrin::voice {

void StreamingUI::EachFrame() {
  const OnAir& pressed = manager->Pressed();
  const bool showsScreen = pressed.showsSomething && pressed.source == StreamingVideoSource::Screen;
  const bool isAboveHim = pressed.place == StreamingChannel::Personal;
  end->SetActive(pressed.showsSomething);
  screen->SetActive(!showsScreen);
  camera->SetActive(showsScreen);
  stage->SetActive(isAboveHim);
  aboveHim->SetActive(!isAboveHim);
}

}  // namespace zevrin::voice
