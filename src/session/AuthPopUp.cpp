#include "session/AuthPopUp.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::session {

void AuthPopUp::WhenCreated() {
  if (Instance) return engine::Destroy(this);
  Instance = this;
  PanelHandlerUI::WhenCreated();
}

void AuthPopUp::SetPanel(bool isActive) {
  Owner().SetActive(isActive);
}

engine::Routine AuthPopUpCall::ShowPopUp() {
  constexpr double kPause = 0.5, kPatience = 10;  // seconds
  for (double waited = 0; !AuthPopUp::Instance; waited += kPause) {
    if (waited > kPatience) {
      engine::LogError("AuthPopUp.Instance is null", this);
      co_return;
    }
    engine::LogInfo("[AuthPopUpCall] AuthPopUpEnableCall() - AuthPopUp.Instance == null", this);
    co_await engine::Delay(kPause);
  }
  AuthPopUp::Instance->EnablePanel(0);
  AuthPopUp::Instance->SetPanel(true);
}

}  // namespace zevrin::session
