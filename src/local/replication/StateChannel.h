#pragma once
#include <span>
#include <unordered_map>
#include <vector>

#include "local/replication/ClientEntityIDs.h"
#include "local/replication/OutChannel.h"
#include "local/replication/RoomEntity.h"

namespace zevrin::local {

class ReplicationRoom;

/// The entities of a room as one client gets to know them, with the commands and inputs that need
/// no order.
///
/// Changes are not queued: a packet tells what has changed since the last one, and when a packet is
/// lost, the next one tells what has changed since the one before that.
class StateChannel final : public OutChannel {
 public:
  StateChannel(quellin::ChannelID id, quellin::ClientID client, ClientEntityIDs& ids,
               const ReplicationRoom& room)
      : id_(id), client_(client), ids_(ids), room_(room) {}

  void Add(quellin::MessageType type, quellin::wire::SerializedEntityMessage message) override;
  bool Write(PacketDraft& packet) override;

  /// The client knows the entity: it has made it.
  void Introduce(const RoomEntity& entity) { views_[entity.id] = {entity.created, entity.created}; }
  bool Knows(quellin::Entity entity) const;

  /// The entity has gone.
  void Remove(const RoomEntity& entity, quellin::DestroyReason reason);
  /// The client may not make the entity that it calls so.
  void Refuse(quellin::Entity relative, quellin::DestroyReason reason) {
    farewells_.push_back({relative, reason});
  }

 private:
  struct View {
    Revision known = 0;  // the client has everything up to here; 0: not even the entity
    Revision told = 0;   // and will have it up to here unless packets get lost
  };
  struct News {
    quellin::Entity entity;
    Revision since, upTo;
  };
  struct Farewell {
    quellin::Entity relative;
    quellin::DestroyReason reason;
  };
  using Messages = std::vector<quellin::wire::SerializedEntityMessage>;

  void WriteMessages(quellin::MessageType type, Messages& queue, PacketDraft& packet);
  void WriteFarewells(PacketDraft& packet);
  void WriteNews(PacketDraft& packet);
  std::vector<const RoomEntity*> EntitiesInTurn() const;
  bool WriteNews(std::span<const RoomEntity* const> entities, std::vector<News>& written,
                 PacketDraft& packet);
  void Settle(const std::vector<News>& news, bool hasArrived);

  const quellin::ChannelID id_;
  const quellin::ClientID client_;
  ClientEntityIDs& ids_;
  const ReplicationRoom& room_;
  std::unordered_map<quellin::Entity, View> views_;
  std::vector<Farewell> farewells_;
  Messages commands_, inputs_;
};

}  // namespace zevrin::local
