#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/loop/Task.h"
#include "quellin/foundation/Signal.h"
#include "quellin/sync/QuellinClientConnection.h"

namespace quellin::bridge {

class QuellinBridge;
using sync::QuellinClientConnection;
using sync::QuellinSync;

/// Who is connected to the room or world: clients and simulators, this one included. Knows nobody
/// while the bridge's `enableClientConnections` is off.
///
///   auto& connections = *bridge.ClientConnections();
///   connections.SendMessage(connections.GetOther(), &Guest::Greet,
///                           MessageTarget::StateAuthorityOnly, "Hello");
class QuellinClientConnectionManager {
 public:
  explicit QuellinClientConnectionManager(QuellinBridge& bridge);

  /// Chooses the template of the object that stands for such a connection. Where it gives none, the
  /// bridge's settings say which.
  std::function<engine::Ref<QuellinSync>(ClientID, ConnectionType)> ProvideTemplate;

  Signal<QuellinClientConnection&> OnCreated, OnDestroyed;
  Signal<QuellinClientConnectionManager&> OnSynced;  // all who are there are known
  Signal<QuellinClientConnection&> OnMyClientConnection;

  // None where there is no such.
  using Connection = std::shared_ptr<QuellinClientConnection>;
  Connection GetMine() const;
  Connection GetSimulator() const;
  Connection Get(ClientID client) const;
  Connection Get(const Entity& entity) const;

  // Everybody, or all but this client, in order of arrival. Of one type where one is given.
  using Connections = std::vector<Connection>;
  Connections GetAll(std::optional<ConnectionType> type = {}) const;
  Connections GetOther(std::optional<ConnectionType> type = {}) const;

  /// Calls a method at the object of each of these. False when that fails for any of them.
  template <class Method, class Target, class... Arguments>
  bool SendMessage(const Connections& receivers, Method method, const Target& target,
                   const Arguments&... arguments) const {
    WarnIfDisabled("Trying to call SendMessage on ClientConnection");
    bool isSentToAll = true;
    for (const auto& receiver : receivers) {
      isSentToAll &= receiver && receiver->SendClientMessage(method, target, arguments...);
    }
    return isSentToAll;
  }

  // For the entities manager.

  engine::Task<engine::Ref<QuellinSync>> GetTemplate(ClientID client, ConnectionType type);
  void Add(Connection connection);
  /// False when the entity is no connection.
  bool Remove(const Entity& entity);

  // For the bridge.
  engine::Task<> CleanUp();  // the connection has ended
  void HandleGlobalQuerySynced() { OnSynced.Raise(*this); }

 private:
  template <class Test>
  Connection Find(Test test) const;
  void WarnIfDisabled(std::string_view cause) const;

  QuellinBridge& bridge_;
  const Logger logger_;
  Connections connections_;
};

}  // namespace quellin::bridge
