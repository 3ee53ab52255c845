/*
 * Runs the system's Apple sheet and passes what it yields to the login request that other ways of
 * signing in use, too. The sheet is made once at the start and driven every frame, and its
 * callbacks come out of that update. A credential sets the driver at ZevLogin, fills the request
 * and sends it; a failure only leaves a text to read.
 */
#include "session/account/AppleAuthentication.h"

#include "session/ZevLogin.h"

namespace zevrin::session::account {

using engine::LogInfo;

void AppleAuthentication::WhenStarted() {
  // An empty std::function throws when it is called. Without a maker sheet_ stays null, which the
  // other methods check.
  if (AppleIdSheet::Make) sheet_ = AppleIdSheet::Make();
}

void AppleAuthentication::EachFrame() {
  if (sheet_) sheet_->Update();
}

void AppleAuthentication::LoginToApple() {
  if (!sheet_) return;
  // The callbacks hold a bare `this`. The component owns the sheet, so the sheet doesn't outlive
  // what they point to.
  sheet_->SignIn([this](const AppleIdSheet::Credential& credential) { OnCredential(credential); },
                 [this](const AppleIdSheet::Failure& failure) {
                   Fail(std::to_string(failure.code) + " and domain " + failure.domain);
                 });
}

void AppleAuthentication::OnCredential(const AppleIdSheet::Credential& credential) {
  if (!credential.isAppleId) return Fail("appleIDCredential is null");
  const std::string done = "Sign-in with Apple successfully done. ";
  LogInfo(done + "userId: " + credential.userId, this);
  LogInfo(done + "email: " + credential.email, this);
  LogInfo(done + "fullName: " + credential.givenName, this);
  token_ = credential.identityToken;

  ZevLogin::instance->SetDriver(Constants::DRIVER_APPLE);
  ZevLogin::instance->SaveLoginCredentials();
  auto& request = *loginServiceApiRequest;
  request.Code = credential.authorizationCode;
  // Must be set before Send(): listeners such as ZevOton tell by the Driver whether an answer of
  // this shared request is theirs.
  request.Driver = Constants::DRIVER_APPLE;
  request.Name = credential.givenName;
  request.Email = credential.email;
  request.Id = credential.userId;
  request.SetTypeApple();
  request.Send();
}

// The details go to the log alone, and Error() gives one fixed text for every cause. token_ keeps
// the identity of an earlier success.
void AppleAuthentication::Fail(const std::string& message) {
  LogInfo("Sign-in with Apple error. Message: " + message, this);
  error_ = "Retrieving Apple Id Token failed.";
}

}  // namespace zevrin::session::account
