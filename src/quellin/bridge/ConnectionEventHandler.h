#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/bridge/QuellinSceneLoader.h"

namespace quellin::bridge {

/// Lets a scene react when its bridge connects or disconnects: always, and by what this client
/// connects as. What it switches off or destroys does not come back.
class ConnectionEventHandler : public sync::QuellinBehaviour {
 public:
  engine::Ref<QuellinSceneLoader> loader;  // reacts to the bridge of its scene, too

  using Bridge = engine::Ref<QuellinBridge>;
  using Objects = std::vector<engine::Ref<engine::SceneObject>>;

  engine::Event<Bridge> onConnected, onClientConnected, onSimulatorConnected;
  engine::Event<Bridge, ConnectionCloseReason> onDisconnected, onClientDisconnected,
      onSimulatorDisconnected;
  Objects deactivateOnConnected, deactivateOnClientConnected, deactivateOnSimulatorConnected;
  Objects destroyOnConnected, destroyOnClientConnected, destroyOnSimulatorConnected;

  void Register(Bridge bridge);
  void Unregister(Bridge bridge);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override { Register(bridge_); }
  void WhenDisabled() override { Unregister(bridge_); }

 private:
  void OnConnected(Bridge bridge);
  void OnDisconnected(Bridge bridge, ConnectionCloseReason reason);

  Bridge bridge_;
};
BOOST_DESCRIBE_STRUCT(ConnectionEventHandler, (),
                      (loader, onConnected, onClientConnected, onSimulatorConnected, onDisconnected,
                       onClientDisconnected, onSimulatorDisconnected, deactivateOnConnected,
                       deactivateOnClientConnected, deactivateOnSimulatorConnected,
                       destroyOnConnected, destroyOnClientConnected, destroyOnSimulatorConnected))

}  // namespace quellin::bridge
