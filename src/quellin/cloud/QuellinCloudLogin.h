#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/SharedReference.h"
#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/CredentialsIssue.h"
#include "quellin/cloud/OutcomeSignal.h"

namespace quellin::cloud {

/// Logs a player in to the cloud for as long as its object lives, and until what he has saved by
/// then has arrived. Where a player types his credentials, the text fields' events set them.
///
/// A simulator has the session that its process was started with; without one it is a guest.
class QuellinCloudLogin : public engine::Component {
 public:
  using ErrorPtr = std::shared_ptr<const LoginOperationError>;

  LoginType login = LoginType::Guest;
  // Each is a text, or an asset that has it: "@settings/Password".
  engine::TextReference username;  // or the identity at Steam, or a guest's unique id
  engine::TextReference password;  // or the token, ticket or code
  bool autoSignup = true;
  bool logInOnLoad = true;
  bool logInSimulators = true;

  /// Who listens while the player is logged in, or after a login has failed, is told at once.
  OutcomeSignal<LoginOperation> OnLoggedIn{[this] { return PresentLogin(); }};
  OutcomeSignal<ErrorPtr> OnLoginFailed{[this] { return error_; }};  // no error if cancelled
  // What scenes wire under those two names.
  engine::Event<> onLoggedIn;
  engine::Event<std::string> onLoginFailed;  // what to tell the player

  /// These make an object of its own for it.
  static QuellinCloudLogin& Create(LoginType login, std::string username, std::string password,
                                   bool autoSignup, bool logInOnLoad);
  static QuellinCloudLogin& Create(std::string username, std::string password,
                                   bool autoSignup = false, bool logInOnLoad = false);
  static QuellinCloudLogin& Create(LoginType login, std::string tokenTicketOrCode = {},
                                   bool logInOnLoad = false);

  /// Makes the player a guest.
  void SetCloudUniqueId(std::string text);
  // Unless the text is empty, these also choose the way to log in that it belongs to.
  void SetUsername(std::string text) { Set(username, text, LoginType::Password); }
  void SetPassword(std::string text) { Set(password, text, LoginType::Password); }
  void SetOneTimeCode(std::string text) { Set(password, text, LoginType::OneTimeCode); }
  void SetJwtToken(std::string text) { Set(password, text, LoginType::Jwt); }
  void SetSteamTicket(std::string text) { Set(password, text, LoginType::Steam); }
  void SetEpicGamesToken(std::string text) { Set(password, text, LoginType::EpicGames); }
  void SetPlayStationToken(std::string text) { Set(password, text, LoginType::PlayStation); }
  void SetXboxToken(std::string text) { Set(password, text, LoginType::Xbox); }
  void SetNintendoToken(std::string text) { Set(password, text, LoginType::Nintendo); }
  void SetSteamIdentity(std::string text) { Set(username, text, LoginType::Steam); }

  /// What is wrong with the credentials, as far as that can be seen from here.
  CredentialsIssue Validate() const;

  /// Logs in with the present credentials, unless that is done already. An earlier login with
  /// others ends. Waits and tries again when the cloud has too much to do.
  LoginOperation LogInAsync(engine::CancelToken cancel = {});
  void LogIn() { LogInAsync(); }
  void LogOut();
  bool IsLoggedIn() const;

  /// The last login; none before the first.
  const std::optional<LoginOperation>& Operation() const { return operation_; }
  /// Of the last one that has failed.
  ErrorPtr Error() const { return error_.value_or(nullptr); }
  /// The cloud as this player sees it. The same for all logins; it ends with the component.
  const CloudService::Ptr& Services();

 protected:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void WhenQuitting() override { WhenDestroyed(); }

 private:
  void Set(engine::TextReference& credential, const std::string& text, LoginType way);
  bool IsGuest() const { return login == LoginType::Guest || login == LoginType::LegacyGuest; }
  CloudUniqueId UniqueId() const { return {IsGuest() ? username.Get() : ""}; }
  LoginInfo GetLoginInfo();
  std::optional<LoginOperation> PresentLogin() const;
  void WhenLoginEnded(const LoginOperation& operation);

  CloudService::Ptr services_;
  std::optional<LoginOperation> operation_;
  std::optional<LoginInfo> info_;  // of that login
  engine::CancelSource cancel_;    // the same
  int logins_ = 0;                 // tells it from earlier ones, of which nobody hears any more
  std::optional<ErrorPtr> error_;
};
BOOST_DESCRIBE_STRUCT(QuellinCloudLogin, (),
                      (login, username, password, autoSignup, logInOnLoad, logInSimulators,
                       SetCloudUniqueId, SetUsername, SetPassword, SetOneTimeCode, SetJwtToken,
                       SetSteamTicket, SetEpicGamesToken, SetPlayStationToken, SetXboxToken,
                       SetNintendoToken, SetSteamIdentity, LogIn, LogOut))

}  // namespace quellin::cloud
