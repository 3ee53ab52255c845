#include "session/ZevLoginNotify.h"

#include "session/ZevForgotPassword.h"
#include "session/ZevLogin.h"
#include "ui/AppConstants.h"

namespace zevrin::session {

using engine::WebResult;
using ui::NotificationType;

void ZevLoginNotify::WhenEnabled() {
  if (zevLogin) {
    zevLogin->OnLoginFailed.Add(this, &ZevLoginNotify::OnLoginFailedListener);
    zevLogin->OnTokenReceived.Add(this, &ZevLoginNotify::OnTokenRecievedListener);
    zevLogin->OnProfileIDReceived.Add(this, &ZevLoginNotify::OnProfileReceived);
  }
  if (zevForgotPassword) {
    zevForgotPassword->OnEmailFailed.Add(this, &ZevLoginNotify::OnForgotEmailFailed);
    zevForgotPassword->OnWrongEmail.Add(this, &ZevLoginNotify::OnForgotEmailWrong);
    zevForgotPassword->OnEmailSend.Add(this, &ZevLoginNotify::OnForgotEmailSend);
  }
}

void ZevLoginNotify::WhenDisabled() {
  if (zevLogin) {
    zevLogin->OnLoginFailed.Remove(this, &ZevLoginNotify::OnLoginFailedListener);
    zevLogin->OnTokenReceived.Remove(this, &ZevLoginNotify::OnTokenRecievedListener);
    zevLogin->OnProfileIDReceived.Remove(this, &ZevLoginNotify::OnProfileReceived);
  }
  if (zevForgotPassword) {
    zevForgotPassword->OnEmailFailed.Remove(this, &ZevLoginNotify::OnForgotEmailFailed);
    zevForgotPassword->OnWrongEmail.Remove(this, &ZevLoginNotify::OnForgotEmailWrong);
    zevForgotPassword->OnEmailSend.Remove(this, &ZevLoginNotify::OnForgotEmailSend);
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

void ZevLoginNotify::SayWhyNot(WebResult result, const std::string& refusedKey) {
  if (result != WebResult::ProtocolError) return OnServerErrorListener();
  Say(NotificationType::Failed, refusedKey);
}

void ZevLoginNotify::OnProfileReceived() {
  if (std::exchange(isSigningIn_, false)) Say(NotificationType::Success, successKey);
}

void ZevLoginNotify::OnProfileErrorListener(WebResult result) {
  isSigningIn_ = false;
  SayWhyNot(result, expiredKey);
}

}  // namespace zevrin::session
