#include "quellin/bridge/QuellinClientConnectionManager.h"

#include "quellin/bridge/QuellinBridge.h"

namespace quellin::bridge {

QuellinClientConnectionManager::QuellinClientConnectionManager(QuellinBridge& bridge)
    : bridge_(bridge) {}

engine::Task<engine::Ref<QuellinSync>> QuellinClientConnectionManager::GetTemplate(
    ClientID, ConnectionType type) {
  const auto& config = type == ConnectionType::Client ? bridge_.ClientConnectionEntry
                                                      : bridge_.SimulatorConnectionEntry;
  if (!config) co_return nullptr;
  co_return co_await config->objectProvider->LoadAsset(config->id);
}

void QuellinClientConnectionManager::Add(std::shared_ptr<QuellinClientConnection> connection) {
  if (!connections_.emplace(connection->entityId, connection).second) return;
  if (connection->isMyConnection) OnMyClientConnection.Raise(*connection);
  OnCreated.Raise(*connection);
}

bool QuellinClientConnectionManager::Remove(const Entity& entity) {
  const auto found = connections_.find(entity);
  if (found == connections_.end()) return false;
  const auto connection = found->second;
  connections_.erase(found);
  OnDestroyed.Raise(*connection);
  return true;
}

engine::Task<> QuellinClientConnectionManager::CleanUp() {
  connections_.clear();
  co_return;
}

void QuellinClientConnectionManager::HandleGlobalQuerySynced() {
  OnSynced.Raise(*this);
}

}  // namespace quellin::bridge
