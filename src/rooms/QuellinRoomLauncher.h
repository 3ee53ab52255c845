#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Event.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/cloud/CloudService.h"
#include "quellin/cloud/ReplicationServerRoomsService.h"

namespace zevrin::rooms {

/// For rooms with a secret. Those of the launcher have none.
struct RoomCreationOptionsWithPassword : quellin::cloud::RoomCreationOptions {
  std::string Secret;

  static RoomCreationOptionsWithPassword DefaultWithPassword() { return {}; }
};

/// Finds, makes and joins the room in which the people of a space meet. Rooms come from a
/// replication server nearby and from the cloud. What it knows of them is what was fetched last:
///
///   launcher.RefreshRooms();                 // raises onRoomsUpdated
///   launcher.CreateOrJoinCurrentSceneRoom();  // raises onConnectedToRoom
///
/// It is switched on once it may be used; while it is off it leads into no room.
class QuellinRoomLauncher : public engine::Component {
 public:
  using RoomData = quellin::cloud::RoomData;
  using Rooms = std::vector<RoomData>;

  /// The scene's.
  inline static engine::Ref<QuellinRoomLauncher> Instance;
  static constexpr auto HIDDEN_ROOM_TAG = "hidden";  // rooms of private meetups have it

  engine::Event<bool> onBridgeConnectionStatusChanged;
  engine::Event<std::string> onConnectedToRoom;  // its name
  engine::Event<bool> onReplicationServerStatusChanged;
  engine::Event<bool> onCloudServerStatusChanged;
  engine::Event<std::string> onError;  // what to tell people
  engine::Event<Rooms> onRoomsUpdated;
  engine::Event<bool> OnWaitingForRoomCreation;

  inline static int usualRoomLimit = 10;
  int UserRoomLimit = usualRoomLimit;  // of the rooms that are made here
  bool useReplicationServer = false;   // development builds always do
  std::string replicationServerAddress = "127.0.0.1";
  int replicationServerRoomsAPIPort = 64002;
  engine::Ref<quellin::bridge::QuellinBridge> bridge;  // none: that of its scene
  /// That its scene belongs to: others may have scenes of the same name. Everybody calls it so.
  std::string space;

  /// Joins the best of the suitable rooms, else makes one. Public ones are named by the launcher's
  /// scene, whatever scenes a space adds to it.
  void CreateOrJoinRoom(const std::string& roomName, bool isPrivate);
  void CreateOrJoinCurrentSceneRoom();
  /// Whether it is a room of that scene of the space. Those that are made here say so beside their
  /// name, which alone can't tell "Hall" from "Hall_night"; others' may have nothing but that.
  bool IsOfScene(const RoomData& room, const std::string& scene) const;
  /// Those that are meant by a name.
  Rooms RoomsNamed(const std::string& roomName, bool isPrivate) const;
  /// Those of them that have a free place. The first has the most people: so friends who come one
  /// after the other meet, whatever the order in which they are told of the rooms.
  Rooms SuitableRooms(const std::string& roomName, bool isPrivate) const;

  void CreateRoom(const std::string& roomName, bool isPrivate);
  void CreateAndJoinRoom(const std::string& roomName, bool isPrivate);
  bool IsMakingRoom() const { return making_.IsRunning(); }
  /// Named after the scene, the player and the time.
  void CreateSceneRoom(bool isPrivate = false);

  /// Leaves the one that it is in.
  void JoinRoom(const RoomData& room);
  void Disconnect();

  void RefreshRooms();
  void RefreshRoomsLocal();
  void RefreshRoomsCloud();

  // Take effect when it is switched on next.
  void SetReplicationServerAddress(const std::string& address);
  void SetReplicationServerRoomsAPIPort(int port);

  const RoomData& currentRoomData() const { return currentRoomData_; }
  std::string currentRoomName() const { return currentRoomData_.RoomName(); }
  Rooms allRooms() const;  // those of the cloud first
  bool IsBridgeConnected() const { return bridge && bridge->IsConnected(); }
  bool isConnectedToRoom() const { return isConnectedToRoom_; }
  bool IsReplicationServerOnline() const { return isReplicationServerOnline_; }
  bool IsCloudServerOnline() const { return isCloudServerOnline_; }
  bool HasCloudRoomsService() const { return cloudRoomsService_ != nullptr; }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  using Service = std::shared_ptr<quellin::cloud::IRoomsService>;

  void ListenToBridge();
  engine::Routine WatchReplicationServer();
  engine::Routine WaitForCloud();
  engine::Routine FetchRooms(Service service, Rooms QuellinRoomLauncher::*list);
  engine::Routine Create(Service service, std::string roomName, std::vector<std::string> tags,
                         bool isOther);

  void SetReplicationServerOnline(bool online);
  void SetCloudServerOnline(bool online);
  void SetJoinCreatedRoom(bool join);

  using BridgeRef = engine::Ref<quellin::bridge::QuellinBridge>;
  void OnConnected(BridgeRef);
  void OnDisconnected(BridgeRef, quellin::ConnectionCloseReason reason);
  void OnConnectionError(BridgeRef, const quellin::ConnectionException& failure);

  std::shared_ptr<quellin::cloud::ReplicationServerRoomsService> replicationServerRoomsService_;
  quellin::cloud::CloudService::Ptr cloud_;
  std::shared_ptr<quellin::cloud::CloudRoomsService> cloudRoomsService_;
  Rooms localRoomsList_, cloudRoomsList_;
  RoomData currentRoomData_;
  BridgeRef heardBridge_;
  engine::RunningRoutine replicationServerWatch_, cloudWait_, making_;
  bool isConnectedToRoom_ = false;
  bool isReplicationServerOnline_ = false;
  bool isCloudServerOnline_ = false;
  bool joinCreatedRoom_ = false;
};
BOOST_DESCRIBE_STRUCT(QuellinRoomLauncher, (),
                      (onBridgeConnectionStatusChanged, onConnectedToRoom,
                       onReplicationServerStatusChanged, onCloudServerStatusChanged, onError,
                       onRoomsUpdated, OnWaitingForRoomCreation, UserRoomLimit,
                       useReplicationServer, replicationServerAddress,
                       replicationServerRoomsAPIPort, bridge, CreateOrJoinRoom,
                       CreateOrJoinCurrentSceneRoom, CreateRoom, JoinRoom, Disconnect, RefreshRooms,
                       RefreshRoomsLocal, RefreshRoomsCloud, SetReplicationServerAddress,
                       SetReplicationServerRoomsAPIPort))

}  // namespace zevrin::rooms
