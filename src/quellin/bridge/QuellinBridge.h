#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/Event.h"
#include "quellin/bridge/BridgeCloud.h"
#include "quellin/bridge/EntitiesManager.h"
#include "quellin/bridge/FloatingOriginManager.h"
#include "quellin/bridge/QuellinClientConnectionManager.h"
#include "quellin/bridge/QuellinInputManager.h"
#include "quellin/bridge/QuellinSceneManager.h"
#include "quellin/cloud/RoomData.h"
#include "quellin/cloud/WorldsService.h"
#include "quellin/periphery/hosting/QuellinRelayManager.h"
#include "quellin/sync/AuthorityManager.h"
#include "quellin/sync/IQuellinBridge.h"
#include "quellin/sync/QuellinSyncConfig.h"
#include "quellin/sync/UniquenessManager.h"
#include "quellin/wire/Fendle.h"

namespace quellin::bridge {

class QuellinGlobalQuery;

/// Through whose login a bridge uses the cloud.
enum class QuellinBridgePlayerAccount { None = 1, Main, AutoLoginAsGuest };
BOOST_DESCRIBE_ENUM(QuellinBridgePlayerAccount, None, Main, AutoLoginAsGuest)

/// Lets the objects of its scene take part in a room or world: it owns the client, connects it and
/// steps it with the frame.
///
/// A main bridge at the root of its scene lives on when other scenes replace that. Their bridges
/// hand their scene over to it and go, so that one connection follows the user.
class QuellinBridge : public sync::IQuellinBridge {
 public:
  QuellinBridge();
  ~QuellinBridge() override;

  /// The bridge of a scene, or none.
  static QuellinBridge* Find(engine::Scene scene);
  /// The bridge of a scene that uses the cloud through this account, or none.
  static QuellinBridge* Find(const cloud::PlayerAccount& account);

  std::string networkPrefix = "[network] ";
  bool enableClientConnections = true;  // know who else is connected
  double secondsForNewObjects = 0.005;  // of a frame, for those of others; one is made in any case
  bool createGlobalQuery = true;        // see what is global, connections among it
  engine::Ref<sync::QuellinSyncConfig> ClientConnectionEntry;  // the objects that stand for them
  engine::Ref<sync::QuellinSyncConfig> SimulatorConnectionEntry;
  bool mainBridge = false;
  std::uint32_t sceneIdentifier = 0;  // what the server calls the scene
  bool useBuildIndexAsId = false;     // or, if it has one, its number in the SceneList
  QuellinBridgePlayerAccount playerAccount = QuellinBridgePlayerAccount::None;
  std::string uniqueId;          // tells its guest from others of this process; empty: a free one
  bool controlTimeScale = true;  // game time follows the server's
  bool adjustSimulationFrameByPing = false;  // the clock aims at where the server is now

  using Ref = engine::Ref<QuellinBridge>;
  engine::Event<Ref> onConnected;
  engine::Event<Ref, ConnectionCloseReason> onDisconnected;
  engine::Event<Ref, const ConnectionException&> onConnectionError;
  engine::Event<Ref> onLiveQuerySynced;  // all that this client's live queries see is there
  /// Whoever hosts a room decides here who may join. One listener answers each request.
  engine::Event<const wire::ConnectionValidationRequest&> onValidateConnectionRequest;
  // Somebody else's entity has got its object, or has ended.
  using State = std::shared_ptr<NetworkEntityState>;
  engine::Event<Ref, State> onNetworkEntityCreated;
  engine::Event<Ref, State, DestroyReason> onNetworkEntityDestroyed;

  // Simulators connect as such.
  void Connect(EndpointData endpoint, std::shared_ptr<ConnectionSettings> settings = {});
  void Connect(EndpointData endpoint, quellin::ConnectionType type,
               std::shared_ptr<ConnectionSettings> settings = {});
  /// Connects as the host of a room. Throws std::invalid_argument without the room's secret.
  void ConnectAsHost(EndpointData endpoint, std::shared_ptr<ConnectionSettings> settings = {});
  // An endpoint that is not complete is logged as an error, and nothing connects.
  void JoinRoom(const cloud::RoomData& room) { Join(room.GetRoomEndpointData()); }
  void JoinWorld(const cloud::WorldData& world) { Join(world.GetWorldEndpoint()); }
  /// To where it connected last.
  void Reconnect();
  void Disconnect();

  /// Rooms, worlds and the login. May be none.
  cloud::CloudService::Ptr CloudService() { return cloud.Get(); }
  BridgeCloud cloud{*this};

  core::IClient* Client() const override { return client_.get(); }
  EntitiesManager* entitiesManager() const override { return entitiesManager_.get(); }
  sync::AuthorityManager* authorityManager() const override { return authorityManager_.get(); }
  sync::UniquenessManager* uniquenessManager() const override { return uniquenessManager_.get(); }
  QuellinInputManager* inputManager() const override { return inputManager_.get(); }
  QuellinClientConnectionManager* ClientConnections() const { return clientConnections_.get(); }
  QuellinSceneManager* SceneManager() const { return sceneManager_.get(); }
  FloatingOriginManager* floatingOriginManager() const { return floatingOriginManager_.get(); }
  const Logger& logger() const override { return logger_; }

  const std::string& NetworkPrefix() const override { return networkPrefix; }
  bool IsSimulatorOrHost() const override;
  engine::Scene InstantiationScene() const override;
  /// From now on this is the bridge of that scene, and of its own no longer.
  void SetInstantiationScene(engine::Scene scene);
  /// What the server calls the scene that this client is in.
  std::uint32_t SceneId() const;

  /// In place of a client of its own. Before the bridge is created.
  void UseClient(std::unique_ptr<core::IClient> client) { client_ = std::move(client); }
  /// Lets others connect through this client while it hosts a room. For the next connection only.
  void SetRelay(std::shared_ptr<periphery::hosting::IRelay> relay);

  // For the frame, see QuellinLoop.
  void ReceiveFromNetwork();
  void Interpolate(InterpolationLoop loop);
  void Sample(InterpolationLoop loop);
  void SyncAndSend();

  // For the managers.
  void OnNetworkEntityCreatedInvoke(const State& state);
  void OnNetworkEntityDestroyedInvoke(const State& state, DestroyReason reason);
  void HandleException(std::string_view function, const std::exception_ptr& exception,
                       log::Error id = log::Error::ToolkitBridgeException) const;

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void WhenDestroyed() override { Dispose(); }
  void WhenQuitting() override;

 private:
  bool LinkToMasterBridge();
  void InitializeClient();
  std::unique_ptr<core::IClient> InstantiateClient() const;
  void Connect(EndpointData endpoint, quellin::ConnectionType type, bool asHost,
               std::shared_ptr<ConnectionSettings> settings);
  void Join(const cloud::Endpoint& endpoint);
  void Dispose();

  void HandleConnected();
  void HandleConnectionError(const ConnectionException& failure);
  void HandleRelayConnectionError(const ConnectionException& failure);
  void HandleDisconnected(ConnectionCloseReason reason);
  void HandleValidationRequest(const wire::ConnectionValidationRequest& request);
  void HandleCommand(const std::shared_ptr<IEntityCommand>& command);
  void HandleInput(const std::shared_ptr<IEntityInput>& input);
  void InitializeGlobalQuery();
  void OnQuerySynced(bool live, bool global);
  template <class... Args, class... Values>
  void Raise(log::Error id, std::string_view function, engine::Event<Args...>& event,
             Values&&... values);

  Logger logger_;
  std::unique_ptr<core::IClient> client_;
  std::unique_ptr<QuellinClientConnectionManager> clientConnections_;
  std::unique_ptr<sync::UniquenessManager> uniquenessManager_;
  std::unique_ptr<QuellinInputManager> inputManager_;
  std::unique_ptr<sync::AuthorityManager> authorityManager_;
  std::unique_ptr<EntitiesManager> entitiesManager_;
  std::unique_ptr<FloatingOriginManager> floatingOriginManager_;
  std::unique_ptr<QuellinSceneManager> sceneManager_;
  periphery::hosting::QuellinRelayManager relayManager_{logger_};
  engine::Ref<QuellinGlobalQuery> globalQuery_;

  bool clientAsHost_ = false;
  engine::Scene instantiationScene_;  // none: its own
  std::optional<std::uint32_t> overrideSceneId_;
};
BOOST_DESCRIBE_STRUCT(QuellinBridge, (),
                      (networkPrefix, enableClientConnections, createGlobalQuery,
                       ClientConnectionEntry, SimulatorConnectionEntry, mainBridge, sceneIdentifier,
                       useBuildIndexAsId, playerAccount, uniqueId, controlTimeScale,
                       adjustSimulationFrameByPing, onConnected, onDisconnected, onConnectionError,
                       onLiveQuerySynced, onValidateConnectionRequest, onNetworkEntityCreated,
                       onNetworkEntityDestroyed, Reconnect, Disconnect))

}  // namespace quellin::bridge
