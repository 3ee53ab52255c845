#pragma once
#include "quellin/sync/INetworkObjectInstantiator.h"

namespace quellin::sync {

/// Makes a new object each time. One of the scene is only switched off when it is given back: it
/// may have to stand for an entity again.
class DefaultInstantiator : public INetworkObjectInstantiator {
 public:
  QuellinSync* Instantiate(const SpawnInfo& info) override;
  void Destroy(QuellinSync& sync) override;
};

}  // namespace quellin::sync
