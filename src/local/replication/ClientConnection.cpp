/*
 * Keeps one client in step with its room over packets that may get lost. Receive takes a packet
 * apart by channel and hands updates, commands and inputs to the room; Update watches for silence
 * and sends when it is time. What the client is to be told waits in a channel until SendPacket
 * drafts it, and the outcomes of each packet are kept in order of sending until HandleDelivery
 * learns whether it arrived. The constructor enters the room and the destructor leaves it, so the
 * room must outlive the connection.
 */
#include "local/replication/ClientConnection.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "local/replication/BuiltInRecords.h"
#include "local/replication/FragmentedChannel.h"
#include "local/replication/OrderedChannel.h"
#include "local/replication/ReplicationRoom.h"
#include "local/replication/StateChannel.h"
#include "quellin/foundation/Version.h"
#include "quellin/wire/Deserialize.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/TcpFrames.h"

namespace zevrin::local {

using namespace quellin;
using namespace quellin::wire;

namespace {

// The client names the packet size it wants; the constructor holds it between this and
// kLargestPacket.
constexpr std::uint16_t kSmallestMtu = 256;
constexpr std::uint32_t kLargestPacket = TcpFrame::MaxPacketSize;
constexpr int kPacketsAtOnce = 16;  // half of what may be on its way
constexpr int kOrderedWindow = 512;
// Two origins at opposite ends are 3.4e38 apart on an axis, just below the largest float of about
// 3.403e38.
constexpr double kFarthestOrigin = 1.7e38;  // what lies between two of them still fits a float
// Leaves wide room below the end of 64 bits for sums with a frame.
constexpr std::int64_t kLastFrame = std::int64_t{1} << 48;

bool IsOrdered(ChannelID channel) {
  return channel == ChannelID::Ordered || channel == ChannelID::FragmentedOrdered;
}
// Names the two that are not, so Voice counts as fragmented, and so would a channel added later.
bool IsFragmented(ChannelID channel) {
  return channel != ChannelID::Default && channel != ChannelID::Ordered;
}

}  // namespace

ClientConnection::ClientConnection(ClientID id, const ConnectInfo& info, std::shared_ptr<Line> line,
                                   ReplicationRoom& room, const IDateTimeProvider& clock)
    : id(id),
      type(info.isSimulator ? ConnectionType::Simulator : ConnectionType::Client),
      ids(room.IDs()),
      info_(info),
      line_(std::move(line)),
      room_(room),
      clock_(clock),
      mtu_(std::clamp<std::uint16_t>(info.mtu, kSmallestMtu, kLargestPacket)),
      lastHeard_(clock.UtcNow()),
      ostel_(room.logger),
      packet_(std::make_unique<OutOctetStream>(kLargestPacket)),
      lastPacket_(std::make_unique<OutOctetStream>(kLargestPacket)),
      reader_(room.schema, room.logger) {
  for (const ChannelID channel : {ChannelID::Voice, ChannelID::Default, ChannelID::Ordered,
                                  ChannelID::Fragmented, ChannelID::FragmentedOrdered}) {
    auto& out = channels_[channel];
    if (IsOrdered(channel)) {
      out = std::make_unique<OrderedChannel>();
    } else {
      auto state = std::make_unique<StateChannel>(channel, id, ids, room);
      // Taken before the move. The channel ends up owned by channels_, perhaps inside a
      // FragmentedChannel, and this plain pointer is good as long as it stays there.
      states_[channel] = state.get();
      out = std::move(state);
    }
    if (IsFragmented(channel)) out = std::make_unique<FragmentedChannel>(std::move(out));
  }
  ostel_.connected = true;
  ostel_.OnDeliveryInfo.Add(this, &ClientConnection::HandleDelivery);
  // The room gets a reference to this object here, so the channels have to be in place by now.
  connection_ = room.Enter(*this, info.scene);
  room.Say(TextOf(Name(), " comes from ", line_->Address()));
  Welcome();
}

ClientConnection::~ClientConnection() {
  // Close and Leave only mark the connection as closed; it goes out of the room here.
  room_.Leave(*this);
}

std::string ClientConnection::Name() const {
  return TextOf(type == ConnectionType::Simulator ? "simulator " : "client ", id);
}

// May be sent more than once, when the client asks again: id and mtu stay the same, the frame is
// the current one.
void ClientConnection::Welcome() {
  line_->Tell(ConnectResponse{.clientID = id,
                              .sendFrequency = room_.settings.sendFrequency,
                              .simulationFrame = static_cast<std::uint64_t>(room_.Frame().frame),
                              .mtu = mtu_});
}

// Only the first call counts, and none after the client itself has gone, so it is told one reason
// at most.
void ClientConnection::Close(ConnectionCloseReason reason, const CustomPayload& payload) {
  if (isClosed_) return;
  Leave(reason);
  line_->Tell(DisconnectRequest{reason, payload});
}

// Ends the connection without a word to the client, for when it has said so itself or its line is
// shut.
void ClientConnection::Leave(ConnectionCloseReason reason) {
  isClosed_ = true;
  room_.Say(TextOf(Name(), " goes: ", reason));
}

// Receiving

void ClientConnection::Receive(InOctetStream& packet) {
  // A packet that Ostel turns down is no sign of life: lastHeard_ stays as it was, and the timeout
  // runs on.
  if (isClosed_ || !ostel_.ReadHeader(packet)) return;
  lastHeard_ = clock_.UtcNow();
  if (FendleHeader::Deserialize(packet).mode == FendleHeader::Mode::OobMode) {
    Handle(DeserializeOobMessage(packet, Version::CurrentVersion));
  } else {
    ReadPayload(packet);
  }
}

void ClientConnection::Handle(const OobMessage& message) {
  if (const auto* const request = std::get_if<ConnectRequest>(&message)) {
    // Either it has not heard the answer, or somebody else has got its address.
    if (request->info.authToken == info_.authToken) return Welcome();
    Leave(ConnectionCloseReason::SocketClosedByPeer);
  } else if (const auto* const end = std::get_if<DisconnectRequest>(&message)) {
    Leave(end->reason);
  } else if (const auto* const kick = std::get_if<KickRequest>(&message)) {
    room_.Kick(*this, kick->clientID, kick->hostPayload);
  }
}

void ClientConnection::ReadPayload(InOctetStream& packet) {
  const auto header = PacketHeader::Deserialize(packet);
  const AbsoluteSimulationFrame frame = header.simulationFrame;
  InBitStream bits = header.OpenBitStream(packet);
  const Vector3d origin = ReadFloatingOrigin(bits);
  // Checked before it is kept, so a refused packet leaves the last good origin in place.
  if (!origin.IsWithinRange(kFarthestOrigin)) throw std::out_of_range("A floating origin too far");
  floatingOrigin_ = origin;
  while (const auto channel = ReadChannelID(bits)) {
    // Without this, fragments_ and ordered_ would gain an entry for whatever number a client
    // sends.
    if (!channels_.contains(*channel)) throw std::out_of_range("An unknown channel");
    if (IsFragmented(*channel)) {
      // A body may be spread over several packets, so the callback gets the frame and origin that
      // go with the body rather than using this packet's.
      fragments_[*channel].Read(bits, frame, origin,
                                [&](auto& body, auto bodyFrame, auto& bodyOrigin) {
                                  ReadBody(*channel, body, bodyFrame, bodyOrigin);
                                });
    } else {
      ReadBody(*channel, bits, frame, origin);
    }
  }
}

void ClientConnection::ReadBody(ChannelID channel, InBitStream& body, AbsoluteSimulationFrame frame,
                                const Vector3d& floatingOrigin) {
  // Checked here and not in ReadPayload, because a body put together from fragments brings its own
  // frame.
  if (frame < 0 || frame > kLastFrame) throw std::out_of_range("A frame of another age");
  if (IsOrdered(channel)) return ReadOrderedBody(channel, body);
  while (const auto type = ReadMessageType(body)) {
    if (type == MessageType::EcsWorldUpdate) {
      std::vector<Rented<IncomingEntityUpdate>> updates;
      ReadWorldUpdate(updates, frame, floatingOrigin, room_.schema, body, channel, room_.logger);
      // The room is touched only after the whole update has been read, so one that breaks off
      // halfway changes nothing.
      for (const auto& update : updates) room_.Apply(*this, *update);
    } else if (type == MessageType::Command) {
      MessageDeserializer::Commands commands;
      reader_.ReadCommands(commands, body);
      for (const auto& command : commands) room_.Relay(*this, *command, channel);
    } else if (type == MessageType::Input) {
      MessageDeserializer::Inputs inputs;
      reader_.ReadInputs(inputs, body);
      for (const auto& input : inputs) room_.Relay(*this, *input, channel);
    } else {
      // Ends the reading of the packet; messages before this one have already reached the room.
      throw std::runtime_error("An unknown kind of message");
    }
  }
}

void ClientConnection::ReadOrderedBody(ChannelID channel, InBitStream& body) {
  MessageDeserializer::OrderedCommands commands;
  reader_.ReadOrderedCommands(commands, body);
  auto& [next, early] = ordered_[channel];
  for (auto& [number, command] : commands) {
    // A number 512 or more ahead is dropped. emplace keeps the first of two with the same number,
    // so a command that comes twice while it waits counts once.
    if (next.Distance(number) < kOrderedWindow) early.emplace(number.Value(), std::move(command));
  }
  // Runs until the first gap. If 5 is next and 6 and 7 have come, both wait; once 5 is there, all
  // three go out in order and 8 is next.
  while (const auto command = early.extract(next.Value())) {
    // Moves on before the relay: the command is already out of `early`, so if Relay throws, the
    // channel doesn't wait for it for good.
    next = next.Next();
    room_.Relay(*this, *command.mapped(), channel);
  }
}

// Sending

void ClientConnection::Update() {
  if (isClosed_) return;
  const UtcTime now = clock_.UtcNow();
  if (!line_->IsOpen()) return Leave(ConnectionCloseReason::SocketClosedByPeer);
  if (now - lastHeard_ > room_.settings.disconnectTimeout) {
    return Close(ConnectionCloseReason::Timeout);
  }
  if (now < nextSend_) return;
  constexpr std::chrono::nanoseconds kSecond = std::chrono::seconds(1);
  // Counts from the time that was due, so a late call doesn't slow the rate, yet never lies in the
  // past, so a pause brings no burst. At 20 a second, due at 100 ms and called at 103, the next is
  // due at 150; called at 400, it is due at 400.
  nextSend_ = std::max(nextSend_ + kSecond / room_.settings.sendFrequency, now);
  // Comes first so that the answer can go out with the packets of this turn.
  AnswerQuery();
  SendPackets();
}

void ClientConnection::SendPackets() {
  // The client acknowledges what has come when it hears of the last packet again.
  if (!ostel_.CanSend()) return line_->Send(*lastPacket_);
  // Ends early when SendPacket had nothing to tell or Ostel lets no more packets be on their way.
  for (int count = 0; count < kPacketsAtOnce && ostel_.CanSend(); ++count) {
    const bool mustGo = count == 0;  // it carries the room's clock
    if (!SendPacket(mustGo)) return;
  }
}

/// False when there was nothing to tell.
bool ClientConnection::SendPacket(bool evenIfEmpty) {
  const AbsoluteSimulationFrame frame = room_.Frame();
  packet_->Reset();
  // Leaves a gap in front for the line's own header.
  packet_->Seek(line_->HeaderSize());
  const OstelHeader header = ostel_.WriteHeader(*packet_, true);
  FendleHeader{FendleHeader::Mode::NormalMode}.Serialize(*packet_);
  PacketHeader{.simulationFrame = frame}.Serialize(*packet_);

  const std::uint32_t headers = packet_->Position();
  OutBitStream bits(*packet_);
  SerializerContext ctx(bits, room_.logger);
  // With an mtu of 1200 and 20 octets of headers, 9440 bits are left. The subtraction is unsigned,
  // so the headers must stay smaller than kSmallestMtu.
  ctx.preferredMaxBitCount = 8 * (mtu_ - headers);  // only what is larger itself passes that
  std::vector<PacketDraft::Outcome> outcomes;
  PacketDraft draft{ctx, frame, floatingOrigin_, outcomes};
  WriteFloatingOrigin(floatingOrigin_, ctx);
  {
    // Keeps room for the end mark, which the channels might otherwise use up.
    const auto endOfChannels = NewEndOfChannelsReservationScope(ctx);
    for (const auto& [channel, body] : channels_) {
      const std::uint32_t start = bits.Position();
      WriteChannelID(channel, ctx);
      // Takes back the channel's id as well, since a reader expects a body behind it. The map goes
      // by ChannelID, so lower ones get the space first.
      if (!body->Write(draft)) bits.Seek(start);
    }
    WriteEndOfChannels(ctx);
  }
  bits.Flush();
  const bool isEmpty = outcomes.empty();
  // Nothing has been reported to Ostel yet, so a dropped draft isn't awaited and needs no entry in
  // onTheirWay_.
  if (isEmpty && !evenIfEmpty) return false;

  ostel_.OnPacketSent(header.packetID, true);
  // An empty packet gets its entry too. HandleDelivery takes one for each report, so a missing one
  // would match all later reports to the wrong packets.
  onTheirWay_.push_back(std::move(outcomes));
  line_->Send(*packet_);
  // Keeps what was just sent for SendPackets to repeat; the older buffer is written over next
  // time.
  std::swap(packet_, lastPacket_);
  return !isEmpty;
}

/// Each packet that was sent comes here once, in order.
void ClientConnection::HandleDelivery(DeliveryInfo info) {
  if (onTheirWay_.empty()) throw std::runtime_error("It has a packet that was never sent");
  const auto outcomes = std::move(onTheirWay_.front());
  onTheirWay_.pop_front();
  for (const auto& outcome : outcomes) outcome(info.wasDelivered);
}

void ClientConnection::Tell(const IEntityCommand& command, ChannelID channel) {
  // The copy gets this client's ids, while the caller's command keeps the absolute ones.
  const auto own = command.Clone();
  own->MapToRelative(ids, room_.logger);
  Queue(MessageType::Command, room_.messages.SerializeCommand(*own, BitTags::None, true), channel);
}

void ClientConnection::Tell(const IEntityInput& input, ChannelID channel) {
  InputData data;
  data.input = input.Clone();
  data.input->MapToRelative(ids, room_.logger);
  // Read after the mapping, so that it is the client's id too.
  data.entity = data.input->entity;
  data.frame = input.frame;
  Queue(MessageType::Input, room_.messages.SerializeInput(data, input.routing, BitTags::None),
        channel);
}

/// Throws, at whoever has sent it, for a message that would hold up all behind it for good.
void ClientConnection::Queue(MessageType type, SerializedEntityMessage message, ChannelID channel) {
  constexpr std::uint32_t kHeaderOctets = 12;
  // Only a fragmented channel can split a message; on the others it has to fit into one packet,
  // less the headers.
  if (!IsFragmented(channel)) {
    message = CheckSize(std::move(message),
                        LargestMessageBitCount(kLargestPacket - kHeaderOctets, BitTags::None));
  }
  channels_.at(channel)->Add(type, std::move(message));
}

void ClientConnection::Accept(const RoomEntity& entity) {
  // at() throws for the ordered channels, which have no StateChannel.
  states_.at(entity.channel)->Introduce(entity);
}

void ClientConnection::Remove(const RoomEntity& entity, DestroyReason reason) {
  // The channel shares `ids`, so it is told while the entity still has its mapping.
  states_.at(entity.channel)->Remove(entity, reason);
  ids.Remove(entity.id);
}

void ClientConnection::Refuse(Entity relative, ChannelID channel, DestroyReason reason) {
  states_.at(channel)->Refuse(relative, reason);
}

void ClientConnection::AskForEntities(bool isLive, bool isGlobal, Revision now) {
  // Merges with a question that is still open: one answer then covers both kinds, as of the later
  // revision.
  query_ = {query_.isLive || isLive, query_.isGlobal || isGlobal, now};
}

// Gives no answer until the client knows each entity that counts, and tries again at the next
// sending. With a question asked at revision 10, an entity created at 12 doesn't hold it up. An
// `asked` of 0 means that no question is open.
void ClientConnection::AnswerQuery() {
  if (query_.asked == 0) return;
  for (const auto& [entity, state] : room_.Entities()) {
    if (state.created > query_.asked || state.IsQuery()) continue;
    if (!states_.at(state.channel)->Knows(entity)) return;
  }
  Tell(*MakeQuerySynced(room_.schema, connection_, query_.isLive, query_.isGlobal),
       ChannelID::Default);
  query_ = {};
}

}  // namespace zevrin::local
