#pragma once
#include "quellin/sync/SpawnInfo.h"

namespace quellin::sync {

/// How an object leaves the network: by itself, by its entity's end or with the connection. Also
/// how a unique one comes back.
class SyncDeparture {
 public:
  explicit SyncDeparture(QuellinSync& sync) : sync_(sync) {}

  void HandleDisabled();
  void HandleDestroyed();
  void HandleNetworkedDestruction(bool destroyedByParent);
  /// The object stays, without an entity.
  void HandleDisconnected();

  void DestroyAsDuplicate();
  /// From now on the object stands for another entity.
  void InitializeReplacedUniqueObject(const SpawnInfo& info);

 private:
  QuellinSync& sync_;
};

}  // namespace quellin::sync
