#include "quellin/bridge/QuellinSceneManager.h"

#include <utility>

#include "quellin/bridge/QuellinClientConnectionManager.h"

namespace quellin::bridge {

QuellinSceneManager::QuellinSceneManager(QuellinClientConnectionManager& connections,
                                         core::IClient& client)
    : connections_(connections), client_(client) {
  connections.OnMyClientConnection.Add(this, &QuellinSceneManager::GotMyClientConnection);
}

void QuellinSceneManager::SetClientScene(std::uint32_t index) {
  lastSetScene_ = index;
  pendingNewScene_ = index;
}

std::uint32_t QuellinSceneManager::GetClientScene() const {
  return lastSetScene_.value_or(client_.InitialScene());
}

void QuellinSceneManager::GotMyClientConnection(sync::QuellinClientConnection& connection) {
  const auto pending = std::exchange(pendingNewScene_, {});
  if (pending) connection.SendConnectionSceneUpdate(*pending);
}

}  // namespace quellin::bridge
