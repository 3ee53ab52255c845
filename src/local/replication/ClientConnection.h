#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "local/replication/ClientEntityIDs.h"
#include "local/replication/FragmentCollector.h"
#include "local/replication/Line.h"
#include "local/replication/OutChannel.h"
#include "local/replication/RoomEntity.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/wire/MessageDeserializer.h"
#include "quellin/wire/Ostel.h"

namespace zevrin::local {

class ReplicationRoom;
class StateChannel;

/// A client in a room, as long as this object lives: hands what it says to the room, and tells it
/// what the room holds.
class ClientConnection {
 public:
  ClientConnection(quellin::ClientID id, const quellin::wire::ConnectInfo& info,
                   std::shared_ptr<Line> line, ReplicationRoom& room,
                   const quellin::IDateTimeProvider& clock);
  ~ClientConnection();
  ClientConnection(const ClientConnection&) = delete;
  ClientConnection& operator=(const ClientConnection&) = delete;

  const quellin::ClientID id;
  const quellin::ConnectionType type;
  ClientEntityIDs ids;
  std::string Name() const;  // for the log
  bool Uses(const std::shared_ptr<Line>& line) const { return line_ == line; }

  /// What has come over its line, from behind the line's header. Throws when it makes no sense.
  void Receive(quellin::wire::InOctetStream& packet);
  /// Sends when a packet is due, and notices when the client has fallen silent.
  void Update();

  /// Ends the connection and tells the client why.
  void Close(quellin::ConnectionCloseReason reason, const quellin::CustomPayload& payload = {});
  bool IsClosed() const { return isClosed_; }

  // What the room tells it. Commands and inputs name entities by their absolute ids.
  void Tell(const quellin::IEntityCommand& command, quellin::ChannelID channel);
  void Tell(const quellin::IEntityInput& input, quellin::ChannelID channel);
  void Remove(const RoomEntity& entity, quellin::DestroyReason reason);

  /// The client has made this entity, or must not make the one that it calls so.
  void Accept(const RoomEntity& entity);
  void Refuse(quellin::Entity relative, quellin::ChannelID channel, quellin::DestroyReason reason);

  /// The client wants to know when it has all entities that were there at this revision.
  void AskForEntities(bool isLive, bool isGlobal, Revision now);

 private:
  /// Commands that came before it was their turn.
  struct OrderedCommands {
    quellin::wire::MessageID next;
    std::map<int, std::shared_ptr<quellin::IEntityCommand>> early;
  };
  struct Query {
    bool isLive = false;
    bool isGlobal = false;
    Revision asked = 0;
  };

  void Welcome();
  void Leave(quellin::ConnectionCloseReason reason);
  void Handle(const quellin::wire::OobMessage& message);

  void ReadPayload(quellin::wire::InOctetStream& packet);
  void ReadBody(quellin::ChannelID channel, quellin::wire::InBitStream& body,
                quellin::AbsoluteSimulationFrame frame, const quellin::Vector3d& floatingOrigin);
  void ReadOrderedBody(quellin::ChannelID channel, quellin::wire::InBitStream& body);

  void Queue(quellin::MessageType type, quellin::wire::SerializedEntityMessage message,
             quellin::ChannelID channel);
  void SendPackets();
  bool SendPacket(bool evenIfEmpty);
  void HandleDelivery(quellin::wire::DeliveryInfo info);
  void AnswerQuery();

  const quellin::wire::ConnectInfo info_;
  const std::shared_ptr<Line> line_;
  ReplicationRoom& room_;
  const quellin::IDateTimeProvider& clock_;
  const std::uint16_t mtu_;
  bool isClosed_ = false;
  quellin::UtcTime lastHeard_, nextSend_;

  quellin::wire::Ostel ostel_;
  std::unique_ptr<quellin::wire::OutOctetStream> packet_, lastPacket_;
  std::deque<std::vector<PacketDraft::Outcome>> onTheirWay_;  // by packet

  quellin::Vector3d floatingOrigin_;  // the client's latest
  const quellin::wire::MessageDeserializer reader_;
  std::map<quellin::ChannelID, FragmentCollector> fragments_;
  std::map<quellin::ChannelID, OrderedCommands> ordered_;

  std::map<quellin::ChannelID, std::unique_ptr<OutChannel>> channels_;
  std::map<quellin::ChannelID, StateChannel*> states_;  // of the channels that carry entities
  quellin::Entity connection_;                          // stands for the client in the room
  Query query_;
};

}  // namespace zevrin::local
