/*
 * Describes one client's connection and lets the own one report its scene. The report goes out as
 * a single component record on the connection's entity, through the bridge given at construction.
 */
#include "quellin/sync/QuellinClientConnection.h"

#include <array>

#include "quellin/sync/Impl.h"

namespace quellin::sync {

QuellinClientConnection::QuellinClientConnection(IQuellinBridge& bridge, Entity entityId,
                                                 ClientID clientId, ConnectionType type,
                                                 bool isMyConnection)
    : entityId(entityId),
      clientId(clientId),
      type(type),
      isMyConnection(isMyConnection),
      bridge_(&bridge) {}

void QuellinClientConnection::SendConnectionSceneUpdate(std::uint32_t sceneIndex) {
  // For a foreign connection this only warns and sends nothing.
  if (!isMyConnection) {
    bridge_->logger().Warning(log::Warning::ToolkitClientConnectionSceneChangeWrongOwner,
                              "Can't send connection scene update on QuellinClientConnection that "
                              "belongs to someone else.");
    return;
  }
  // The record carries the bridge's current client simulation frame.
  const auto record =
      Impl::CreateConnectionSceneUpdateInternal(sceneIndex, bridge_->ClientSimulationFrame());
  bridge_->Client()->UpdateComponents(entityId, std::array{record});
}

}  // namespace quellin::sync
