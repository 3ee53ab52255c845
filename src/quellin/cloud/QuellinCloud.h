#pragma once
#include "quellin/cloud/LoginResult.h"
#include "quellin/cloud/PlayerAccount.h"

namespace quellin::cloud {

/// The short way to log in: makes what an account needs, or shares an account that is in use. Tells
/// of all logins in this process, whoever makes them.
///
///   const auto login = QuellinCloud::LoginAsGuest();
///   co_await login.Completion();
///   if (login.IsCompletedSuccessfully()) Greet(login.Result()->DisplayName());
class QuellinCloud {
 public:
  static Signal<const PlayerAccount::Ptr&> OnLoggingIn;
  static Signal<const LoginOperationError&> OnLoggingInFailed;
  static Signal<const PlayerAccount::Ptr&> OnLoggedIn;
  static Signal<const PlayerAccount::Ptr&> OnLoggingOut;

  /// Whoever gets the account lets go of it with PlayerAccount::Dispose().
  static LoginOperation Login(LoginInfo info, engine::CancelToken cancel = {});
  /// Several guests of one process need unique ids. Without one it is "DefaultGuest".
  static LoginOperation LoginAsGuest(CloudUniqueId uniqueId = {}, engine::CancelToken cancel = {});

 private:
  static engine::Task<PlayerAccount::Ptr> LogIn(LoginInfo info, CloudUniqueId uniqueId,
                                                engine::CancelToken cancel);
};

}  // namespace quellin::cloud
