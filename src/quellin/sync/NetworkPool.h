#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/core/Ref.h"
#include "quellin/sync/INetworkObjectInstantiator.h"

namespace engine {
class SceneObject;
}

namespace quellin::sync {

/// Keeps the objects that were given back, switched off, and hands them out again.
class NetworkPool : public INetworkObjectInstantiator {
 public:
  int maxSize = 40;     // of those that wait; a pool without room throws
  int initialSize = 0;  // made when the first bridge starts

  ~NetworkPool() override { OnApplicationQuit(); }

  /// The one that was given back last, or a new one.
  QuellinSync* Instantiate(const SpawnInfo& info) override;
  /// Throws for one that waits already.
  void Destroy(QuellinSync& sync) override;
  void WarmUpInstantiator(IQuellinBridge& bridge, QuellinSyncConfig& config) override;
  void OnUniqueObjectReplaced(QuellinSync& sync) override { std::erase(idle_, &sync); }
  void OnApplicationQuit() override;

  int CountInactive() const { return static_cast<int>(idle_.size()); }

 private:
  void CheckMaxSize() const;
  static void DropWhatHangsOn(const QuellinSync& sync);
  void Park(QuellinSync& sync);
  engine::SceneObject& Container();

  std::vector<engine::Ref<QuellinSync>> idle_;
  engine::Ref<engine::SceneObject> container_;  // they hang on it
  std::string name_ = "Networked objects";
  bool isWarm_ = false;
};
BOOST_DESCRIBE_STRUCT(NetworkPool, (), (maxSize, initialSize))

}  // namespace quellin::sync
