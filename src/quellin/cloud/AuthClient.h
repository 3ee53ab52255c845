#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "quellin/cloud/FailureKinds.h"
#include "quellin/cloud/LoginResult.h"
#include "quellin/cloud/PlayerAccount.h"
#include "quellin/cloud/RequestFactory.h"

namespace quellin::cloud {

/// Logs a player in to the cloud. Whatever is asked of the cloud in his name goes through here.
/// Main thread only.
class AuthClient : public std::enable_shared_from_this<AuthClient> {
 public:
  AuthClient(std::shared_ptr<RequestFactory> requestFactory, std::string projectId);
  ~AuthClient();

  /// Logs out. Logins under way are cancelled, later ones fail.
  void Dispose();
  bool IsDisposed() const { return isDisposed_; }
  /// Dispose() is about to come. The account that this client has logged in is offered to nobody
  /// any more; who wants it waits for its end, and logs in anew.
  void Retire();

  /// Never fails, but can be cancelled: by the token, or by Dispose(). Who logs in with credentials
  /// with which somebody else in this process does so, too, shares his login, or goes on alone when
  /// that is given up. An earlier one with other credentials that is still under way is cancelled.
  engine::Task<LoginResult> Login(LoginInfo info, engine::CancelToken cancel = {});
  engine::Task<LoginResult> LoginAsGuest(engine::CancelToken cancel = {});
  /// Ends the account for all who share it, if this client acts for it.
  void Logout();
  /// Lets go of the account, which stays with those who share it.
  void Leave();

  /// Keeps the session alive that a simulator was started with.
  engine::Task<> KeepSession(SessionToken token);

  bool LoggedIn() const { return isLoggedIn_; }
  Signal<const LoginResponse&> OnLogin;  // also when the session was renewed
  Signal<> OnLogout;
  Signal<const LoginError&> OnError;  // a login has failed, or the cloud has ended it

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
  /// Seconds until the throttle lets a request with this whole path pass.
  double GetRequestCooldown(const std::string& path, const std::string& method) const {
    return requestFactory_->throttle.RequestCooldown(path, method);
  }
  /// Logged in, and requests can go out.
  bool IsReady() const { return requestFactory_->IsReady() && isLoggedIn_; }

  double connectTimeoutAfterSeconds = 15;
  CloudUniqueId uniqueId;  // tells this client's guest from others of the project
  std::shared_ptr<const CloudUniqueId> borrowedId;  // the same, if it is from the pool

  std::weak_ptr<CloudService> services;  // that this is a part of

 private:
  friend class PlayerAccount;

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
  engine::Task<> RenewSession(PlayerAccount::Ptr account);

  LoginResult Fail(LoginType type, const LoginFailure& failure, const std::string& details,
                   std::optional<log::Warning> warning = {}) const;
  /// Tells listeners of a failure. Its account has ended by then, so that they can try again.
  void Report(const LoginResult& result) const;

  /// Waits for no longer than a connection may take.
  engine::Task<> WaitAWhile(Condition isOver) const;
  /// Ends early when somebody does not want to wait any more.
  engine::Task<Connection> WaitUntilConnected(Condition isUnwanted);

  /// Whether another login has been asked for since.
  bool IsOvertaken(const LoginInfo& info) const { return wanted_ != info; }

  bool ActsForAccount() const;  // and does not just share it
  void Hold(PlayerAccount::Ptr account);
  void TakeOver(PlayerAccount::Ptr account);  // that is logged in
  void LetGo();
  void WhenAccountEnded();
  void WhenConnectionClosed(const std::string& reason);

  const std::shared_ptr<RequestFactory> requestFactory_;
  const std::string projectId_;
  const Logger logger_ = Log::GetLogger<AuthClient>();
  PlayerAccount::Ptr account_;
  std::optional<LoginInfo> wanted_;  // of the latest login
  bool isLoggedIn_ = false;
  bool isDisposed_ = false;
};

}  // namespace quellin::cloud
