#include "quellin/cloud/QuellinCloud.h"

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudService.h"

namespace quellin::cloud {

Signal<const PlayerAccount::Ptr&> QuellinCloud::OnLoggingIn;
Signal<const LoginOperationError&> QuellinCloud::OnLoggingInFailed;
Signal<const PlayerAccount::Ptr&> QuellinCloud::OnLoggedIn;
Signal<const PlayerAccount::Ptr&> QuellinCloud::OnLoggingOut;

LoginOperation QuellinCloud::Login(LoginInfo info, engine::CancelToken cancel) {
  return LogIn(std::move(info), {}, std::move(cancel));
}

LoginOperation QuellinCloud::LoginAsGuest(CloudUniqueId uniqueId, engine::CancelToken cancel) {
  if (uniqueId.text.empty()) uniqueId = {"DefaultGuest"};
  auto info = LoginInfo::ForGuest(RuntimeSettings::Instance().projectID, uniqueId);
  return LogIn(std::move(info), std::move(uniqueId), std::move(cancel));
}

engine::Task<PlayerAccount::Ptr> QuellinCloud::LogIn(LoginInfo info, CloudUniqueId uniqueId,
                                                     engine::CancelToken cancel) {
  const auto known = PlayerAccount::Find(info);
  if (known && known->IsLoggedIn()) {
    known->IncrementOwnerCount();
    co_return known;
  }
  const auto services = CloudService::ForClient(std::move(uniqueId));
  const auto result = co_await services->Auth().Login(std::move(info), std::move(cancel));
  if (!result.HasSucceeded()) throw LoginError(result);
  const auto account = services->Auth().GetPlayerAccount();
  if (!account) throw engine::Cancelled();  // somebody has logged him out already
  if (account->Services() == services) {
    account->ownServices_ = services;
  } else {
    account->IncrementOwnerCount();  // these services let go of it now
  }
  co_return account;
}

}  // namespace quellin::cloud
