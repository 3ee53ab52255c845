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
/// failures. All logins to an account share that copy. Main thread only.
class KvStoreClient final : public cloud::CloudFeature,
                            public IUpdatable,
                            public std::enable_shared_from_this<KvStoreClient> {
 public:
  explicit KvStoreClient(std::shared_ptr<cloud::AuthClient> auth);
  ~KvStoreClient() override { Dispose(); }

  /// False without a value, or unless the key consists of ASCII letters, digits, "-" and "_"; and
  /// when the store is full: a login has to bring all of it.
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
  struct Store {
    engine::OrderedMap<std::string, DataSyncItem> itemByKey;
    std::vector<std::string> syncPoint;  // the keys that are under way
    bool hasLogin = false;
    bool isDirty = false;
    bool isSyncing = false;
    bool isSettled = false;  // after the logout nothing is left to send

    /// Whether it has a change that the cloud may not know yet.
    bool IsOnItsWay(const std::string& key) const;
    /// Moves what waits into the sync point, and returns the body of its request.
    std::string TakeChanges();
    std::size_t OctetsWithout(const std::string& key) const;
  };
  using StorePtr = std::shared_ptr<Store>;

  bool CheckKey(const std::string& key);
  engine::Task<> Sync(StorePtr store, std::string sessionToken);
  engine::Task<> SendLastChanges(StorePtr store, std::string sessionToken);
  void WhenRefused(Store& store, const cloud::RequestException& refusal);
  void RetryLater(Store& store);

  const std::shared_ptr<cloud::AuthClient> auth_;
  const Logger logger_ = Log::GetLogger<KvStoreClient>();
  StorePtr store_ = std::make_shared<Store>();
  std::string sessionToken_, playerId_;  // of the present login
  StorePtr leaving_;                     // whose last changes are sent after its logout
  std::string leavingId_;                // its player
  std::set<std::string> invalidKeys_;    // that have been warned of
  double lastSync_;                      // when it began
  double syncBackoff_;                   // seconds from there to the next
  bool isDisposed_ = false;
};

}  // namespace quellin::periphery::storage
