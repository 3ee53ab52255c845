/*
 * Runs a server whose rooms relay between network clients. Step drives it: it polls the port,
 * gives each packet to the client that uses its line or else lets Admit decide, then updates the
 * clients and clears away closed clients and abandoned rooms. Step, AddRoom, RemoveRoom and Rooms
 * lock the same mutex, and the private methods that they call expect it to be held. A room's
 * clients have to be destroyed before the room is.
 */
#include "local/replication/ReplicationServer.h"

#include <algorithm>
#include <random>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "quellin/foundation/AuthToken.h"
#include "quellin/foundation/Version.h"
#include "quellin/wire/FendleHeader.h"

namespace zevrin::local {

using namespace quellin;
using namespace quellin::wire;

namespace {

constexpr auto kRest = std::chrono::milliseconds(5);  // between two steps of the server's thread
// Given to a room that Admit opens for a client whose room is unknown here.
constexpr TimeSpan kReopenedRoomStays = std::chrono::minutes(1);

// Reads the two headers in the order in which they lie in the packet, then the message. Any other
// mode, any other message and any parse error give nothing, so the caller has one case to handle.
std::optional<ConnectRequest> ReadConnectRequest(InOctetStream& packet) {
  try {
    OstelHeader::Deserialize(packet);
    if (FendleHeader::Deserialize(packet).mode != FendleHeader::Mode::OobMode) return {};
    const auto message = DeserializeOobMessage(packet, Version::CurrentVersion);
    if (const auto* const request = std::get_if<ConnectRequest>(&message)) return *request;
  } catch (const std::exception&) {
    // It is none.
  }
  return {};
}

}  // namespace

ReplicationServer::ReplicationServer(const IDefinition& schema, ReplicationServerSettings settings)
    : schema_(schema),
      settings_(std::move(settings)),
      port_(settings_.address, settings_.port, settings_.network, settings_.clock) {}

ReplicationServer::~ReplicationServer() {
  // Assigning an empty jthread asks the old one to stop and joins it. After that no Step of this
  // thread can run, so the clients can be closed without the lock.
  thread_ = {};
  for (const auto& client : clients_) client->Close(ConnectionCloseReason::GracefulClose);
  clients_.clear();
  // Octets that nobody read would make the system drop what was sent last.
  port_.Poll([](const auto&, const auto&) {});
}

void ReplicationServer::Start() {
  // The stop request is looked at between steps, so stopping waits for a running step and its
  // rest. A second Start launches the new thread before the old one is joined; the mutex keeps
  // their steps apart.
  thread_ = std::jthread([this](const std::stop_token& stop) {
    while (!stop.stop_requested()) {
      engine::Guarded("The replication server stumbled", nullptr, [this] { Step(); });
      std::this_thread::sleep_for(kRest);
    }
  });
}

void ReplicationServer::Step() {
  const std::lock_guard lock(mutex_);
  port_.Poll([this](const auto& line, auto& packet) { Receive(line, packet); });
  // Try closes a failing client but leaves it in the vector, so this loop stays valid. Closed ones
  // go in the next line.
  for (const auto& client : clients_) Try(*client, [&] { client->Update(); });
  RemoveClosedClients();
  std::erase_if(rooms_, [this](const auto& room) {
    // The id is noted so that Admit does not open the room again for a client that comes back
    // late.
    if (room.second.IsAbandoned()) removedRooms_.insert(room.second.settings.uniqueID);
    return room.second.IsAbandoned();
  });
}

/// A client that cannot be understood must not disturb the others.
template <class Call>
void ReplicationServer::Try(ClientConnection& client, Call call) {
  try {
    call();
  } catch (const std::exception& failure) {
    settings_.log(TextOf(client.Name(), " makes no sense: ", failure));
    client.Close(ConnectionCloseReason::InvalidData);
  }
}

void ReplicationServer::Receive(const std::shared_ptr<Line>& line, InOctetStream& packet) {
  const auto client = std::ranges::find_if(clients_, [&](auto& one) { return one->Uses(line); });
  if (client != clients_.end()) {
    return Try(**client, [&] { (*client)->Receive(packet); });
  }
  // Whoever does not ask believes that he is connected: he was, before this server began.
  const auto request = ReadConnectRequest(packet);
  // Admit returns nothing when the client is in, and then no refusal is sent. A packet that asks
  // for no connection is answered with Unknown.
  const auto refusal = request ? Admit(line, request->info) : ConnectionCloseReason::Unknown;
  if (refusal) line->Tell(DisconnectRequest{*refusal, {}});
}

std::optional<ConnectionCloseReason> ReplicationServer::Admit(const std::shared_ptr<Line>& line,
                                                              const ConnectInfo& info) {
  const auto refuse = [&](ConnectionCloseReason reason) {
    settings_.log(TextOf("Somebody from ", line->Address(), " is refused: ", reason));
    return reason;
  };
  const bool hasSchema = settings_.schemaID.empty() || info.schemaId == settings_.schemaID;
  if (info.protocolVersion != Version::CurrentVersion || !hasSchema) {
    return refuse(ConnectionCloseReason::VersionIncompatible);
  }
  if (!settings_.isTokenValid(info.authToken)) {
    return refuse(ConnectionCloseReason::InvalidChallenge);
  }
  ReplicationRoom* room = FindRoom(info.roomUid);
  // A room that was removed on purpose stays closed, while an unknown id gets a new room as long
  // as the limit allows.
  if (!room && !removedRooms_.contains(info.roomUid) && rooms_.size() < settings_.maxRooms) {
    // It is from before this server was started again.
    room = &OpenRoom({.uniqueID = info.roomUid, .cleanupTimeout = kReopenedRoomStays});
  }
  if (!room) return refuse(ConnectionCloseReason::RoomNotFound);
  const bool isOnThisMachine = line->Address().starts_with("127.");
  if (info.isSimulator && !MayRule(room->settings, info.roomSecret, isOnThisMachine)) {
    return refuse(ConnectionCloseReason::InvalidChallenge);
  }
  // Simulators come in even when the room is full.
  if (!info.isSimulator && room->IsFull()) return refuse(ConnectionCloseReason::RoomFull);
  clients_.push_back(std::make_unique<ClientConnection>(ClientID(++lastClient_.id), info, line,
                                                        *room, settings_.clock));
  return {};
}

void ReplicationServer::RemoveClosedClients() {
  std::erase_if(clients_, [](const auto& client) { return client->IsClosed(); });
}

// Rooms

ReplicationRoom* ReplicationServer::FindRoom(std::uint64_t uniqueID) {
  // The map is keyed by the short id, so a unique id has to be searched for.
  for (auto& [id, room] : rooms_) {
    if (room.settings.uniqueID == uniqueID) return &room;
  }
  return nullptr;
}

ReplicationRoom& ReplicationServer::OpenRoom(RoomSettings settings) {
  // Admit has checked both conditions before it calls, so these exceptions concern AddRoom.
  if (rooms_.size() >= settings_.maxRooms) throw std::length_error("There are too many rooms");
  if (FindRoom(settings.uniqueID)) throw std::invalid_argument("There is this room already");
  do {
    // The 16-bit counter goes on from the last id, which keeps a freed id unused for long. After
    // 65535 it wraps to 0, which is skipped, and continues with 1 or the next free id.
    ++lastRoom_;
  } while (lastRoom_ == 0 || rooms_.contains(lastRoom_));
  if (settings.name.empty()) settings.name = std::to_string(lastRoom_);
  // Adding a 64-bit 1 keeps the result from being 0: the highest 32-bit value, 4294967295, becomes
  // 4294967296 instead of wrapping.
  if (settings.uniqueID == 0) settings.uniqueID = std::random_device()() + std::uint64_t{1};
  settings_.log(TextOf("Room ", settings.name, " opens"));
  // A std::map does not move its elements, so the reference holds until this room is erased.
  return rooms_
      .try_emplace(lastRoom_, lastRoom_, std::move(settings), schema_, settings_.clock,
                   settings_.log)
      .first->second;
}

EndpointData ReplicationServer::AddRoom(RoomSettings settings) {
  const std::lock_guard lock(mutex_);
  // Adding a room explicitly lifts the ban that its earlier removal left behind.
  removedRooms_.erase(settings.uniqueID);
  const ReplicationRoom& room = OpenRoom(std::move(settings));
  EndpointData endpoint;
  endpoint.host = settings_.address == "0.0.0.0" ? "127.0.0.1" : settings_.address;
  endpoint.port = Port();
  endpoint.roomId = room.id;
  endpoint.uniqueRoomId = room.settings.uniqueID;
  endpoint.region = EndpointData::LocalRegion;
  endpoint.schemaId = settings_.schemaID.empty() ? "any" : settings_.schemaID;
  endpoint.simulatorType = "room";
  return endpoint;
}

// Reads nothing but constant settings and its arguments, so it needs no lock. A room without a
// secret cannot be ruled by sending an empty one.
bool ReplicationServer::MayRule(const RoomSettings& room, std::string_view secret,
                                bool isOnThisMachine) const {
  return (isOnThisMachine && settings_.trustsThisMachine) ||
         (!room.secret.empty() && secret == room.secret);
}

bool ReplicationServer::RemoveRoom(std::uint16_t id) {
  const std::lock_guard lock(mutex_);
  const auto room = rooms_.find(id);
  if (room == rooms_.end()) return false;
  // The loop runs over its own vector, whatever closing does to the room's list.
  const std::vector clients = room->second.Clients();
  for (ClientConnection* client : clients) client->Close(ConnectionCloseReason::GracefulClose);
  RemoveClosedClients();
  // The unique id has to be saved before erase destroys the room that holds it.
  removedRooms_.insert(room->second.settings.uniqueID);
  rooms_.erase(room);
  return true;
}

// Returns copies that can be read without the lock, though a room may be gone by then.
std::vector<ReplicationServer::RoomState> ReplicationServer::Rooms() const {
  const std::lock_guard lock(mutex_);
  std::vector<RoomState> states;
  for (const auto& [id, room] : rooms_) {
    states.push_back({id, room.settings, room.Clients().size()});
  }
  return states;
}

}  // namespace zevrin::local
