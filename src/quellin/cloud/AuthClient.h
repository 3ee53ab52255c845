#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "quellin/cloud/LoginResult.h"
#include "quellin/cloud/PlayerAccount.h"
#include "quellin/cloud/RequestFactory.h"

namespace quellin::cloud {

/// Logs a player in to the cloud. Whatever is asked of the cloud in his name goes through here.
/// Main thread only.
class AuthClient : public std::enable_shared_from_this<AuthClient> {
 public:
  /// The unique id tells this client's guest from others of the project.
  AuthClient(std::shared_ptr<RequestFactory> requestFactory, std::string projectId,
             CloudUniqueId uniqueId);

  ~AuthClient();

  /// Logs out. Logins under way are cancelled, later ones fail.
  void Dispose();

  /// Never fails, but can be cancelled: by the token, or by Dispose(). Who logs in with credentials
  /// with which somebody else in this process does so, too, shares his login.
  engine::Task<LoginResult> Login(LoginInfo info, engine::CancelToken cancel = {});
  engine::Task<LoginResult> LoginAsGuest(engine::CancelToken cancel = {});
  void Logout();

  /// Keeps the session alive that a simulator was started with.
  engine::Task<> KeepSession(SessionToken token);

  bool LoggedIn() const { return isLoggedIn_; }
  Signal<const LoginResponse&> OnLogin;  // also when the session was renewed
  Signal<> OnLogout;

  /// Who is logged in or about to be; none else.
  const PlayerAccount::Ptr& GetPlayerAccount() const { return account_; }
  PlayerAccountId GetPlayerAccountId() const;
  SessionToken GetSessionToken() const;

  /// Asks something in the name of the player. See RequestFactory.
  engine::Task<std::string> SendRequest(Request request);
  /// The same for what concerns his account: waits until there is a connection, and fails with a
  /// PlayerAccountOperationException.
  engine::Task<std::string> SendAccountRequest(Request request, engine::CancelToken cancel);

  RequestFactory& GetRequestFactory() const { return *requestFactory_; }
  double connectTimeoutAfterSeconds = 15;

  std::weak_ptr<CloudService> services;  // that this is a part of

 private:
  struct Connection {
    LoginErrorType problem = LoginErrorType::None;
    std::string message;
  };
  using Condition = std::function<bool()>;

  engine::Task<LoginResult> LogInOrShare(LoginInfo info, engine::CancelToken cancel);
  engine::Task<LoginResult> Share(PlayerAccount::Ptr account, LoginInfo info,
                                  engine::CancelToken cancel);
  engine::Task<LoginResult> LogIn(PlayerAccount::Ptr account, LoginInfo info,
                                  engine::CancelToken cancel);
  engine::Task<LoginResult> GiveGuestId(PlayerAccount::Ptr account, LoginResult result);
  LoginResult TakeAnswer(LoginType type, const std::string& answer);
  LoginResult Fail(LoginType type, LoginErrorType error, log::Error logId,
                   const std::string& details, std::optional<log::Warning> warning = {}) const;

  /// Ends early when somebody does not want to wait any more.
  engine::Task<Connection> WaitUntilConnected(Condition isUnwanted);

  void Hold(PlayerAccount::Ptr account);
  void LetGo();
  void WhenAccountEnded();
  void WhenConnectionClosed(const std::string& reason);

  const std::shared_ptr<RequestFactory> requestFactory_;
  const std::string projectId_;
  const CloudUniqueId uniqueId_;
  const Logger logger_ = Log::GetLogger<AuthClient>();
  PlayerAccount::Ptr account_;
  bool isLoggedIn_ = false;
  bool isDisposed_ = false;
};

}  // namespace quellin::cloud
