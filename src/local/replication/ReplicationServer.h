#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/core/Console.h"
#include "local/replication/ClientConnection.h"
#include "local/replication/ReplicationRoom.h"
#include "local/replication/ServerPort.h"
#include "quellin/foundation/AuthToken.h"
#include "quellin/foundation/EndpointData.h"

namespace zevrin::local {

struct ReplicationServerSettings {
  std::string address = "127.0.0.1";  // "0.0.0.0" can be reached from other machines
  std::uint16_t port = 0;             // for UDP and TCP; 0: a free one
  std::string schemaID;               // that clients must have; empty: any
  std::size_t maxRooms = 100;
  NetworkConditions network;
  bool trustsThisMachine = true;  // who comes from there needs no room's secret

  /// Who may come in: at first who has a token for local development.
  std::function<bool(std::string_view token)> isTokenValid =
      quellin::AuthToken::IsForLocalDevelopment;

  /// Hears what clients do, in plain words.
  ReplicationRoom::Log log = [](const std::string& line) { engine::LogInfo(line); };

  const quellin::IDateTimeProvider& clock = quellin::SteadyDateTimeProvider::Instance();
};

/// A small replication server that stands in for the real one on this machine: it lets clients into
/// rooms and relays what they say there. In a test:
///
///   ReplicationServer server(schema);
///   client.Connect(server.AddRoom(), settings);
///   ... server.Step();
///
/// The schema must outlive it. From every thread.
class ReplicationServer {
 public:
  explicit ReplicationServer(const quellin::IDefinition& schema,
                             ReplicationServerSettings settings = {});
  /// Tells its clients that it ends.
  ~ReplicationServer();
  ReplicationServer(const ReplicationServer&) = delete;
  ReplicationServer& operator=(const ReplicationServer&) = delete;

  std::uint16_t Port() const { return port_.Number(); }

  /// Returns what clients connect to. Throws when there are too many rooms.
  quellin::EndpointData AddRoom(RoomSettings settings = {});
  /// Whether somebody may close a room, or be its simulator.
  bool MayRule(const RoomSettings& room, std::string_view secret, bool isOnThisMachine) const;
  /// Its clients are put out.
  bool RemoveRoom(std::uint16_t id);

  struct RoomState {
    std::uint16_t id;
    RoomSettings settings;
    std::size_t clientCount;
  };
  std::vector<RoomState> Rooms() const;

  /// Does what is due. Call it many times a second, or let a thread do so.
  void Step();
  void Start();

 private:
  void Receive(const std::shared_ptr<Line>& line, quellin::wire::InOctetStream& packet);
  /// Lets a client in, or tells why not.
  std::optional<quellin::ConnectionCloseReason> Admit(const std::shared_ptr<Line>& line,
                                                      const quellin::wire::ConnectInfo& info);
  template <class Call>
  void Try(ClientConnection& client, Call call);
  ReplicationRoom* FindRoom(std::uint64_t uniqueID);
  ReplicationRoom& OpenRoom(RoomSettings settings);
  void RemoveClosedClients();

  const quellin::IDefinition& schema_;
  const ReplicationServerSettings settings_;
  mutable std::mutex mutex_;  // guards the rest
  ServerPort port_;
  std::map<std::uint16_t, ReplicationRoom> rooms_;
  std::uint16_t lastRoom_ = 0;
  std::set<std::uint64_t> removedRooms_;  // by unique id
  std::vector<std::unique_ptr<ClientConnection>> clients_;
  quellin::ClientID lastClient_;
  std::jthread thread_;
};

}  // namespace zevrin::local
