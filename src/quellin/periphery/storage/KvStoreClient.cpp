/*
 * Keeps the texts of a player's account in a local store and sends what has changed in batches.
 * Set and Unset mark an item and its store dirty; Update starts a Sync when backoff and cooldown
 * allow. TakeChanges then moves the dirty keys into the sync point, from which RetryLater marks
 * them dirty again after a failure. A login swaps in the store shared by the account and merges
 * into it, and a logout leaves the old store to SendLastChanges.
 */
#include "quellin/periphery/storage/KvStoreClient.h"

#include <algorithm>

#include "engine/loop/Clock.h"

namespace quellin::periphery::storage {
namespace {

constexpr const char *kPath = "/kv", *kMethod = "POST";
constexpr double kMinBackoff = 1.05;  // seconds
constexpr double kMaxBackoff = 10;
constexpr double kNotEnabledBackoff = 5 * 60;
constexpr double kLateAnswer = 2;
constexpr int kNotEnabledStatus = 423;
constexpr std::size_t kMostOctets = 900'000;

bool IsKeyCharacter(char c) {
  return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-' ||
         c == '_';
}

}  // namespace

KvStoreClient::KvStoreClient(std::shared_ptr<cloud::AuthClient> auth)
    : auth_(std::move(auth)), lastSync_(engine::Clock::UnscaledNow()), syncBackoff_(kMinBackoff) {
  Updater::RegisterForUpdate(this);
}

void KvStoreClient::Dispose() {
  if (!std::exchange(isDisposed_, true)) Updater::DeregisterForUpdate(this);
}

bool KvStoreClient::CheckKey(const std::string& key) {
  if (std::ranges::all_of(key, IsKeyCharacter)) return !key.empty();
  if (invalidKeys_.insert(key).second) {
    logger_.Warning(log::Warning::RuntimeCloudGameServicesInvalidKey, {{"key", key}});
  }
  return false;
}

bool KvStoreClient::Set(const std::string& key, const std::optional<std::string>& value) {
  if (!CheckKey(key) || !value) return false;
  // An unchanged text is not sent again. A deleted key reads as no value, so setting its former
  // text anew still goes on to write it.
  if (Get(key) == value) return true;
  if (store_->OctetsWithout(key) + value->size() > kMostOctets) {
    logger_.Warning(log::Warning::RuntimeCloudGameServicesFailedKVSync,
                    "The store has no room for so long a text.", {{"key", key}});
    return false;
  }
  store_->itemByKey[key] = {.value = *value};
  store_->isDirty = true;
  return true;
}

bool KvStoreClient::Unset(const std::string& key) {
  const auto item = store_->itemByKey.find(key);
  if (item == store_->itemByKey.end()) return false;
  // The item stays, marked as deleted, because TakeChanges needs it to tell the cloud and
  // RetryLater looks it up with at().
  item->second.isDeleted = true;
  item->second.isDirty = true;
  store_->isDirty = true;
  return true;
}

std::optional<std::string> KvStoreClient::Get(const std::string& key,
                                              std::optional<std::string> defaultValue) const {
  const auto item = store_->itemByKey.find(key);
  if (item == store_->itemByKey.end() || item->second.isDeleted) return defaultValue;
  return item->second.value;
}

std::size_t KvStoreClient::Store::OctetsWithout(const std::string& key) const {
  std::size_t octets = 0;
  for (const auto& [each, item] : itemByKey) {
    if (each != key && !item.isDeleted) octets += each.size() + item.value.size();
  }
  return octets;
}

void KvStoreClient::WhenLoggedIn(const cloud::LoginResponse& login) {
  const auto account = auth_->GetPlayerAccount();
  if (!account) return;  // whoever heard of the login first has logged out
  sessionToken_ = account->GetSessionToken().text;
  playerId_ = account->Id().text;
  const StorePtr before = std::exchange(store_, account->Common<Store>());
  const bool isHere = before == store_;
  // True when a login has filled this store before. The state of the present login is then taken
  // only if the store was already in use here, and keys with unsent or unanswered changes keep
  // their local text.
  const bool isRenewal = std::exchange(store_->hasLogin, true);
  // What another login to the account has brought may have changed since.
  if (isHere || !isRenewal) {
    for (const auto& [key, value] : login.kvStoreState) {
      if (!CheckKey(key) || (isRenewal && store_->IsOnItsWay(key))) continue;
      store_->itemByKey[key] = {.value = value, .isDirty = false};
    }
  }
  if (isHere) return;
  if (leaving_ && leavingId_ == playerId_) {
    // The same player is back before the changes of the last logout are sure to be in the login's
    // answer, so they are laid over it. They are copied as not dirty, as SendLastChanges sees to
    // sending them.
    for (auto [key, item] : leaving_->itemByKey) {
      if (!leaving_->IsOnItsWay(key)) continue;
      item.isDirty = false;
      store_->itemByKey[key] = item;
    }
  }
  // What was set before this login joins where the account has no entry: with "a" and "b" set
  // before and "b" in the account, "a" is added and the account's "b" stays.
  for (const auto& [key, item] : before->itemByKey) {
    if (store_->itemByKey.find(key) == store_->itemByKey.end()) store_->itemByKey[key] = item;
  }
  store_->isDirty |= before->isDirty;
}

void KvStoreClient::WhenLoggedOut() {
  const StorePtr left = std::exchange(store_, std::make_shared<Store>());
  if (left->isDirty || left->isSyncing) {
    leavingId_ = playerId_;
    left->isSettled = false;  // it may be, for another login that has left before
    SendLastChanges(leaving_ = left, sessionToken_).Forget();
  }
}

bool KvStoreClient::Store::IsOnItsWay(const std::string& key) const {
  const auto item = itemByKey.find(key);
  return item != itemByKey.end() &&
         (item->second.isDirty || std::ranges::count(syncPoint, key) > 0);
}

bool KvStoreClient::IsBusy() const {
  if ((leaving_ && !leaving_->isSettled) || store_->isSyncing) return true;
  // After a failure the backoff exceeds its minimum and waiting changes no longer count as busy,
  // so a caller that waits for idleness is not held up by retries. The exact comparison works
  // because success assigns the constant itself.
  return store_->isDirty && !isDisposed_ && auth_->LoggedIn() && syncBackoff_ == kMinBackoff;
}

void KvStoreClient::Update() {
  if (!store_->isDirty || store_->isSyncing || !auth_->LoggedIn()) return;
  const double now = engine::Clock::UnscaledNow();
  if (now - lastSync_ < syncBackoff_ || auth_->GetRequestCooldown(kPath, kMethod) > 0) return;
  lastSync_ = now;
  Sync(store_, sessionToken_).Forget();
}

std::string KvStoreClient::Store::TakeChanges() {
  engine::Json::List changes;
  for (auto& [key, item] : itemByKey) {
    // Cleared before the request goes out, so that a Set during it marks the item dirty again and
    // a later round sends the newer text.
    if (!std::exchange(item.isDirty, false)) continue;
    syncPoint.push_back(key);
    changes.push_back(engine::Json::Object{
        {"key", key}, {"val", item.value}, {"op", item.isDeleted ? "del" : "set"}});
  }
  isDirty = false;
  return engine::WriteJson(engine::Json::Object{{"kv", std::move(changes)}});
}

engine::Task<> KvStoreClient::Sync(StorePtr store, std::string sessionToken) {
  const auto self = shared_from_this();
  cloud::Request request{.name = "KvStoreClient.Update",
                         .method = kMethod,
                         .basePath = kPath,
                         .sessionToken = sessionToken,
                         .canRepeat = true};
  request.body = store->TakeChanges();
  request.bypassesSocket = store != store_;
  if (store->syncPoint.empty()) co_return;
  store->isSyncing = true;
  try {
    co_await auth_->GetRequestFactory().SendRequest(request);
    syncBackoff_ = kMinBackoff;
  } catch (const cloud::RequestException& refusal) {
    WhenRefused(*store, refusal);
  } catch (const engine::Cancelled&) {
    RetryLater(*store);
  } catch (const std::exception& failure) {
    logger_.Warning(log::Warning::RuntimeCloudGameServicesFailedKVSync, {{"exception", failure}});
    RetryLater(*store);
  }
  // A store that has been logged out keeps its sync point: IsOnItsWay goes on reporting its keys,
  // which lets WhenLoggedIn lay them over a login that was answered too early.
  if (store == store_) store->syncPoint.clear();
  store->isSyncing = false;
}

/// After the logout, once.
engine::Task<> KvStoreClient::SendLastChanges(StorePtr store, std::string sessionToken) {
  const auto self = shared_from_this();
  // The request under way has to end first: if it fails, RetryLater makes the store dirty, and the
  // request below carries its changes as well.
  if (store->isSyncing) co_await engine::Until([store] { return !store->isSyncing; });
  if (store->isDirty) {
    co_await auth_->GetRequestFactory().WaitForCooldown(kPath, kMethod);
    co_await Sync(store, sessionToken);
  }
  // Set before the delay, so that IsBusy does not report the extra two seconds.
  store->isSettled = true;
  // A login that was answered before these changes arrived may still be on its way here.
  co_await engine::RealDelay(kLateAnswer);
  if (leaving_ == store) leaving_ = nullptr;
}

void KvStoreClient::WhenRefused(Store& store, const cloud::RequestException& refusal) {
  if (refusal.errorCode == cloud::ErrorCode::TooManyRequests) return RetryLater(store);
  if (refusal.httpStatusCode == kNotEnabledStatus) {
    logger_.Error(log::Error::RuntimeCloudGameServicesKVNotEnabled);
    // The refused changes are not marked dirty again, so they are not resent; a newer change waits
    // until five minutes after this sync began.
    syncBackoff_ = kNotEnabledBackoff;
    return;
  }
  logger_.Warning(log::Warning::RuntimeCloudGameServicesFailedKVSync,
                  {{"Status code", refusal.httpStatusCode}});
  RetryLater(store);
}

void KvStoreClient::RetryLater(Store& store) {
  for (const auto& key : store.syncPoint) store.itemByKey.at(key).isDirty = true;
  // Repeated failures stretch the wait from 1.05 seconds to 2.1, 4.2, 8.4 and then 10.
  syncBackoff_ = std::min(2 * syncBackoff_, kMaxBackoff);
  store.isDirty = true;
}

}  // namespace quellin::periphery::storage
