#include "session/ZevLoginNotify.h"

#include "session/FailedRequest.h"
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

void ZevLoginNotify::SayWhyNot(bool wasRefused, const std::string& refusedKey) {
  if (!wasRefused) return OnServerErrorListener();
  Say(NotificationType::Failed, refusedKey);
}

void ZevLoginNotify::OnProfileReceived() {
  if (std::exchange(isSigningIn_, false)) Say(NotificationType::Success, successKey);
}

void ZevLoginNotify::OnLoginErrorListener(WebResult result, const std::string& error) {
  SayWhyNot(WasRefused(result, error), failKey);
}

void ZevLoginNotify::OnRegisterErrorListener(WebResult result, const std::string& error) {
  if (StatusOfFailure(result, error) == 400) return;  // the pop-up tells that the address is taken
  SayWhyNot(WasRefused(result, error), authExistsWrongKey);
}

void ZevLoginNotify::OnProfileErrorListener(WebResult result, const std::string& error) {
  isSigningIn_ = false;
  SayWhyNot(WasRefused(result, error), expiredKey);
}

}  // namespace zevrin::session
