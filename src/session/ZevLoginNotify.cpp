#include "session/ZevLoginNotify.h"

#include "session/Outcome.h"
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
    change(zevLogin->OnLoginFailed, &ZevLoginNotify::OnLoginFailedListener);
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
  if (outcome.kind != Outcome::Refused) return OnServerErrorListener();
  Say(NotificationType::Failed, refusedKey);
}

void ZevLoginNotify::OnProfileReceived() {
  if (std::exchange(isSigningIn_, false)) Say(NotificationType::Success, successKey);
}

void ZevLoginNotify::OnLoginErrorListener(WebResult result, const std::string& error) {
  SayWhyNot(Outcome::Of(result, error), failKey);
}

void ZevLoginNotify::OnRegisterErrorListener(WebResult result, const std::string& error) {
  const auto outcome = Outcome::Of(result, error);
  if (outcome.status == 400) return;  // the pop-up tells that the address is taken
  SayWhyNot(outcome, authExistsWrongKey);
}

void ZevLoginNotify::OnProfileErrorListener(WebResult result, const std::string& error) {
  isSigningIn_ = false;
  SayWhyNot(Outcome::Of(result, error), expiredKey);
}

}  // namespace zevrin::session
