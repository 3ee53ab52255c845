/*
 * Tracks which room servers can be reached, fetches their rooms, and brings the user into a
 * fitting one or a new one. Enabling it hooks up the bridge and starts a watch on the replication
 * server and a wait for the cloud login; fetches then fill one list for each source. Joining
 * chooses from those lists without fetching, so a refresh has to finish first for new rooms to be
 * considered. The bridge's events report what became of an attempt, and currentRoomData_ tells
 * which room they refer to.
 */
#include "rooms/QuellinRoomLauncher.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Application.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "quellin/cloud/QuellinCloudLogin.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/foundation/SimulatorUtility.h"
#include "rooms/QuellinLocalPlayer.h"
#include "rooms/QuellinPawn.h"

namespace zevrin::rooms {

using engine::Format, engine::LogError, engine::LogInfo;
using quellin::bridge::QuellinBridge;
using quellin::cloud::ErrorCode, quellin::cloud::ReplicationServerRoomsService;

namespace {

constexpr auto kSceneKey = "scene";  // of what is noted of a room

bool IsHidden(const quellin::cloud::RoomData& room) {
  return std::ranges::count(room.tags, QuellinRoomLauncher::HIDDEN_ROOM_TAG) > 0;
}

/// A bridge without an account would connect to the cloud only to stay logged out.
quellin::cloud::CloudService::Ptr CloudOf(QuellinBridge& bridge) {
  // The login component beside the bridge is the second choice. If that is missing too the result
  // is null, and WhenEnabled then doesn't wait for a cloud.
  if (bridge.playerAccount != quellin::bridge::QuellinBridgePlayerAccount::None) {
    if (auto service = bridge.CloudService()) return service;
  }
  auto* login = bridge.Owner().Get<quellin::cloud::QuellinCloudLogin>();
  return login ? login->Services() : nullptr;
}

ErrorCode ReasonOfRefusal(const std::exception& failure) {
  // Failures of other kinds become Unknown, which Create treats as final instead of trying a
  // smaller room.
  const auto* refusal = dynamic_cast<const quellin::cloud::RequestException*>(&failure);
  return refusal ? refusal->errorCode : ErrorCode::Unknown;
}

std::string NewRoomName(const std::string& scene) {
  // In scene "Hall" a player "Mira" gets "Hall_Mira" followed by 14 digits of UTC time, and one
  // without a name gets "Hall_X" and the digits. The scene and underscore in front are what
  // IsOfScene looks for.
  const std::string& player = QuellinLocalPlayer::PlayerName;
  return scene + "_" + (player.empty() ? "X" : engine::PartInUnits(player, 0, 10)) +
         engine::FormatDate(engine::DateTime(engine::Clock::Utc()), "yyyyMMddHHmmss");
}

}  // namespace

void QuellinRoomLauncher::WhenCreated() {
  // The first launcher keeps its place. A later one leaves Instance alone, and if it is foreign it
  // is switched off, after which its join calls return at once.
  if (Instance) {
    LogError("[QuellinRoomLauncher] Instance already exists", Instance.Get());
    if (engine::Foreign::Is(*this)) SetEnabled(false);
    return;
  }
  Instance = this;
  // Comes after Instance is set, so in a simulator others still find the launcher, though its
  // object is inactive.
  if (quellin::SimulatorUtility::IsSimulator()) Owner().SetActive(false);
}

// Runs at every enabling, so each step first checks whether its work is already done or under way.
void QuellinRoomLauncher::WhenEnabled() {
  if (!bridge) bridge = QuellinBridge::Find(Owner().GetScene());
  if (!bridge) {
    LogError(
        "[QuellinRoomLauncher] Couldn't find a QuellinBridge in your scene. This dialog will not "
        "function properly.",
        this);
    return;
  }
  ListenToBridge();

  useReplicationServer |= engine::Application::IsDevelopmentBuild();
  if (useReplicationServer && !replicationServerWatch_.IsRunning()) {
    LogInfo(Format("[QuellinRoomLauncher] Using Replication Server: {0}:{1}",
                   replicationServerAddress, replicationServerRoomsAPIPort));
    // Takes the address and port as they are now; later changes don't reach this service. It must
    // exist before the watch starts, which uses it without a check.
    replicationServerRoomsService_ = std::make_shared<ReplicationServerRoomsService>(
        replicationServerAddress, replicationServerRoomsAPIPort);
    replicationServerWatch_ = StartRoutine(WatchReplicationServer());
  }

  if (!cloud_) cloud_ = CloudOf(*bridge);
  const bool hasProject = !quellin::RuntimeSettings::Instance().projectID.empty();
  // Without a project ID there is no cloud to wait for. Once the rooms service is there, the wait
  // has done its work and isn't repeated.
  if (hasProject && cloud_ && !cloudRoomsService_ && !cloudWait_.IsRunning()) {
    cloudWait_ = StartRoutine(WaitForCloud());
  }
}

void QuellinRoomLauncher::ListenToBridge() {
  // Remembers whose events are already heard, so that enabling again doesn't add the handlers
  // twice, while another bridge gets its own.
  if (heardBridge_ == bridge) return;
  heardBridge_ = bridge;
  bridge->onConnected.Add(this, &QuellinRoomLauncher::OnConnected);
  bridge->onDisconnected.Add(this, &QuellinRoomLauncher::OnDisconnected);
  bridge->onConnectionError.Add(this, &QuellinRoomLauncher::OnConnectionError);
}

// Which servers are there.

engine::Routine QuellinRoomLauncher::WatchReplicationServer() {
  LogInfo("[QuellinRoomLauncher] Checking replication server status");
  while (true) {
    // In a room with the server known to be online nothing is asked. If either doesn't hold, it is
    // asked again about every second.
    if (!isConnectedToRoom_ || !isReplicationServerOnline_) {  // it may have been started anew
      SetReplicationServerOnline(co_await replicationServerRoomsService_->IsOnline());
    }
    co_await engine::Delay(1);
  }
}

void QuellinRoomLauncher::SetReplicationServerOnline(bool online) {
  // The watch reports after every check; listeners hear of changes alone.
  if (online == isReplicationServerOnline_) return;
  LogInfo(Format("[QuellinRoomLauncher] Replication server {0}:{1} status changed: {2}",
                 replicationServerAddress, replicationServerRoomsAPIPort,
                 online ? "online" : "offline"));
  isReplicationServerOnline_ = online;
  onReplicationServerStatusChanged.Raise(online);
}

engine::Routine QuellinRoomLauncher::WaitForCloud() {
  LogInfo("[QuellinRoomLauncher] Checking cloud server status");
  while (!cloud_->IsLoggedIn()) co_await engine::NextFrame();
  // The cloud counts as online from here, while its rooms service is still missing until the
  // regions have come. That is why RefreshRooms checks both.
  SetCloudServerOnline(true);
  LogInfo("[QuellinRoomLauncher] Cloud server is online");
  std::vector<std::string> regions;
  for (const auto& region : co_await cloud_->Regions().FetchRegions()) {
    regions.push_back(region.name);
  }
  LogInfo("[QuellinRoomLauncher] Regions: " + engine::Join(regions, ", "));
  // Without a region there is no rooms service, and rooms can then come from the replication
  // server alone.
  if (regions.empty()) co_return;
  cloudRoomsService_ = cloud_->GetRoomServiceForRegion(regions.front());
  // Cloud rooms are fetched here without anybody asking, so the list fills soon after login.
  RefreshRoomsCloud();
}

void QuellinRoomLauncher::SetCloudServerOnline(bool online) {
  if (online == isCloudServerOnline_) return;
  isCloudServerOnline_ = online;
  onCloudServerStatusChanged.Raise(online);
}

// Which rooms are there.

QuellinRoomLauncher::Rooms QuellinRoomLauncher::allRooms() const {
  // A new list each time, which callers such as RoomsNamed may cut down without touching what was
  // fetched.
  Rooms all = cloudRoomsList_;
  all.insert(all.end(), localRoomsList_.begin(), localRoomsList_.end());
  return all;
}

void QuellinRoomLauncher::RefreshRooms() {
  // The two fetches run independently. Each raises onRoomsUpdated when it succeeds, so one refresh
  // can raise it twice, the first time with the other source's earlier rooms.
  if (replicationServerRoomsService_ && isReplicationServerOnline_) RefreshRoomsLocal();
  if (cloudRoomsService_ && isCloudServerOnline_) {
    RefreshRoomsCloud();
  } else {
    engine::LogWarning("[QuellinRoomLauncher] Cloud server is offline");
  }
}

void QuellinRoomLauncher::RefreshRoomsLocal() {
  if (!replicationServerRoomsService_) {
    return LogError("[QuellinRoomLauncher] replicationServerRoomsService is unavailable", this);
  }
  LogInfo("[QuellinRoomLauncher] Refreshing local rooms");
  StartRoutine(FetchRooms(replicationServerRoomsService_, &QuellinRoomLauncher::localRoomsList_));
}

void QuellinRoomLauncher::RefreshRoomsCloud() {
  if (!cloudRoomsService_) {
    return LogError("[QuellinRoomLauncher] cloudRoomsService is unavailable", this);
  }
  StartRoutine(FetchRooms(cloudRoomsService_, &QuellinRoomLauncher::cloudRoomsList_));
}

// The pointer to member says which list to fill, so both sources share this routine. The old list
// stays in use until the answer is there.
engine::Routine QuellinRoomLauncher::FetchRooms(Service service, Rooms QuellinRoomLauncher::*list) {
  try {
    this->*list = co_await service->FetchRooms();
  } catch (const std::exception& failure) {
    (this->*list).clear();
    // The list has been emptied so that rooms of an earlier fetch aren't offered for joining. The
    // other source's list is untouched.
    LogError(std::string("[QuellinRoomLauncher] Error while fetching rooms: ") + failure.what());
    co_return;
  }
  if (service == cloudRoomsService_) {
    LogInfo(Format("[QuellinRoomLauncher] Cloud rooms: {0}", cloudRoomsList_.size()));
  }
  // One copy serves the event and the log, so both show the same rooms even if a handler starts
  // something that changes the lists.
  const Rooms rooms = allRooms();
  onRoomsUpdated.Raise(rooms);
  if (rooms.empty()) co_return;
  std::string text = Format("[QuellinRoomLauncher] All rooms: {0}", rooms.size());
  for (std::size_t i = 0; i < rooms.size(); ++i) {
    text += Format("\n {0}): {1}, {2}, [{3}]", i, rooms[i].RoomName(), rooms[i].ToString(),
                   engine::Join(rooms[i].tags, ", "));
  }
  LogInfo(text);
}

// Getting into one.

void QuellinRoomLauncher::CreateOrJoinCurrentSceneRoom() {
  CreateOrJoinRoom(Owner().GetScene().Name(), false);
}

bool QuellinRoomLauncher::IsOfScene(const RoomData& room, const std::string& scene) const {
  const auto noted = room.kv.find(kSceneKey);
  // A note that differs rules the room out, whatever its name. A room without a note is judged by
  // its name alone.
  if (noted != room.kv.end() && noted->second != space + '/' + scene) return false;
  // For "Hall" the added underscore lets "Hall" itself and "Hall_Mira" pass but not "Hallway".
  // "Hall_night" passes as well, and the note above is what tells it apart.
  return (room.RoomName() + '_').starts_with(scene + '_');
}

QuellinRoomLauncher::Rooms QuellinRoomLauncher::RoomsNamed(const std::string& roomName,
                                                           bool isPrivate) const {
  Rooms rooms = allRooms();
  std::erase_if(rooms, [&](const RoomData& room) {
    const bool isMeant = isPrivate ? room.RoomName() == roomName : IsOfScene(room, roomName);
    // The hidden tag has to agree with what is sought: a private room stays out of a public search
    // even if its name fits, and a public one doesn't answer to a private name.
    return !isMeant || IsHidden(room) != isPrivate;
  });
  return rooms;
}

QuellinRoomLauncher::Rooms QuellinRoomLauncher::SuitableRooms(const std::string& roomName,
                                                              bool isPrivate) const {
  Rooms rooms = RoomsNamed(roomName, isPrivate);
  std::erase_if(rooms, std::mem_fn(&RoomData::IsFull));
  // The count is negated to put the fullest first: 7 people give -7, which sorts before -3. Equal
  // counts are settled by uniqueId, so clients that know the same rooms choose the same one.
  std::ranges::sort(rooms, {}, [&](const RoomData& room) {
    return std::pair(-room.connectedPlayers, room.uniqueId);
  });
  return rooms;
}

void QuellinRoomLauncher::CreateOrJoinRoom(const std::string& roomName, bool isPrivate) {
  if (!IsEnabled()) return;
  LogInfo("[QuellinRoomLauncher] CreateOrJoinCurrentSceneRoom " + roomName);
  LogInfo(isPrivate ? "[QuellinRoomLauncher] Searching for private room " + roomName
                    : Format("[QuellinRoomLauncher] Searching for suitable room in {0} rooms",
                             allRooms().size()));
  if (const Rooms rooms = SuitableRooms(roomName, isPrivate); !rooms.empty()) {
    const RoomData& found = rooms.front();
    LogInfo(Format("[QuellinRoomLauncher] Found {0} room: {1}({2}/{3})",
                   isPrivate ? "private" : "suitable", found.RoomName(), found.connectedPlayers,
                   found.maxPlayers));
    return JoinRoom(found);
  }
  // A private room keeps the name asked for, since others find it by exactly that name. A public
  // one gets a fresh name that begins with the scene.
  CreateAndJoinRoom(isPrivate ? roomName : NewRoomName(Owner().GetScene().Name()), isPrivate);
}

void QuellinRoomLauncher::CreateAndJoinRoom(const std::string& roomName, bool isPrivate) {
  // Set before the room is asked for, because Create looks at it once the room is there.
  SetJoinCreatedRoom(true);
  CreateRoom(roomName, isPrivate);
}

void QuellinRoomLauncher::CreateSceneRoom(bool isPrivate) {
  CreateRoom(NewRoomName(Owner().GetScene().Name()), isPrivate);
}

void QuellinRoomLauncher::CreateRoom(const std::string& roomName, bool isPrivate) {
  if (!replicationServerRoomsService_ && !cloudRoomsService_) {
    return LogError("[QuellinRoomLauncher] No rooms service available", this);
  }
  LogInfo((isPrivate ? "[QuellinRoomLauncher] Creating new private room "
                     : "[QuellinRoomLauncher] Creating new room ") +
          roomName);
  const bool isNearby = replicationServerRoomsService_ && isReplicationServerOnline_;
  // The replication server comes first while it is online, otherwise the cloud. The cast gives
  // both branches a common type, as neither pointer converts to the other.
  const Service service = isNearby ? Service(replicationServerRoomsService_) : cloudRoomsService_;
  // Reached when the replication server is known but offline and the cloud's service isn't there
  // yet.
  if (!service) return LogError("[QuellinRoomLauncher] No rooms service provided", this);

  LogInfo(Format("[QuellinRoomLauncher] Creating room {0} in {1} with limit {2}", roomName,
                 isNearby ? "ReplicationServerRoomsService" : "CloudRoomsService", UserRoomLimit));
  std::vector<std::string> tags;
  if (isPrivate) tags.push_back(HIDDEN_ROOM_TAG);
  // Read before the routine starts, or the new one might count itself. making_ keeps following the
  // first, so IsMakingRoom isn't misled by a later request.
  const bool isOther = IsMakingRoom();
  auto making = StartRoutine(Create(service, roomName, std::move(tags), isOther));
  if (!isOther) making_ = std::move(making);
}

/// `isOther`: while one is still being made.
engine::Routine QuellinRoomLauncher::Create(Service service, std::string roomName,
                                            std::vector<std::string> tags, bool isOther) {
  // The arguments are taken by value because the routine goes on after CreateRoom has returned,
  // when references to its locals would dangle.
  quellin::cloud::RoomCreationOptions options;
  options.SetName(roomName);
  // IsOfScene compares this note, so both must put it together in the same way.
  options.keyValues[kSceneKey] = space + '/' + Owner().GetScene().Name();
  options.tags = std::move(tags);
  options.maxClients = UserRoomLimit;
  std::optional<RoomData> room;
  while (!room) {
    try {
      room = co_await service->CreateRoom(options);
      // Ends the loop, as the room is now set, and skips the halving below.
      continue;
    } catch (const std::exception& failure) {
      LogError(std::string("[QuellinRoomLauncher] Error during room creation: ") + failure.what());
      const auto reason = ReasonOfRefusal(failure);
      // Leaves quietly, with no error raised and the wish to join kept, so that the room already
      // under way is joined when it is ready.
      if (reason == ErrorCode::TooManyRequests && isOther) co_return;  // he gets the first one
      const bool isTooLarge =
          reason == ErrorCode::RoomsInvalidMaxPlayers || reason == ErrorCode::InvalidRoomLimit;
      // Just a limit that is too large is worth another try, and not below one place: halving 1
      // would give 0.
      if (!isTooLarge || options.maxClients <= 1) {
        onError.Raise(failure.what());
        SetJoinCreatedRoom(false);
        co_return;
      }
    }
    // A project at the cloud has a limit of its own, which nobody else can know.
    UserRoomLimit = options.maxClients /= 2;
    // From 10 the tries go 10, 5, 2, 1. The accepted limit stays in UserRoomLimit for the next
    // room, and usualRoomLimit passes it to launchers made later. The minimum keeps that from
    // rising: halving 40 to 20 leaves a usual limit of 10 alone.
    usualRoomLimit = std::min(usualRoomLimit, UserRoomLimit);
    // The cloud asks for a pause between requests. The wait stands out here because C++ allows no
    // co_await inside a catch block.
    while (service == cloudRoomsService_ && cloudRoomsService_->GetCreateRoomCooldown() > 0) {
      co_await engine::NextFrame();
    }
  }
  LogInfo("[QuellinRoomLauncher] Room created: " + room->RoomName());
  // Looked at now and not at the start, so a wish to join that came while the room was being made
  // still counts.
  if (joinCreatedRoom_) JoinRoom(*room);
}

void QuellinRoomLauncher::SetJoinCreatedRoom(bool join) {
  // A repeated request doesn't announce the waiting again.
  if (join == joinCreatedRoom_) return;
  OnWaitingForRoomCreation.Raise(join);
  joinCreatedRoom_ = join;
}

void QuellinRoomLauncher::JoinRoom(const RoomData& room) {
  if (!IsEnabled()) return;
  LogInfo("[QuellinRoomLauncher] Joining room " + room.RoomName());
  if (bridge->IsConnected()) {
    LogInfo("[QuellinRoomLauncher] JoinRoom requested while bridge is connected to " +
            currentRoomName() + ". Disconnecting first.");
    // Comes before currentRoomData_ changes, so that the message above names the room being left.
    bridge->Disconnect();
  }
  // Must be set before the bridge joins, since OnConnected takes the room's name from it.
  currentRoomData_ = room;
  bridge->JoinRoom(room);
}

void QuellinRoomLauncher::Disconnect() {
  if (bridge) bridge->Disconnect();
}

// What comes of it.

void QuellinRoomLauncher::OnConnected(BridgeRef) {
  // Set before the events, so that handlers who ask the launcher already get the new state.
  isConnectedToRoom_ = true;
  onBridgeConnectionStatusChanged.Raise(true);
  onConnectedToRoom.Raise(currentRoomName());
}

void QuellinRoomLauncher::OnDisconnected(BridgeRef, quellin::ConnectionCloseReason reason) {
  isConnectedToRoom_ = false;
  onBridgeConnectionStatusChanged.Raise(false);
  LogInfo(Format("[QuellinRoomLauncher] Disconnected from room '{0}'. Reason: {1}",
                 currentRoomName(), reason));
  // Leaving on purpose is no error, so people are told nothing. Being kicked gives both the
  // general error and OnRemoved.
  if (reason == quellin::ConnectionCloseReason::GracefulClose) return;
  onError.Raise(Format("Disconnected from room: {0}", reason));
  if (reason == quellin::ConnectionCloseReason::KickedByHost) QuellinPawn::OnRemoved.Raise();
}

void QuellinRoomLauncher::OnConnectionError(BridgeRef,
                                            const quellin::ConnectionException& failure) {
  LogError(std::string("[QuellinRoomLauncher] Connection error: ") + failure.what(), this);
  onBridgeConnectionStatusChanged.Raise(false);
  onError.Raise(failure.what());
}

void QuellinRoomLauncher::SetReplicationServerAddress(const std::string& address) {
  LogInfo("[QuellinRoomLauncher] SetReplicationServerAddress: " + address);
  replicationServerAddress = address;
}

void QuellinRoomLauncher::SetReplicationServerRoomsAPIPort(int port) {
  LogInfo(Format("[QuellinRoomLauncher] SetReplicationServerRoomsAPIPort: {0}", port));
  replicationServerRoomsAPIPort = port;
}

}  // namespace zevrin::rooms
