#pragma once
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudFeature.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/foundation/Updater.h"

namespace quellin::periphery::storage {

/// Texts under keys that the cloud keeps with the player's account:
/// `services->Get<KvStoreClient>()`. They come with the login and go with the logout. Reading and
/// writing act on a copy here, at once; changes are sent about once a second, more seldom after
/// failures. Main thread only.
class KvStoreClient final : public cloud::CloudFeature,
                            public IUpdatable,
                            public std::enable_shared_from_this<KvStoreClient> {
 public:
  explicit KvStoreClient(std::shared_ptr<cloud::AuthClient> auth);
  ~KvStoreClient() override { Dispose(); }

  /// False without a value, or unless the key consists of ASCII letters, digits, "-" and "_".
  bool Set(const std::string& key, const std::optional<std::string>& value);
  /// False for a key that has never been set.
  bool Unset(const std::string& key);
  std::optional<std::string> Get(const std::string& key,
                                 std::optional<std::string> defaultValue = {}) const;

  /// Sends what has changed, when it is time.
  void Update() override;
  /// Whether changes wait to be sent or answered. Not once the cloud has failed to take them.
  bool IsBusy() const override;
  /// Nothing is sent after this.
  void Dispose();

 protected:
  void WhenLoggedIn(const cloud::LoginResponse& login) override;
  void WhenLoggedOut() override;
  void WhenDisposed() override { Dispose(); }

 private:
  struct DataSyncItem {
    std::string value;  // of a deleted one its last
    bool isDeleted = false;
    bool isDirty = true;  // it waits to be sent
  };

  bool CheckKey(const std::string& key);
  /// Whether it has a change that the cloud may not know yet.
  bool IsOnItsWay(const std::string& key) const;
  /// Moves what waits into the sync point, and returns the body of its request.
  std::string TakeChanges();
  engine::Task<> Sync();
  void WhenRefused(const cloud::RequestException& refusal);
  void RetryLater();

  const std::shared_ptr<cloud::AuthClient> auth_;
  const Logger logger_ = Log::GetLogger<KvStoreClient>();
  engine::OrderedMap<std::string, DataSyncItem> dataItemByKey_;
  std::vector<std::string> syncPoint_;  // the keys that are under way
  std::set<std::string> invalidKeys_;   // that have been warned of
  double lastSync_;                     // when it began
  double syncBackoff_;                  // seconds from there to the next
  bool hasLogin_ = false;
  bool isDirty_ = false;
  bool isSyncing_ = false;
  bool isDisposed_ = false;
};

}  // namespace quellin::periphery::storage
