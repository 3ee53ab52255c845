#pragma once
#include <cstdint>

#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

/// A client or simulator in the same room or world, this one included. It may have a networked
/// object that stands for it in the scene.
class QuellinClientConnection {
 public:
  QuellinClientConnection(IQuellinBridge& bridge, Entity entityId, ClientID clientId,
                          ConnectionType type, bool isMyConnection);

  const Entity entityId;
  const ClientID clientId;
  const ConnectionType type;
  const bool isMyConnection;
  engine::Ref<QuellinSync> sync;  // its object, if any

  /// Calls a method of its object's scripts, see CommandsHandler. False without an object.
  template <class Method, class Target, class... Arguments>
  bool SendClientMessage(Method method, const Target& target, const Arguments&... arguments) const {
    return sync && sync->commands.SendCommand(method, target, arguments...);
  }

  /// Tells the server that this client has gone to another scene. For the own connection only.
  void SendConnectionSceneUpdate(std::uint32_t sceneIndex);

 private:
  engine::Ref<IQuellinBridge> bridge_;
};

}  // namespace quellin::sync
