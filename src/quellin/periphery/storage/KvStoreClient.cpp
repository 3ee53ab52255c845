#include "quellin/periphery/storage/KvStoreClient.h"

#include <algorithm>

#include "engine/loop/Clock.h"

namespace quellin::periphery::storage {
namespace {

constexpr const char *kPath = "/kv", *kMethod = "POST";
constexpr double kMinBackoff = 1.05;  // seconds
constexpr double kMaxBackoff = 10;
constexpr double kNotEnabledBackoff = 5 * 60;
constexpr int kNotEnabledStatus = 423;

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
  if (Get(key) == value) return true;
  dataItemByKey_[key] = {.value = *value};
  isDirty_ = true;
  return true;
}

bool KvStoreClient::Unset(const std::string& key) {
  const auto item = dataItemByKey_.find(key);
  if (item == dataItemByKey_.end()) return false;
  item->second.isDeleted = true;
  item->second.isDirty = true;
  isDirty_ = true;
  return true;
}

std::optional<std::string> KvStoreClient::Get(const std::string& key,
                                              std::optional<std::string> defaultValue) const {
  const auto item = dataItemByKey_.find(key);
  if (item == dataItemByKey_.end() || item->second.isDeleted) return defaultValue;
  return item->second.value;
}

void KvStoreClient::WhenLoggedIn(const cloud::LoginResponse& login) {
  const bool isRenewal = std::exchange(hasLogin_, true);
  for (const auto& [key, value] : login.kvStoreState) {
    if (!CheckKey(key) || (isRenewal && IsOnItsWay(key))) continue;
    dataItemByKey_[key] = {.value = value, .isDirty = false};
  }
}

void KvStoreClient::WhenLoggedOut() {
  dataItemByKey_.clear();
  syncPoint_.clear();
  hasLogin_ = false;
}

bool KvStoreClient::IsOnItsWay(const std::string& key) const {
  const auto item = dataItemByKey_.find(key);
  return item != dataItemByKey_.end() &&
         (item->second.isDirty || std::ranges::count(syncPoint_, key) > 0);
}

bool KvStoreClient::IsBusy() const {
  return isSyncing_ ||
         (isDirty_ && !isDisposed_ && auth_->LoggedIn() && syncBackoff_ == kMinBackoff);
}

void KvStoreClient::Update() {
  if (!isDirty_ || isSyncing_ || !auth_->LoggedIn()) return;
  const double now = engine::Clock::UnscaledNow();
  if (now - lastSync_ < syncBackoff_ || auth_->GetRequestCooldown(kPath, kMethod) > 0) return;
  lastSync_ = now;
  Sync().Forget();
}

std::string KvStoreClient::TakeChanges() {
  engine::Json::List changes;
  for (auto& [key, item] : dataItemByKey_) {
    if (!std::exchange(item.isDirty, false)) continue;
    syncPoint_.push_back(key);
    changes.push_back(engine::Json::Object{
        {"key", key}, {"val", item.value}, {"op", item.isDeleted ? "del" : "set"}});
  }
  isDirty_ = false;
  return engine::WriteJson(engine::Json::Object{{"kv", std::move(changes)}});
}

engine::Task<> KvStoreClient::Sync() {
  const auto self = shared_from_this();
  cloud::Request request{.name = "KvStoreClient.Update", .method = kMethod, .basePath = kPath};
  request.body = TakeChanges();
  if (syncPoint_.empty()) co_return;
  isSyncing_ = true;
  try {
    co_await auth_->SendRequest(request);
    syncBackoff_ = kMinBackoff;
  } catch (const cloud::RequestException& refusal) {
    WhenRefused(refusal);
  } catch (const engine::Cancelled&) {
    RetryLater();
  } catch (const std::exception& failure) {
    logger_.Warning(log::Warning::RuntimeCloudGameServicesFailedKVSync, {{"exception", failure}});
    RetryLater();
  }
  syncPoint_.clear();
  isSyncing_ = false;
}

void KvStoreClient::WhenRefused(const cloud::RequestException& refusal) {
  if (refusal.errorCode == cloud::ErrorCode::TooManyRequests) return RetryLater();
  if (refusal.httpStatusCode == kNotEnabledStatus) {
    logger_.Error(log::Error::RuntimeCloudGameServicesKVNotEnabled);
    syncBackoff_ = kNotEnabledBackoff;
    return;
  }
  logger_.Warning(log::Warning::RuntimeCloudGameServicesFailedKVSync,
                  {{"Status code", refusal.httpStatusCode}});
  RetryLater();
}

void KvStoreClient::RetryLater() {
  for (const auto& key : syncPoint_) dataItemByKey_.at(key).isDirty = true;
  syncBackoff_ = std::min(2 * syncBackoff_, kMaxBackoff);
  isDirty_ = true;
}

}  // namespace quellin::periphery::storage
