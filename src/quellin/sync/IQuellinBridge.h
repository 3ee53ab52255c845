#pragma once
#include <string>

#include "engine/scene/Scene.h"
#include "quellin/core/IClient.h"
#include "quellin/core/INetworkTime.h"
#include "quellin/sync/IEntitiesManager.h"
#include "quellin/sync/QuellinBehaviour.h"

namespace engine {
class SceneObject;
}

namespace quellin::sync {

class AuthorityManager;
class IQuellinInputManager;
class UniquenessManager;

/// The component through which the objects of a scene take part in replication, as those objects
/// see it. It has its client and managers once it has been created.
class IQuellinBridge : public QuellinBehaviour {
 public:
  /// A connection stands, and the application has not been told yet. For networked objects.
  Signal<IQuellinBridge&> OnConnectedInternal;

  virtual core::IClient* Client() const = 0;
  virtual IEntitiesManager* entitiesManager() const = 0;
  virtual AuthorityManager* authorityManager() const = 0;
  virtual UniquenessManager* uniquenessManager() const = 0;
  virtual IQuellinInputManager* inputManager() const = 0;
  virtual const Logger& logger() const = 0;

  /// Put before the names of objects that others decide over. Empty: names stay.
  virtual const std::string& NetworkPrefix() const = 0;
  /// Where objects for the entities of others appear.
  virtual engine::Scene InstantiationScene() const = 0;
  virtual bool IsSimulatorOrHost() const = 0;

  // All that follows can also be asked without a client.
  bool IsConnected() const { return Client() && Client()->IsConnected(); }
  bool IsConnecting() const { return Client() && Client()->IsConnecting(); }
  quellin::ClientID ClientID() const { return Client() ? Client()->ClientID() : ClientID::Server; }
  core::INetworkTime* NetworkTime() const { return Client() ? &Client()->NetworkTime() : nullptr; }
  double NetworkTimeAsDouble() const { return NetworkTime() ? NetworkTime()->TimeAsDouble() : 0; }
  AbsoluteSimulationFrame ClientSimulationFrame() const;
  AbsoluteSimulationFrame ClientFixedSimulationFrame() const;

  // Between entities and the objects that stand for them; none where there is no such.
  QuellinSync* GetQuellinSyncForEntity(const Entity& entity) const;
  engine::SceneObject* EntityIdToSceneObject(const Entity& entity) const;
  Entity EngineObjectToEntityId(const engine::SceneObject* object) const;
};

}  // namespace quellin::sync
