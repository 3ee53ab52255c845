#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "session/BaseAuthLabel.h"
#include "ui/GenericPanelHandlerUI.h"

namespace zevrin::session {

/// The panels by which people sign in without leaving where they are: the e-mail address first,
/// then a password that they have or a new one. There is one for the whole run, which AuthPopUpCall
/// shows from anywhere. The panels send ZevLogin's own requests, so that it finishes the session;
/// the scene closes the pop-up then.
class AuthPopUp : public ui::GenericPanelHandlerUI<BaseAuthLabel> {
 public:
  enum Place { kEmail, kPassword, kRegister, kRecover };  // in `panels`

  inline static engine::Ref<AuthPopUp> Instance;

  std::string Password;  // the last that was accepted
  engine::Ref<engine::Button> forgotPasswordButton;
  std::vector<engine::Ref<engine::Button>> returnToEmailButton;
  std::vector<engine::Ref<engine::Label>> emailTexts;
  engine::Ref<engine::SceneObject> bottomElements;  // below the panels that use it
  engine::Ref<engine::Label> tosAndPolicyText;
  std::string tosAndPolicyString;  // {0}: link to the terms of sale, {1}: to the privacy policy
  bool isShowOrHideOnAwake = false;
  bool isAwakeActive = false;

  const std::string& Email() const { return email_; }
  void SetEmail(const std::string& email);

  void SetPanel(bool isActive);  // all of it; it begins at the first step
  /// Takes another tosAndPolicyString, as when the language has changed. Of two links with "  ·  "
  /// between them only those are shown that lead somewhere.
  void ShowTerms(const std::string& format);
  void EmailResult(bool isEmailExist) { EnablePanel(isEmailExist ? kPassword : kRegister); }
  void OnSuccessfullySignedIn(const std::string& driver, const std::string& token);

 protected:
  void WhenCreated() override;
  void SetPanel(int index, bool isActive) override;

 private:
  void ReturnToEmail();
  void ForgotPasswordListener();

  std::string email_;
};
BOOST_DESCRIBE_STRUCT(AuthPopUp, (),
                      (panels, isStartWithPanel, startActiveIndex, EnablePanel, DisablePanel,
                       Password, forgotPasswordButton, returnToEmailButton, emailTexts,
                       bottomElements, tosAndPolicyText, tosAndPolicyString, isShowOrHideOnAwake,
                       isAwakeActive, ShowTerms))

/// Asks somebody to sign in, as soon as the pop-up is there.
class AuthPopUpCall : public engine::Component {
 public:
  void AuthPopUpEnableCall() { StartRoutine(ShowPopUp()); }
  void AuthPopUpDisableCall();

 private:
  engine::Routine ShowPopUp();
};
BOOST_DESCRIBE_STRUCT(AuthPopUpCall, (), (AuthPopUpEnableCall, AuthPopUpDisableCall))

}  // namespace zevrin::session
