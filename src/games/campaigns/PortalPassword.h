#pragma once
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/ui/InputField.h"
#include "session/PlainRequests.h"

namespace zevrin::games::campaigns {

/// The way into a closed space, beside an AddressableSceneLoader. The backend judges the password.
class PortalPassword : public session::SingleRequest {
 public:
  std::string RoomName;  // the space's scene
  std::string PassKey;   // tells the backend which password is meant
  engine::Ref<engine::SceneObject> PasswordCanvas;
  engine::Ref<engine::SceneObject> BtnEnter;
  engine::Ref<engine::SceneObject> PassIncorrect;  // stays until the next try
  std::string url;                                 // for GetConfig()
  engine::Event<> OnLoaded;                        // that has been read
  engine::Ref<engine::InputField> PasswordInput;

  void OpenCanvas();
  void CloseCanvas();
  void OpenBtnEnter() { BtnEnter->SetActive(true); }
  void CloseBtnEnter() { BtnEnter->SetActive(false); }

  /// Enters the space if what is typed is right.
  void CheckPass();
  void BtnPortalCheck() { CheckPass(); }
  void MoveToScene();

  /// Shows the button if a list of settings names the portal.
  void GetConfig() { StartRoutine(LoadConfig()); }

 protected:
  void WhenCreated() override;

 private:
  void Succeed(const engine::WebRequest& request) override;
  void Fail(const engine::WebRequest& request) override;
  engine::Routine LoadConfig();
};
BOOST_DESCRIBE_STRUCT(PortalPassword, (),
                      (RoomName, PassKey, PasswordCanvas, BtnEnter, PassIncorrect, url, OnLoaded,
                       PasswordInput, OpenCanvas, CloseCanvas, OpenBtnEnter, CloseBtnEnter,
                       CheckPass, BtnPortalCheck, MoveToScene, GetConfig))

}  // namespace zevrin::games::campaigns
