#pragma once

namespace quellin::sync {

class INetworkObjectProvider;
class IQuellinBridge;
class QuellinSync;
class QuellinSyncConfig;
struct SpawnInfo;

/// Makes the objects of a template, and takes them back.
class INetworkObjectInstantiator {
 public:
  virtual ~INetworkObjectInstantiator() = default;

  /// The new object, or none.
  virtual QuellinSync* Instantiate(const SpawnInfo& info) = 0;
  virtual void Destroy(QuellinSync& sync) = 0;

  /// A bridge has started: the time to make objects in advance.
  virtual void WarmUpInstantiator(IQuellinBridge&, QuellinSyncConfig&, INetworkObjectProvider&) {}
  /// An object that was given back stands for an entity again.
  virtual void OnUniqueObjectReplaced(QuellinSync&) {}
  virtual void OnApplicationQuit() {}
};

}  // namespace quellin::sync
