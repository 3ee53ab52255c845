#pragma once
#include <cstdint>
#include <optional>

#include "quellin/core/IClient.h"
#include "quellin/sync/QuellinClientConnection.h"

namespace quellin::bridge {

class QuellinClientConnectionManager;

/// Tells the server which scene this client is in.
class QuellinSceneManager {
 public:
  QuellinSceneManager(QuellinClientConnectionManager& connections, core::IClient& client);

  void SetClientScene(std::uint32_t index);
  std::uint32_t GetClientScene() const;

 private:
  void GotMyClientConnection(sync::QuellinClientConnection& connection);

  QuellinClientConnectionManager& connections_;
  core::IClient& client_;
  std::optional<std::uint32_t> pendingNewScene_, lastSetScene_;
};

}  // namespace quellin::bridge
