/*
 * Runs the panels on which a person types an address or a password to sign in, register or recover
 * an account. The common base joins a text field, a button and a request: a press fills the
 * request from the field and sends it, and the answer or the error frees the button again. Each
 * panel adds how the request is filled, when the text is ready and what follows. Results go on to
 * the pop-up, which keeps address and password between panels. Listeners are added when a panel is
 * enabled and removed when it is disabled, so a closed panel doesn't react to answers.
 */
#include "session/AuthLabels.h"

#include "engine/text/Format.h"
#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"
#include "session/PasswordRules.h"
#include "session/Toast.h"
#include "session/ZevLogin.h"
#include "session/ZevLoginNotify.h"
#include "ui/AppConstants.h"
#include "ui/Extensions.h"

namespace zevrin::session {

using engine::Format;
using engine::WebResult;

namespace {

// Before the answer: by then the person may have left the panel, and is signed in all the same.
void ChoosePasswordDriver() {
  if (ZevLogin::instance) ZevLogin::instance->SetDriver(Constants::DRIVER_PASSWORD);
}

}  // namespace

void AskingAuthLabel::WhenCreated() {
  engine::LogInfo("[BaseAuthLabel] " + Owner().name + " - Awake!", this);
  ui::SetSingleListener(*GetControls().button, this, &AskingAuthLabel::Send);
}

void AskingAuthLabel::WhenEnabled() {
  BaseAuthLabel::WhenEnabled();
  const auto [field, button, request] = GetControls();
  field->SetText(FirstText());
  field->OnValueChanged.Add(this, &AskingAuthLabel::UpdateButton);
  request->onSuccessRawData.Add(this, &AskingAuthLabel::StopWaiting);
  request->onError.Add(this, &AskingAuthLabel::OnError);
  // WhenDisabled() leaves isWaiting_ as it was, so a panel closed in the middle of a request would
  // otherwise come back with its button locked.
  StopWaiting();
}

/// Another way to sign in can have ended the request without a word.
void AskingAuthLabel::EachFrame() {
  if (isWaiting_ && !GetControls().request->IsBusy()) StopWaiting();
}

void AskingAuthLabel::WhenDisabled() {
  BaseAuthLabel::WhenDisabled();
  const auto [field, button, request] = GetControls();
  // Unlike in WhenEnabled(), a control may be missing by now, so each is checked before its
  // listeners are removed.
  if (field) {
    field->OnValueChanged.Remove(this, &AskingAuthLabel::UpdateButton);
    field->SetSilently("");  // a password doesn't stay behind
  }
  if (request) {
    request->onSuccessRawData.Remove(this, &AskingAuthLabel::StopWaiting);
    request->onError.Remove(this, &AskingAuthLabel::OnError);
  }
  if (loadingScreen) loadingScreen->SetActive(false);
}

void AskingAuthLabel::Send() {
  const auto [field, button, request] = GetControls();
  if (field->Text().empty()) return;
  // Must come before Send(), because the request takes its address and password from what is
  // filled in here.
  FillRequest(field->Text());
  request->Send();
  // Asks the request instead of assuming true: if Send() has already ended, there is nothing to
  // wait for.
  SetWaiting(request->IsBusy());
}

void AskingAuthLabel::OnError(WebResult result, const std::string& error) {
  StopWaiting();
  Log(Format("OnAnyRequestError error type:{0} message:{1}", ToText(result), error));
  OnFailed();
  GetControls().field->TypeAgain();
}

void AskingAuthLabel::SetWaiting(bool isWaiting) {
  isWaiting_ = isWaiting;
  if (loadingScreen) loadingScreen->SetActive(isWaiting);
  UpdateButton();
}

void AskingAuthLabel::UpdateButton() {
  const auto [field, button, request] = GetControls();
  button->interactable = !isWaiting_ && IsReady(field->Text());
}

void AskingAuthLabel::Log(const std::string& text) const {
  engine::LogInfo('[' + engine::NameOf(typeid(*this)) + "]: " + text, this);
}

void AskingAuthLabel::Accept(const std::string& password, const LoginResponse& response) {
  Log("OnRequestSuccess");
  // Kept before the branch, so that the pop-up has the password in both cases. The token is handed
  // on only if no second factor is asked for.
  authPopUp->Password = password;
  if (response.data.require_2fa) {
    // That token is good for the second factor only, and must not be kept for the next start.
    return ZevLogin::instance->SetDriver(Constants::DRIVER_PASSWORD);
  }
  authPopUp->OnSuccessfullySignedIn(Constants::DRIVER_PASSWORD, response.data.token);
}

// Before the @, unless that part is quoted, a dot may not come first, last or twice running: "a.b"
// passes, ".a" and "a..b" don't. The domain must end in a dot and at least two letters: "c.de"
// passes, "c.d" doesn't.
bool EmailAuthLabel::IsEmail(const std::string& text) {
  // Built at the first call and deliberately not destroyed, so it stays usable while the program
  // shuts down.
  static const auto* const emailPattern = new engine::Pattern(
      R"re(^(?!\.)("([^"\r\\]|\\["\r\\])*"|([-a-z0-9!#$%&'*+/=?^_`{|}~]|(?<!\.)\.)*)(?<!\.))re"
      R"re(@[a-z0-9]([\w\.-]*[a-z0-9])?\.[a-z][a-z\.]*[a-z]$)re",
      engine::Pattern::Case::Ignored);
  return !text.empty() && emailPattern->MatchesAll(text);
}

std::string EmailAuthLabel::AddressIn(const std::string& typed) {
  return engine::Trim(typed);
}

void EmailAuthLabel::WhenEnabled() {
  AskingAuthLabel::WhenEnabled();
  inputField->OnValueChanged.Add(this, &EmailAuthLabel::OnTyped);
  authExistsApiRequest->onSuccess.Add(this, &EmailAuthLabel::OnRequestSuccess);
}

void EmailAuthLabel::WhenDisabled() {
  AskingAuthLabel::WhenDisabled();
  if (inputField) inputField->OnValueChanged.Remove(this, &EmailAuthLabel::OnTyped);
  if (!authExistsApiRequest) return;
  authExistsApiRequest->onSuccess.Remove(this, &EmailAuthLabel::OnRequestSuccess);
}

void EmailAuthLabel::FillRequest(const std::string& typed) {
  if (ZevLogin::instance) ZevLogin::instance->GiveUp();
  const std::string address = AddressIn(typed);
  authPopUp->SetEmail(address);
  authExistsApiRequest->Email = address;
}

/// He has seen a slip in the address that is being asked for.
void EmailAuthLabel::OnTyped(const std::string& text) {
  // Compares trimmed addresses, so a blank typed at the end doesn't stop the request. After a real
  // change nothing is reported; EachFrame() sees that the request is idle and frees the button.
  if (authExistsApiRequest->IsBusy() && AddressIn(text) != authExistsApiRequest->Email) {
    authExistsApiRequest->ForceStop();
  }
}

void EmailAuthLabel::OnRequestSuccess(const AuthExistsResponse& response) {
  Log(Format("OnRequestSuccess response.data:{0}", *response.data));
  authPopUp->EmailResult(*response.data);
}

void EmailAuthLabel::OnFailed() {
  const auto& outcome = authExistsApiRequest->outcome();
  // A refusal with a reason gets the text that leads up to it; without a reason the failure is
  // shown as one of the server.
  ShowFailure(outcome, outcome.reason.empty() ? ui::AppConstants::ServerError : "refusedbecause");
}

void PasswordAuthLabel::WhenEnabled() {
  AskingAuthLabel::WhenEnabled();
  // The panel opens without the marks of a wrong password, whatever the last attempt left behind.
  UpdateCorrectPasswordElements(true);
  loginApiRequest->onSuccess.Add(this, &PasswordAuthLabel::OnRequestSuccess);
}

void PasswordAuthLabel::WhenDisabled() {
  AskingAuthLabel::WhenDisabled();
  UpdateCorrectPasswordElements(true);
  if (!loginApiRequest) return;
  loginApiRequest->onSuccess.Remove(this, &PasswordAuthLabel::OnRequestSuccess);
}

void PasswordAuthLabel::UpdateCorrectPasswordElements(bool isCorrect) {
  // The background and the marks are optional; those that aren't set are passed over.
  if (inputBgImage) inputBgImage->color = isCorrect ? correctColor : incorrectColor;
  for (const auto& element : incorrectElements) {
    if (element) element->SetActive(!isCorrect);
  }
}

void PasswordAuthLabel::FillRequest(const std::string& typed) {
  loginApiRequest->Email = authPopUp->Email();
  loginApiRequest->Password = typed;
  loginApiRequest->Driver = Constants::DRIVER_PASSWORD;
  ChoosePasswordDriver();
}

void PasswordAuthLabel::OnRequestSuccess(const LoginResponse& response) {
  Accept(loginApiRequest->Password, response);
  UpdateCorrectPasswordElements(true);
}

void PasswordAuthLabel::OnFailed() {
  const auto& outcome = loginApiRequest->outcome();
  // Only a refusal without a reason of its own means that the password is wrong. After a lost
  // connection, for example, the field must not be marked.
  const bool isWrong = outcome.kind == Outcome::Refused && !ZevLoginNotify::HasOwnReason(outcome);
  UpdateCorrectPasswordElements(!isWrong);
}

void RegisterPasswordAuthLabel::WhenEnabled() {
  // Reset before the base class is enabled, since that updates the button, and IsReady() reads
  // these flags and the toggle.
  isRegistered_ = mayBeRegistered_ = false;
  ppAndTosToggle->SetIsOn(false);  // everybody accepts them for himself
  AskingAuthLabel::WhenEnabled();
  apiRequest->onSuccess.Add(this, &RegisterPasswordAuthLabel::OnRequestSuccess);
}

void RegisterPasswordAuthLabel::WhenDisabled() {
  AskingAuthLabel::WhenDisabled();
  if (apiRequest) apiRequest->onSuccess.Remove(this, &RegisterPasswordAuthLabel::OnRequestSuccess);
}

void RegisterPasswordAuthLabel::EachFrame() {
  AskingAuthLabel::EachFrame();
  const auto colorOf = [this](bool isMet) { return isMet ? promptFillColor : promptEmptyColor; };
  const PasswordRules rules(inputField->Text());
  promptEightChars->SetColor(colorOf(rules.IsAtLeast8Chars));
  promptUppLowCase->SetColor(colorOf(rules.IsUppercaseAndLowercase));
  promptLatinChars->SetColor(colorOf(rules.IsLatinLettersOnly));
  promptNumChars->SetColor(colorOf(rules.IsAtLeastOneNumeral));
  // This label doesn't listen to the toggle, so a change of it reaches the button through this
  // call in each frame.
  UpdateButton();
}

bool RegisterPasswordAuthLabel::IsReady(const std::string& typed) const {
  // A world without terms doesn't ask.
  const bool isAccepted = ppAndTosToggle->IsOn() || !ppAndTosToggle->IsActiveAndEnabled();
  // Once registered, the button stays locked until the panel is enabled anew.
  return !isRegistered_ && isAccepted && PasswordRules(typed).IsAllConditionsFulfilled();
}

void RegisterPasswordAuthLabel::FillRequest(const std::string& typed) {
  apiRequest->Email = authPopUp->Email();
  apiRequest->Password = typed;
  ChoosePasswordDriver();
}

void RegisterPasswordAuthLabel::OnRequestSuccess(const LoginResponse& response) {
  isRegistered_ = true;
  UpdateButton();  // now: one more press would end the sign-in that follows
  Accept(apiRequest->Password, response);
}

/// The account that is in his way then is his own.
void RegisterPasswordAuthLabel::OnFailed() {
  // A failure that isn't a refusal leaves open whether the account was made. If the connection
  // breaks at the first attempt and the second is refused, the account probably exists, so the
  // password panel opens. A refusal at the first attempt changes nothing here.
  if (apiRequest->outcome().kind != Outcome::Refused) {
    mayBeRegistered_ = true;
  } else if (mayBeRegistered_) {
    authPopUp->EnablePanel(AuthPopUp::kPassword);
  }
}

void PasswordRecoverAuthLabel::WhenEnabled() {
  sentTo_.clear();
  AskingAuthLabel::WhenEnabled();
  apiRequest->onSuccess.Add(this, &PasswordRecoverAuthLabel::OnRequestSuccess);
}

void PasswordRecoverAuthLabel::WhenDisabled() {
  AskingAuthLabel::WhenDisabled();
  if (apiRequest) apiRequest->onSuccess.Remove(this, &PasswordRecoverAuthLabel::OnRequestSuccess);
}

void PasswordRecoverAuthLabel::OnRequestSuccess(const ForgotPasswordResponse& response) {
  Log(Format("OnRequestSuccess response.data.result:{0}", response.data.result));
  // The request can succeed and still say false. Then no address is noted as sent to, and the
  // person can type again.
  if (!response.data.result) return inputField->TypeAgain();
  sentTo_ = apiRequest->Email;
  UpdateButton();
}

void PasswordRevealHelper::Reveal(bool isReveal) {
  // The two images are opposites: imageOn shows while the text is hidden, imageOff while it can be
  // read. Refresh() comes after the change of content, so that text already typed is shown in the
  // new way.
  isRevealed_ = isReveal;
  TMPinputField->content =
      isReveal ? engine::InputContent::Standard : engine::InputContent::Password;
  TMPinputField->Refresh();
  imageOn->SetActive(!isReveal);
  imageOff->SetActive(isReveal);
}

}  // namespace zevrin::session
