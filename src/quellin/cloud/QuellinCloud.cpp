#include "quellin/cloud/QuellinCloud.h"

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudService.h"

namespace quellin::cloud {

Signal<const PlayerAccount::Ptr&> QuellinCloud::OnLoggingIn;
Signal<const LoginOperationError&> QuellinCloud::OnLoggingInFailed;
Signal<const PlayerAccount::Ptr&> QuellinCloud::OnLoggedIn;
Signal<const PlayerAccount::Ptr&> QuellinCloud::OnLoggingOut;

LoginOperation QuellinCloud::Login(LoginInfo info, engine::CancelToken cancel) {
  if (auto account = PlayerAccount::Find(info)) return Share(std::move(account));
  return LogIn(std::move(info), {}, std::move(cancel));
}

LoginOperation QuellinCloud::LoginAsGuest(CloudUniqueId uniqueId, engine::CancelToken cancel) {
  if (uniqueId.text.empty()) uniqueId = {"DefaultGuest"};
  auto info = LoginInfo::ForGuest(RuntimeSettings::Instance().projectID, uniqueId);
  if (auto account = PlayerAccount::Find(info)) return Share(std::move(account));
  return LogIn(std::move(info), std::move(uniqueId), std::move(cancel));
}

engine::Task<PlayerAccount::Ptr> QuellinCloud::Share(PlayerAccount::Ptr account) {
  account->IncrementOwnerCount();
  const auto result = co_await account->Login();
  if (!result.HasSucceeded()) throw LoginError(result);
  co_return account;
}

engine::Task<PlayerAccount::Ptr> QuellinCloud::LogIn(LoginInfo info, CloudUniqueId uniqueId,
                                                     engine::CancelToken cancel) {
  const auto services = CloudService::ForClient(std::move(uniqueId));
  const auto result = co_await services->Auth().Login(std::move(info), std::move(cancel));
  if (!result.HasSucceeded()) throw LoginError(result);
  const auto account = services->Auth().GetPlayerAccount();
  if (!account) throw engine::Cancelled();  // somebody has logged him out already
  account->ownServices_ = services;
  co_return account;
}

}  // namespace quellin::cloud
