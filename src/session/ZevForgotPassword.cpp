/*
 * Listens to the request for a new password while enabled and turns its result into one of three
 * events: a failed request raises OnEmailFailed, an answered one raises OnEmailSend or
 * OnWrongEmail.
 */
#include "session/ZevForgotPassword.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::session {

void ZevForgotPassword::WhenEnabled() {
  LogState();
  forgotPasswordApiRequest->onError.Add(this, &ZevForgotPassword::OnError);
  forgotPasswordApiRequest->onSuccess.Add(this, &ZevForgotPassword::OnSuccess);
}

void ZevForgotPassword::WhenDisabled() {
  LogState();
  if (!forgotPasswordApiRequest) return;
  forgotPasswordApiRequest->onError.Remove(this, &ZevForgotPassword::OnError);
  forgotPasswordApiRequest->onSuccess.Remove(this, &ZevForgotPassword::OnSuccess);
}

void ZevForgotPassword::LogState() const {
  engine::LogInfo(engine::Format(" obj:{0} - OnEnable ForgotPasswordApiRequest isNull: {1}",
                                 Owner().name, !forgotPasswordApiRequest),
                  this);
}

// An answer alone doesn't mean success: data.result decides which event follows.
void ZevForgotPassword::OnSuccess(const ForgotPasswordResponse& response) {
  (response.data.result ? OnEmailSend : OnWrongEmail).Raise();
}

}  // namespace zevrin::session
