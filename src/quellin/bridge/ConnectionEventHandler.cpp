/*
 * Passes a bridge's connect and disconnect events on to the scene, and switches off or destroys
 * listed objects on connecting. The bridge is that of the object's own scene, hooked while this is
 * enabled, or the one a loader reports between loading and unloading. The general reaction runs
 * first, then the one for the connection type.
 */
#include "quellin/bridge/ConnectionEventHandler.h"

namespace quellin::bridge {

void ConnectionEventHandler::WhenCreated() {
  bridge_ = QuellinBridge::Find(Owner().GetScene());
  if (!loader) return;
  loader->onLoaded.Add(this, &ConnectionEventHandler::Register);
  loader->onBeforeUnload.Add(this, &ConnectionEventHandler::Unregister);
}

void ConnectionEventHandler::Register(Bridge bridge) {
  if (!bridge) return;
  bridge->onConnected.Add(this, &ConnectionEventHandler::OnConnected);
  bridge->onDisconnected.Add(this, &ConnectionEventHandler::OnDisconnected);
}
void ConnectionEventHandler::Unregister(Bridge bridge) {
  if (!bridge) return;
  bridge->onConnected.Remove(this, &ConnectionEventHandler::OnConnected);
  bridge->onDisconnected.Remove(this, &ConnectionEventHandler::OnDisconnected);
}

void ConnectionEventHandler::OnConnected(Bridge bridge) {
  // The event goes first, so its handlers still find the listed objects as they were.
  const auto react = [&](auto& event, const Objects& toDeactivate, const Objects& toDestroy) {
    event.Raise(bridge);
    for (const auto& object : toDeactivate) {
      if (object) object->SetActive(false);
    }
    for (const auto& object : toDestroy) engine::Destroy(object.Get());
  };
  // Read before the handlers run: both reactions go by the same type even if a handler
  // disconnects.
  const ConnectionType type = bridge->Client()->ConnectionType();
  react(onConnected, deactivateOnConnected, destroyOnConnected);
  if (type == ConnectionType::Client) {
    react(onClientConnected, deactivateOnClientConnected, destroyOnClientConnected);
  } else if (type == ConnectionType::Simulator) {
    react(onSimulatorConnected, deactivateOnSimulatorConnected, destroyOnSimulatorConnected);
  }
}

void ConnectionEventHandler::OnDisconnected(Bridge bridge, ConnectionCloseReason reason) {
  const ConnectionType type = bridge->Client()->ConnectionType();
  onDisconnected.Raise(bridge, reason);
  if (type == ConnectionType::Client) onClientDisconnected.Raise(bridge, reason);
  if (type == ConnectionType::Simulator) onSimulatorDisconnected.Raise(bridge, reason);
}

}  // namespace quellin::bridge
