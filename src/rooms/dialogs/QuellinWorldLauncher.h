#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/cloud/CloudService.h"

namespace zevrin::rooms::dialogs {

/// Connects its scene's bridge to a world, which unlike a room is there all the time: one of the
/// cloud, or that of a server nearby. A scene has either this or a QuellinRoomLauncher.
class QuellinWorldLauncher : public engine::Component {
 public:
  using WorldData = quellin::cloud::WorldData;
  using Worlds = std::vector<WorldData>;

  inline static engine::Ref<QuellinWorldLauncher> Instance;

  engine::Event<bool> onBridgeConnectionStatusChanged;
  engine::Event<std::string> onConnectedToWorld;  // its name
  engine::Event<std::string> onDisconnectedFromWorld;
  engine::Event<bool> onLocalServerStatusChanged;
  engine::Event<bool> onCloudServerStatusChanged;
  engine::Event<std::string> onError;  // what to tell people
  engine::Event<Worlds> onWorldsUpdated;

  bool autoConnect = true;      // whenever a list arrives
  bool useLocalServer = false;  // development builds always do
  bool setWorldNameToSceneName = true;
  std::string worldName;  // how the name of the world to connect to begins; empty: the first
  // Of the server nearby. Empty and 0: as the runtime settings say.
  std::string LocalServerAddress;
  int LocalServerRoomsAPIPort = 0;
  engine::Ref<quellin::bridge::QuellinBridge> bridge;  // none: that of its scene

  void RefreshWorlds();
  void RefreshWorldsLocal();
  void RefreshWorldsCloud();

  void ConnectToFirstWorld();
  void ConnectToFirstWorldWithName(const std::string& name);
  void Disconnect();

  void SetLocalServerAddress(const std::string& address);
  void SetLocalServerRoomsAPIPort(int port);

  const WorldData& currentWorldData() const { return currentWorldData_; }
  Worlds allWorlds() const;  // those of the cloud first
  bool IsBridgeConnected() const { return bridge && bridge->IsConnected(); }
  bool isConnectedToWorld() const { return isConnectedToWorld_; }
  bool isConnecting() const { return isConnecting_; }
  bool IsLocalServerOnline() const { return isLocalServerOnline_; }
  bool IsCloudServerOnline() const { return isCloudServerOnline_; }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  using BridgeRef = engine::Ref<quellin::bridge::QuellinBridge>;

  void ListenToBridge();
  std::string LocalHost() const;
  int LocalPort() const;
  engine::Routine WatchLocalServer();
  engine::Routine WatchCloud();
  engine::Routine FetchCloudWorlds();
  void Announce();
  void Connect(const WorldData* world, const std::string& description);

  void OnConnected(BridgeRef);
  void OnDisconnected(BridgeRef, quellin::ConnectionCloseReason reason);
  void OnConnectionError(BridgeRef, const quellin::ConnectionException& failure);
  void Fail(const std::string& message);

  quellin::cloud::CloudService::Ptr cloud_;
  Worlds cloudWorldsList_;
  WorldData localWorld_, currentWorldData_;
  BridgeRef heardBridge_;
  engine::RunningRoutine localWatch_, cloudWatch_;
  bool isConnectedToWorld_ = false;
  bool isConnecting_ = false;
  bool isLocalServerOnline_ = false;
  bool isCloudServerOnline_ = false;
};
BOOST_DESCRIBE_STRUCT(QuellinWorldLauncher, (),
                      (onBridgeConnectionStatusChanged, onConnectedToWorld, onDisconnectedFromWorld,
                       onLocalServerStatusChanged, onCloudServerStatusChanged, onError,
                       onWorldsUpdated, autoConnect, useLocalServer, setWorldNameToSceneName,
                       worldName, LocalServerAddress, LocalServerRoomsAPIPort, bridge,
                       RefreshWorlds, RefreshWorldsLocal, RefreshWorldsCloud, ConnectToFirstWorld,
                       ConnectToFirstWorldWithName, Disconnect, SetLocalServerAddress,
                       SetLocalServerRoomsAPIPort))

/// Marks an object, and does nothing.
class ConnectionStatusBehaviour : public engine::Component {};

}  // namespace zevrin::rooms::dialogs
