#pragma once
#include <cstdint>
#include <memory>

#include "engine/core/Ref.h"
#include "quellin/foundation/ClientID.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/Entity.h"

namespace quellin::sync {

class IQuellinBridge;
class QuellinSync;
struct NetworkEntityState;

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
  std::weak_ptr<NetworkEntityState> networkEntity;  // none without an object

  QuellinSync* Sync() const;  // or none
  IQuellinBridge& QuellinBridge() const { return *bridge_; }

  /// Tells the server that this client has gone to another scene. For the own connection only.
  void SendConnectionSceneUpdate(std::uint32_t sceneIndex);

 private:
  engine::Ref<IQuellinBridge> bridge_;
};

}  // namespace quellin::sync
