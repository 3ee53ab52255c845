/*
 * Keeps the connections in one list in order of arrival, which the lookups search and which Add,
 * Remove and CleanUp change. Each of these three alters the list before it raises a signal, so a
 * listener that asks back sees the new state. GetMine and GetSimulator also heed the bridge's
 * toggle, while the other lookups go by the list alone.
 */
#include "quellin/bridge/QuellinClientConnectionManager.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "quellin/bridge/QuellinBridge.h"

namespace quellin::bridge {

QuellinClientConnectionManager::QuellinClientConnectionManager(QuellinBridge& bridge)
    : bridge_(bridge), logger_(bridge.logger().With<QuellinClientConnectionManager>()) {
  // WarnIfDisabled reads bridge_ and logger_, so this has to wait until both are set.
  if (bridge.ClientConnectionEntry) WarnIfDisabled("GetClientConnectionEntry has been provided");
}

void QuellinClientConnectionManager::WarnIfDisabled(std::string_view cause) const {
  if (bridge_.enableClientConnections) return;
  logger_.Warning(
      log::Warning::ToolkitClientConnectionManagerQueryError,
      TextOf(cause,
             ", however the 'Enable Client Connections' toggle is turned off. To turn "
             "it on, set the QuellinBridge.EnableClientConnections property to 'true'."),
      {{"bridge", &bridge_}});
}

// Who is there.

/// The one that came last.
template <class Test>
QuellinClientConnectionManager::Connection QuellinClientConnectionManager::Find(Test test) const {
  // The search runs from the back: with simulators A and then B in the list, GetSimulator gives B,
  // and A again once B is removed.
  const auto found = std::find_if(connections_.rbegin(), connections_.rend(), test);
  return found == connections_.rend() ? nullptr : *found;
}

QuellinClientConnectionManager::Connection QuellinClientConnectionManager::GetMine() const {
  if (!bridge_.enableClientConnections) return nullptr;
  return Find([](const Connection& each) { return each->isMyConnection; });
}
QuellinClientConnectionManager::Connection QuellinClientConnectionManager::GetSimulator() const {
  if (!bridge_.enableClientConnections) return nullptr;
  return Find([](const Connection& each) { return each->type == ConnectionType::Simulator; });
}
QuellinClientConnectionManager::Connection QuellinClientConnectionManager::Get(
    ClientID client) const {
  return Find([=](const Connection& each) { return each->clientId == client; });
}
QuellinClientConnectionManager::Connection QuellinClientConnectionManager::Get(
    const Entity& entity) const {
  return Find([&](const Connection& each) { return each->entityId == entity; });
}

QuellinClientConnectionManager::Connections QuellinClientConnectionManager::GetAll(
    std::optional<ConnectionType> type) const {
  Connections all;
  // Without a type, !type lets everybody through. The result is a list of its own, so a caller can
  // loop over it while Add and Remove change connections_.
  std::ranges::copy_if(connections_, std::back_inserter(all),
                       [=](const Connection& each) { return !type || each->type == type; });
  return all;
}
QuellinClientConnectionManager::Connections QuellinClientConnectionManager::GetOther(
    std::optional<ConnectionType> type) const {
  Connections others = GetAll(type);
  std::erase_if(others, [](const Connection& each) { return each->isMyConnection; });
  return others;
}

// Who comes and goes.

engine::Task<engine::Ref<QuellinSync>> QuellinClientConnectionManager::GetTemplate(
    ClientID client, ConnectionType type) {
  // A null from ProvideTemplate is no refusal, it falls through to the bridge's entry for the
  // type. Without an entry the result is null.
  if (ProvideTemplate) {
    if (const auto provided = ProvideTemplate(client, type)) co_return provided;
  }
  const auto& config = type == ConnectionType::Client ? bridge_.ClientConnectionEntry
                                                      : bridge_.SimulatorConnectionEntry;
  if (!config) co_return nullptr;
  co_return co_await config->objectProvider->LoadAsset(config->id);
}

// Refuses a connection whose entity or client is in the list already, and then raises nothing. If
// both are known, the error names the entity.
void QuellinClientConnectionManager::Add(Connection connection) {
  const auto& [entity, client] = std::tie(connection->entityId, connection->clientId);
  if (Get(entity) || Get(client)) {
    logger_.Error(log::Error::ToolkitClientConnectionManagerFailedToAddConnection,
                  {{"error", Get(entity) ? "EntityID already exists" : "ClientID already exists"},
                   {"entity", entity},
                   {"clientID", client}});
    return;
  }
  connections_.push_back(connection);
  // This client's own connection is announced twice, here and then by OnCreated like the others.
  if (connection->isMyConnection) OnMyClientConnection.Raise(*connection);
  OnCreated.Raise(*connection);
}

bool QuellinClientConnectionManager::Remove(const Entity& entity) {
  // This shared pointer keeps the connection alive past the erase, for the listeners of
  // OnDestroyed.
  const Connection connection = Get(entity);
  if (!connection) return false;
  std::erase(connections_, connection);
  OnDestroyed.Raise(*connection);
  return true;
}

/// The objects of the others have gone with their entities.
engine::Task<> QuellinClientConnectionManager::CleanUp() {
  // Has to come before the clear, since the list is the only place to find it. OnDestroyed is
  // raised for this one alone.
  const Connection mine = Find([](const Connection& each) { return each->isMyConnection; });
  connections_.clear();
  if (!mine) co_return;
  OnDestroyed.Raise(*mine);
  // Listeners get a frame in which the connection still has its object. The exchange then empties
  // mine->sync before the release, so that the connection no longer leads to an object that is on
  // its way out.
  co_await engine::NextFrame();
  if (const auto sync = std::exchange(mine->sync, nullptr)) sync->departure.Release();
}

}  // namespace quellin::bridge
