#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "session/AuthPopUp.h"
#include "session/SignInRequests.h"

// The four panels of the AuthPopUp, and their small parts.

namespace zevrin::session {

/// What they have in common: one field, and one button that sends what has been typed there.
class AskingAuthLabel : public BaseAuthLabel {
 public:
  engine::Ref<AuthPopUp> authPopUp;

 protected:
  struct Controls {
    engine::Ref<engine::InputField> field;
    engine::Ref<engine::Button> button;
    engine::Ref<RequestSender> request;
  };
  virtual Controls GetControls() const = 0;
  /// Whether the button can be used, as long as no answer is awaited.
  virtual bool IsReady(const std::string& /*typed*/) const { return true; }
  /// What stands in the field at first.
  virtual std::string FirstText() const { return ""; }
  virtual void FillRequest(const std::string& typed) = 0;
  virtual void OnFailed() {}

  void UpdateButton();
  void Log(const std::string& text) const;
  /// Hands a password that the backend has accepted to the pop-up.
  void Accept(const std::string& password, const LoginResponse& response);

  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void Send();
  void OnError(engine::WebResult result, const std::string& error);
  void StopWaiting() { SetWaiting(false); }
  void SetWaiting(bool isWaiting);

  bool isWaiting_ = false;
};
BOOST_DESCRIBE_STRUCT(AskingAuthLabel, (BaseAuthLabel), (authPopUp))

/// Asks whether there is an account for an e-mail address.
class EmailAuthLabel : public AskingAuthLabel {
 public:
  engine::Ref<engine::InputField> inputField;
  engine::Ref<engine::Button> nextButton;
  engine::Ref<AuthExistsApiRequest> authExistsApiRequest;

  static bool IsEmail(const std::string& text);
  /// Without the blanks around it: phones write one behind a word.
  static std::string AddressIn(const std::string& typed);

 protected:
  Controls GetControls() const override { return {inputField, nextButton, authExistsApiRequest}; }
  bool IsReady(const std::string& typed) const override { return IsEmail(AddressIn(typed)); }
  std::string FirstText() const override { return authPopUp->Email(); }
  void FillRequest(const std::string& typed) override;
  void OnFailed() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnTyped(const std::string& text);
  void OnRequestSuccess(const AuthExistsResponse& response);
};
BOOST_DESCRIBE_STRUCT(EmailAuthLabel, (AskingAuthLabel),
                      (inputField, nextButton, authExistsApiRequest))

/// Signs in with the account's password.
class PasswordAuthLabel : public AskingAuthLabel {
 public:
  engine::Ref<engine::InputField> passwordField;
  engine::Ref<engine::Button> loginButton;
  engine::Ref<LoginApiRequest> loginApiRequest;
  engine::Ref<engine::Image> inputBgImage;
  engine::Color correctColor, incorrectColor;
  std::vector<engine::Ref<engine::SceneObject>> incorrectElements;  // seen after a wrong one

  void UpdateCorrectPasswordElements(bool isCorrect);

 protected:
  Controls GetControls() const override { return {passwordField, loginButton, loginApiRequest}; }
  void FillRequest(const std::string& typed) override;
  void OnFailed() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnRequestSuccess(const LoginResponse& response);
};
BOOST_DESCRIBE_STRUCT(PasswordAuthLabel, (AskingAuthLabel),
                      (passwordField, loginButton, loginApiRequest, inputBgImage, correctColor,
                       incorrectColor, incorrectElements, UpdateCorrectPasswordElements))

/// A line that names one of the PasswordRules, and shows by its colour whether it is met.
class PasswordPromptUI : public engine::Component {
 public:
  engine::Ref<engine::Image> image;
  engine::Ref<engine::Label> textComponent;

  void SetColor(engine::Color color) { image->color = textComponent->color = color; }
};
BOOST_DESCRIBE_STRUCT(PasswordPromptUI, (), (image, textComponent, SetColor))

/// Makes an account for whoever has chosen a password by the rules and accepted the terms.
class RegisterPasswordAuthLabel : public AskingAuthLabel {
 public:
  engine::Ref<engine::InputField> inputField;
  engine::Ref<engine::Button> nextButton;
  engine::Ref<RegisterApiRequest> apiRequest;
  engine::Ref<engine::Toggle> ppAndTosToggle;
  engine::Ref<PasswordPromptUI> promptEightChars, promptUppLowCase, promptLatinChars,
      promptNumChars;
  engine::Color promptFillColor, promptEmptyColor;

 protected:
  Controls GetControls() const override { return {inputField, nextButton, apiRequest}; }
  bool IsReady(const std::string& typed) const override;
  void FillRequest(const std::string& typed) override;
  void OnFailed() override;
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void OnRequestSuccess(const LoginResponse& response);

  bool isRegistered_ = false;
  bool mayBeRegistered_ = false;  // an answer got lost
};
BOOST_DESCRIBE_STRUCT(RegisterPasswordAuthLabel, (AskingAuthLabel),
                      (inputField, nextButton, apiRequest, ppAndTosToggle, promptEightChars,
                       promptUppLowCase, promptLatinChars, promptNumChars, promptFillColor,
                       promptEmptyColor))

/// Asks for a mail that leads to a new password. Whoever wants another one for the same address
/// comes to the panel anew.
class PasswordRecoverAuthLabel : public AskingAuthLabel {
 public:
  engine::Ref<engine::InputField> inputField;
  engine::Ref<engine::Button> sendButton;
  engine::Ref<ForgotPasswordApiRequest> apiRequest;

 protected:
  Controls GetControls() const override { return {inputField, sendButton, apiRequest}; }
  std::string FirstText() const override { return authPopUp->Email(); }
  bool IsReady(const std::string& typed) const override {
    return EmailAuthLabel::AddressIn(typed) != sentTo_;
  }
  void FillRequest(const std::string& typed) override {
    apiRequest->Email = EmailAuthLabel::AddressIn(typed);
  }
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnRequestSuccess(const ForgotPasswordResponse& response);

  std::string sentTo_;
};
BOOST_DESCRIBE_STRUCT(PasswordRecoverAuthLabel, (AskingAuthLabel),
                      (inputField, sendButton, apiRequest))

/// Lets somebody see the password that he types.
class PasswordRevealHelper : public engine::Component {
 public:
  engine::Ref<engine::InputField> TMPinputField;
  engine::Ref<engine::SceneObject> imageOn, imageOff;  // seen while it is hidden, and while not

  void Reveal(bool isReveal);
  void ChangeReveal() { Reveal(!isRevealed_); }

 protected:
  void WhenEnabled() override { Reveal(false); }

 private:
  bool isRevealed_ = false;
};
BOOST_DESCRIBE_STRUCT(PasswordRevealHelper, (),
                      (TMPinputField, imageOn, imageOff, Reveal, ChangeReveal))

}  // namespace zevrin::session
