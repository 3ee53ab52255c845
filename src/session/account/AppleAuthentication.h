#pragma once
#include <functional>
#include <memory>

#include "session/SignInRequests.h"

namespace zevrin::session::account {

/// The system's own sheet for signing in with an Apple ID.
class AppleIdSheet {
 public:
  struct Credential {
    bool isAppleId = true;  // otherwise it says nothing
    std::string userId, email, givenName;
    std::string identityToken, authorizationCode;
  };
  struct Failure {
    int code = 0;
    std::string domain;
  };

  /// A platform that has such a sheet sets this. A desktop has none.
  inline static std::function<std::unique_ptr<AppleIdSheet>()> Make;

  virtual ~AppleIdSheet() = default;

  /// Asks for the e-mail address and the name, too. One of the two is called, by a later Update().
  virtual void SignIn(std::function<void(const Credential&)> onCredential,
                      std::function<void(const Failure&)> onFailure) = 0;
  virtual void Update() = 0;
};

/// Signs in by that sheet, where there is one.
class AppleAuthentication : public engine::Component {
 public:
  engine::Ref<LoginServiceApiRequest> loginServiceApiRequest;  // that of ZevLogin

  void LoginToApple();
  const std::string& Token() const { return token_; }  // of the last identity
  const std::string& Error() const { return error_; }  // the last failure

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void OnCredential(const AppleIdSheet::Credential& credential);
  void Fail(const std::string& message);

  std::unique_ptr<AppleIdSheet> sheet_;
  std::string token_, error_;
};
BOOST_DESCRIBE_STRUCT(AppleAuthentication, (), (loginServiceApiRequest, LoginToApple))

}  // namespace zevrin::session::account
