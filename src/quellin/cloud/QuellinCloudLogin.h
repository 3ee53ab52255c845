#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "quellin/cloud/CloudService.h"

namespace quellin::cloud {

/// Logs a player in to the cloud for as long as its object lives. Where a player types his
/// credentials, the text fields' events set them. A simulator is logged in by its process.
class QuellinCloudLogin : public engine::Component {
 public:
  LoginType login = LoginType::Guest;
  std::string username;  // or the identity at Steam, or a guest's unique id
  std::string password;  // or the token, ticket or code
  bool autoSignup = true;
  bool logInOnLoad = true;

  engine::Event<> OnLoggedIn;
  engine::Event<std::string> OnLoginFailed;  // what to tell the player

  void SetUsername(std::string text) { username = std::move(text); }
  void SetPassword(std::string text) { password = std::move(text); }

  /// What is wrong with the credentials, as far as that can be seen from here.
  std::vector<std::string> Validate() const;

  /// Logs in with the present credentials, unless that is done already. An earlier login with
  /// others ends. Waits and tries again when the cloud has too much to do.
  void LogIn();
  void LogOut();
  bool IsLoggedIn() const;

  /// The last login; none before the first.
  const std::optional<LoginOperation>& Operation() const { return operation_; }
  /// The cloud as this player sees it.
  const CloudService::Ptr& Services();

 protected:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void WhenQuitting() override { WhenDestroyed(); }

 private:
  LoginInfo GetLoginInfo() const;
  void WhenLoginEnded(const LoginOperation& operation);

  CloudService::Ptr services_;
  std::optional<LoginOperation> operation_;
  engine::CancelSource cancel_;  // of that login
};
BOOST_DESCRIBE_STRUCT(QuellinCloudLogin, (),
                      (login, username, password, autoSignup, logInOnLoad, OnLoggedIn,
                       OnLoginFailed, SetUsername, SetPassword, LogIn, LogOut))

}  // namespace quellin::cloud
