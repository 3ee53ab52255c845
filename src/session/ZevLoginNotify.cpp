#include "session/ZevLoginNotify.h"

#include "session/Outcome.h"
#include "session/ZevConfig.h"
#include "session/ZevForgotPassword.h"
#include "session/ZevLogin.h"
#include "ui/AppConstants.h"

namespace zevrin::session {

using engine::WebResult;
using ui::NotificationType;

void ZevLoginNotify::WhenEnabled() {
  ChangeListeners([this](auto& event, auto method) { event.Add(this, method); });
}

void ZevLoginNotify::WhenDisabled() {
  ChangeListeners([this](auto& event, auto method) { event.Remove(this, method); });
}

template <class Change>
void ZevLoginNotify::ChangeListeners(Change change) {
  if (zevLogin) {
    change(zevLogin->OnTokenReceived, &ZevLoginNotify::OnTokenRecievedListener);
    change(zevLogin->OnProfileIDReceived, &ZevLoginNotify::OnProfileReceived);
  }
  if (zevForgotPassword) {
    change(zevForgotPassword->OnEmailFailed, &ZevLoginNotify::OnForgotEmailFailed);
    change(zevForgotPassword->OnWrongEmail, &ZevLoginNotify::OnForgotEmailWrong);
    change(zevForgotPassword->OnEmailSend, &ZevLoginNotify::OnForgotEmailSend);
  }
}

void ZevLoginNotify::CreateCustomNotification(NotificationType type, const std::string& key,
                                              float seconds) {
  notifications->Notify({type, key, seconds});
}

void ZevLoginNotify::Say(NotificationType type, const std::string& key) {
  CreateCustomNotification(type, key, lifetime);
}

void ZevLoginNotify::OnServerErrorListener() {
  Say(NotificationType::Failed, ui::AppConstants::ServerError);
}

void ZevLoginNotify::SayWhyNot(const Outcome& outcome, const std::string& refusedKey) {
  switch (outcome.kind) {
    case Outcome::Refused:
      return notifications->Notify(
          {NotificationType::Failed, refusedKey, lifetime, outcome.refusal.value_or("")});
    case Outcome::SignedOut:
      toldToSignIn_ = Asker();
      return Say(NotificationType::Failed, expiredKey);
    case Outcome::Later:
      if (outcome.status != 0) return Say(NotificationType::Failed, "busy");
      [[fallthrough]];
    default:
      OnServerErrorListener();
  }
}

void ZevLoginNotify::OnProfileReceived() {
  if (std::exchange(isSigningIn_, false)) Say(NotificationType::Success, successKey);
}

void ZevLoginNotify::OnLoginErrorListener() {
  const auto& request = *zevLogin->loginRequest;
  if (!request.isTyped && request.outcome().kind == Outcome::Refused) return;
  SayWhyNot(request.outcome(), failKey);
}

void ZevLoginNotify::OnRegisterErrorListener() {
  SayWhyNot(zevLogin->registerRequest->outcome(), authExistsWrongKey);
}

void ZevLoginNotify::OnProfileErrorListener(WebResult result, const std::string& error) {
  isSigningIn_ = false;
  const auto outcome = Outcome::Of(result, error);
  if (outcome.IsPassing() && ZevConfig::IsLoggedIn()) return;  // he has one
  const bool isRefused = outcome.kind == Outcome::Refused;
  if (isRefused && ZevConfig::IsLoggedIn()) {
    // Each of his requests is refused from now on.
    if (toldToSignIn_ && !toldToSignIn_->HasLeft()) return;
    toldToSignIn_ = Asker();
  }
  SayWhyNot(outcome, expiredKey);
}

}  // namespace zevrin::session
