#pragma once
#include <functional>
#include <memory>

#include "engine/core/OrderedMap.h"
#include "engine/loop/Task.h"
#include "quellin/foundation/Signal.h"
#include "quellin/sync/QuellinClientConnection.h"

namespace quellin::bridge {

class QuellinBridge;
using sync::QuellinClientConnection;
using sync::QuellinSync;

/// Who is connected to the room or world: clients and simulators, this one included.
class QuellinClientConnectionManager {
 public:
  explicit QuellinClientConnectionManager(QuellinBridge& bridge);

  Signal<QuellinClientConnection&> OnCreated, OnDestroyed;
  Signal<QuellinClientConnectionManager&> OnSynced;  // all who are there are known
  Signal<QuellinClientConnection&> OnMyClientConnection;

  // For the entities manager.

  /// The template of the object that stands for such a connection; none when there is none.
  engine::Task<engine::Ref<QuellinSync>> GetTemplate(ClientID client, ConnectionType type);
  void Add(std::shared_ptr<QuellinClientConnection> connection);
  /// False when the entity is no connection.
  bool Remove(const Entity& entity);

  // For the bridge.
  engine::Task<> CleanUp();  // the connection has ended
  void HandleGlobalQuerySynced();

 private:
  QuellinBridge& bridge_;
  engine::OrderedMap<Entity, std::shared_ptr<QuellinClientConnection>> connections_;
};

}  // namespace quellin::bridge
