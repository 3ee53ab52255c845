#pragma once
#include "session/SignInRequests.h"

namespace zevrin::session {

/// Says how a request for a new password went.
class ZevForgotPassword : public engine::Component {
 public:
  engine::Ref<ForgotPasswordApiRequest> forgotPasswordApiRequest;
  engine::Event<> OnEmailSend;
  engine::Event<> OnEmailFailed;
  engine::Event<> OnWrongEmail;  // nobody has that address

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void LogState() const;
  void OnSuccess(const ForgotPasswordResponse& response);
  void OnError() { OnEmailFailed.Raise(); }
};
BOOST_DESCRIBE_STRUCT(ZevForgotPassword, (),
                      (forgotPasswordApiRequest, OnEmailSend, OnEmailFailed, OnWrongEmail))

}  // namespace zevrin::session
