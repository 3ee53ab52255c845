#pragma once
#include <string>

namespace quellin::sync {

class QuellinSync;
struct SpawnInfo;

/// How an object leaves the network: by itself, by its entity's end or with the connection. Also
/// how a unique one comes back.
class SyncDeparture {
 public:
  explicit SyncDeparture(QuellinSync& sync) : sync_(sync) {}

  std::string uuidToBeDeRegistered;  // of its last entity

  void HandleDisabled();
  void HandleDestroyed();
  /// Its entity has ended, or that of the object that it belongs to.
  void HandleNetworkedDestruction(bool destroyedByParent);
  /// The object stays, without an entity.
  void HandleDisconnected();

  void DestroyAsDuplicate();
  /// From now on the object stands for another entity.
  void InitializeReplacedUniqueObject(const SpawnInfo& info);

  /// Switches the scene object. Networked children that are to outlive it leave it first.
  void SetActive(bool active);

 private:
  QuellinSync& sync_;
};

}  // namespace quellin::sync
