#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "engine/scene/Event.h"
#include "quellin/bridge/EntitiesManager.h"
#include "quellin/bridge/FloatingOriginManager.h"
#include "quellin/bridge/QuellinClientConnectionManager.h"
#include "quellin/bridge/QuellinSceneManager.h"
#include "quellin/sync/AuthorityManager.h"
#include "quellin/sync/IQuellinBridge.h"
#include "quellin/sync/QuellinSyncConfig.h"
#include "quellin/sync/UniquenessManager.h"

namespace quellin::bridge {

/// Lets the objects of its scene take part in a room or world: it owns the client and connects it.
///
/// A main bridge lives on when other scenes replace its own. Their bridges then hand their scene
/// over to it and go, so that one connection follows the user.
class QuellinBridge : public sync::IQuellinBridge {
 public:
  QuellinBridge();
  ~QuellinBridge() override;

  std::string networkPrefix = "[network] ";  // see NetworkPrefix()
  bool enableClientConnections = true;       // know who else is connected
  bool createGlobalQuery = true;             // see what is global, connections among it
  engine::Ref<sync::QuellinSyncConfig> clientConnectionEntry;  // the objects that stand for them
  engine::Ref<sync::QuellinSyncConfig> simulatorConnectionEntry;
  bool mainBridge = false;
  std::uint32_t sceneIdentifier = 0;  // what the server calls the scene
  bool controlTimeScale = true;       // game time follows the server's
  bool adjustSimulationFrameByPing = false;

  using Ref = engine::Ref<QuellinBridge>;
  engine::Event<Ref> onConnected;
  engine::Event<Ref, ConnectionCloseReason> onDisconnected;
  engine::Event<Ref> onLiveQuerySynced;
  /// Objects of entities come and go.
  Signal<QuellinBridge&, NetworkEntityState&> onNetworkEntityCreated;
  Signal<QuellinBridge&, NetworkEntityState&, DestroyReason> onNetworkEntityDestroyed;
  Signal<QuellinBridge&, const ConnectionException&> onConnectionError;
  /// Whoever hosts a room decides here who may join: exactly one listener answers.
  Signal<const wire::ConnectionValidationRequest&> onValidateConnectionRequest;

  void Connect(EndpointData endpoint, std::shared_ptr<ConnectionSettings> settings = {});
  void Connect(EndpointData endpoint, quellin::ConnectionType type,
               std::shared_ptr<ConnectionSettings> settings = {});
  void Disconnect();

  core::IClient* Client() const override { return client_.get(); }
  EntitiesManager* entitiesManager() const override { return entitiesManager_.get(); }
  sync::AuthorityManager* authorityManager() const override { return authorityManager_.get(); }
  sync::UniquenessManager* uniquenessManager() const override { return uniquenessManager_.get(); }
  sync::IQuellinInputManager* inputManager() const override { return nullptr; }
  QuellinClientConnectionManager* ClientConnections() const { return clientConnections_.get(); }
  QuellinSceneManager* SceneManager() const { return sceneManager_.get(); }
  FloatingOriginManager* floatingOriginManager() const { return floatingOriginManager_.get(); }
  const Logger& logger() const override { return logger_; }

  const std::string& NetworkPrefix() const override { return networkPrefix; }
  engine::Scene InstantiationScene() const override;
  bool IsSimulatorOrHost() const override;

 private:
  Logger logger_;
  std::unique_ptr<core::IClient> client_;
  std::unique_ptr<QuellinClientConnectionManager> clientConnections_;
  std::unique_ptr<sync::UniquenessManager> uniquenessManager_;
  std::unique_ptr<sync::AuthorityManager> authorityManager_;
  std::unique_ptr<EntitiesManager> entitiesManager_;
  std::unique_ptr<FloatingOriginManager> floatingOriginManager_;
  std::unique_ptr<QuellinSceneManager> sceneManager_;
};

}  // namespace quellin::bridge
