#include "quellin/sync/QuellinClientConnection.h"

#include <array>

#include "quellin/sync/Impl.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

QuellinClientConnection::QuellinClientConnection(IQuellinBridge& bridge, Entity entityId,
                                                 ClientID clientId, ConnectionType type,
                                                 bool isMyConnection)
    : entityId(entityId),
      clientId(clientId),
      type(type),
      isMyConnection(isMyConnection),
      bridge_(&bridge) {}

QuellinSync* QuellinClientConnection::Sync() const {
  const auto state = networkEntity.lock();
  return state ? state->sync.Get() : nullptr;
}

void QuellinClientConnection::SendConnectionSceneUpdate(std::uint32_t sceneIndex) {
  const auto record =
      Impl::CreateConnectionSceneUpdateInternal(sceneIndex, bridge_->ClientSimulationFrame());
  bridge_->Client()->UpdateComponents(entityId, std::array{record});
}

}  // namespace quellin::sync
