#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/json/Json.h"
#include "local/replication/RoomEntity.h"
#include "local/replication/RoomEntityIDs.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/wire/MessageSerializer.h"

namespace zevrin::local {

class ClientConnection;

/// What a room is made with.
struct RoomSettings {
  std::string name;
  std::uint64_t uniqueID = 0;         // clients ask for it; 0: a new one is made
  int maxClients = 100;               // simulators not counted
  std::size_t maxEntities = 1000;     // that one client may have
  bool onlySimulatorsCreate = false;  // entities
  std::uint8_t sendFrequency = 20;    // packets a second, in either direction
  quellin::TimeSpan disconnectTimeout = std::chrono::seconds(6);  // without a sign of a client
  std::optional<quellin::TimeSpan> cleanupTimeout;  // an empty room is removed after it
  std::string secret;  // lets somebody on another machine close it, or simulate in it

  // What its maker says about it, for those who look for a room.
  std::string projectID;
  engine::Json keyValues = engine::Json::Object();
  engine::Json tags = engine::Json::List();
};

/// A room with its entities. Settles who may do what, and who hears of it.
class ReplicationRoom {
 public:
  using Log = std::function<void(const std::string& line)>;

  ReplicationRoom(std::uint16_t id, RoomSettings settings, const quellin::IDefinition& schema,
                  const quellin::IDateTimeProvider& clock, Log log);

  const std::uint16_t id;
  const RoomSettings settings;
  const quellin::IDefinition& schema;
  const quellin::Logger logger;
  const quellin::wire::MessageSerializer messages;

  /// The room's clock: 60 a second.
  quellin::AbsoluteSimulationFrame Frame() const;
  const std::unordered_map<quellin::Entity, RoomEntity>& Entities() const { return entities_; }
  const std::vector<ClientConnection*>& Clients() const { return clients_; }
  RoomEntityIDs& IDs() { return ids_; }

  bool IsFull() const;
  /// Nobody has been here for so long that the room may go.
  bool IsAbandoned() const;

  /// From now on others see the client as an entity of its own, whose id is returned.
  quellin::Entity Enter(ClientConnection& client, std::uint32_t scene);
  /// What it leaves behind goes, too, unless it is persistent: then it waits for an adopter.
  void Leave(ClientConnection& client);

  // What a client says, in its own ids.
  void Apply(ClientConnection& from, quellin::IncomingEntityUpdate& update);
  void Relay(ClientConnection& from, quellin::IEntityCommand& command, quellin::ChannelID channel);
  void Relay(ClientConnection& from, quellin::IEntityInput& input, quellin::ChannelID channel);
  void Kick(const ClientConnection& by, quellin::ClientID client,
            const quellin::CustomPayload& payload);

  /// Writes a line into the log.
  void Say(std::string line) const;

 private:
  RoomEntity* Find(quellin::Entity entity);
  ClientConnection* Find(quellin::ClientID client) const;

  RoomEntity& Add(quellin::Entity id, quellin::ChannelID channel, quellin::ClientID creator);
  void Create(ClientConnection& from, const quellin::IncomingEntityUpdate& update);
  std::optional<quellin::DestroyReason> ReasonToRefuse(const ClientConnection& creator,
                                                       const quellin::DeltaComponents& components);
  void Change(ClientConnection& from, RoomEntity& entity, const quellin::DeltaComponents& changes);
  void RemoveIfTooLarge(const RoomEntity& entity);
  void Remove(quellin::Entity entity, quellin::DestroyReason reason);

  bool SettleAuthority(ClientConnection& from, const quellin::IEntityCommand& command,
                       quellin::ChannelID channel);
  void PassOnRequest(const ClientConnection& from, const RoomEntity& entity,
                     quellin::AuthorityType authority, quellin::ChannelID channel);
  void Transfer(const ClientConnection& from, RoomEntity& entity,
                const quellin::IDefinition::AuthorityTransfer& transfer,
                quellin::ChannelID channel);
  void Give(RoomEntity& entity, quellin::AuthorityType authority, quellin::ClientID to);
  void TakeFrom(quellin::ClientID gone, RoomEntity& entity);

  bool MaySpeak(const ClientConnection& from, const quellin::IEntityCommand& command);
  std::vector<ClientConnection*> Receivers(quellin::Entity entity, quellin::MessageTarget target,
                                           const ClientConnection& sender);

  const quellin::IDateTimeProvider& clock_;
  const Log log_;
  const quellin::UtcTime opened_;
  quellin::UtcTime lastVisit_;
  Revision revision_ = 0;
  RoomEntityIDs ids_;
  std::unordered_map<quellin::Entity, RoomEntity> entities_;
  std::vector<ClientConnection*> clients_;
};

}  // namespace zevrin::local
