#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "session/PlainRequests.h"

namespace zevrin::games::quests {

/// Asks a partner whether an e-mail address is invited to his event.
class ZevQuarrowAccessRequest : public session::SingleRequest {
 public:
  engine::Ref<engine::Button> nextButton;      // usable while what is typed is an address
  engine::Ref<engine::InputField> inputField;  // begins with that of who is signed in
  std::string Email;                           // the one to ask about
  engine::Event<> OnErrorStart;                // the event hasn't begun
  engine::Event<> OnErrorIvite;                // any other refusal; not when he can't be reached
  engine::Event<> OnSuccess;

  void GetAccess();
  /// An address that is typed becomes the one by which the partner's rewards go. Before it is one,
  /// they go by that of the account.
  void EmailValueChange(const std::string& text);

 protected:
  void WhenEnabled() override;

 private:
  bool IsHis(const std::string& address) const;
  void Succeed(const engine::WebRequest& request) override;
  void Fail(const engine::WebRequest& request) override;
};
BOOST_DESCRIBE_STRUCT(ZevQuarrowAccessRequest, (),
                      (nextButton, inputField, Email, OnErrorStart, OnErrorIvite, OnSuccess,
                       GetAccess, EmailValueChange))

}  // namespace zevrin::games::quests
