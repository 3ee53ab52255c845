#pragma once
#include "quellin/sync/SpawnInfo.h"

namespace quellin::sync {

class QuellinSyncConfig;

/// Makes the objects of a template, and takes them back.
class INetworkObjectInstantiator : public engine::Object {
 public:
  /// The new object, in the active scene; or none.
  virtual QuellinSync* Instantiate(const SpawnInfo& info) = 0;
  virtual void Destroy(QuellinSync& sync) = 0;

  /// A bridge has started: the time to make objects in advance.
  virtual void WarmUpInstantiator(IQuellinBridge&, QuellinSyncConfig&) {}
  /// An object that was given back stands for an entity again.
  virtual void OnUniqueObjectReplaced(QuellinSync&) {}
  virtual void OnApplicationQuit() {}
};

}  // namespace quellin::sync
