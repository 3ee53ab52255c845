/*
 * Plays the replication server for a client under test, with real packet headers and serializers
 * but a transport in memory. The client obtains its transport through Create; from then on each
 * Step takes what the client has sent, feeds it to the journal or the list of out-of-band
 * messages, and queues an acknowledgement. Send, SendRaw and Tell put packets straight into the
 * transport's incoming queue, where the next Step may lose, repeat, delay or shuffle them if the
 * test asks for a bad line. Create must come before any of these calls, since it sets up the
 * transport and the reliability layer that they use.
 */
#pragma once
#include <algorithm>
#include <iterator>
#include <random>
#include <vector>

#include "quellin/core/BuiltInChannels.h"
#include "quellin/core/tests/Journal.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/Version.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/OobMessages.h"
#include "quellin/wire/Ostel.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/tests/FakeTransport.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::core {

/// The other end of a client's connection, in memory. It lets the client in, writes down what it
/// says, and says what the test wants.
class TestServer final : public wire::ITransportFactory {
 public:
  using Octets = std::vector<std::uint8_t>;

  Journal journal;                       // of what the client has said
  std::vector<std::string> oobMessages;  // without acknowledgements
  bool answers = true;                   // those who want to connect
  std::int64_t frame = 1000;
  double badness = 0;  // how many packets are lost; as many come twice, and as many late

  // Each call begins a new connection with fresh sequence state and an empty journal, while the
  // frame, the out-of-band messages and the late packets stay. The client owns the transport; this
  // class keeps a plain pointer, which is valid only as long as the client keeps the transport
  // alive.
  std::unique_ptr<wire::ITransport> Create(wire::IStats&, const Logger&) override {
    auto transport = std::make_unique<wire::FakeTransport>();
    transport_ = transport.get();
    ostel_ = std::make_unique<wire::Ostel>(logger_);
    ostel_->connected = true;
    inConnection_.Clear();
    journal = {};
    return transport;
  }

  const wire::FakeTransport& Transport() const { return *transport_; }

  /// Takes the client's packets, and acknowledges them.
  void Step() {
    frame += 3;
    // The exchange empties the sent queue, so each packet is handled once, and late_ brings in
    // those held back by the step before.
    for (const Octets& octets : Spoil(std::exchange(transport_->sent, {}), late_)) Receive(octets);
    // Comes after the receiving, so that its header can report the packets that have just arrived.
    Send(wire::Ack());
    // Spoils everything still waiting for the client, including what the test has sent since the
    // last step.
    transport_->incoming = Spoil(std::exchange(transport_->incoming, {}), lateBack_);
  }

  void Send(const wire::OobMessage& message) {
    SendPacket(wire::IsReliable(message), wire::FendleHeader::Mode::OobMode,
               [&](wire::OutOctetStream& stream) {
                 SerializeOobMessage(stream, message, Version::CurrentVersion);
               });
  }
  // Only the two headers go in front of the payload, so a packet header with its frame must be
  // part of it if the client is to find one.
  void SendRaw(const Octets& payload) {
    SendPacket(true, wire::FendleHeader::Mode::NormalMode,
               [&](wire::OutOctetStream& stream) { stream.WriteOctets(payload); });
  }

  struct News {
    Entity entity;
    EntityOperation operation = EntityOperation::Update;
    AuthorityType authority = AuthorityType::None;  // of the client
    std::vector<ComponentData> data;
    DestroyReason reason = DestroyReason::BadReason;
  };
  /// Sends a packet with news of entities.
  void Tell(const std::vector<News>& list) {
    // The changes hold pointers to these updates, so the updates must live until SendMessages has
    // returned.
    std::vector<Rented<OutgoingEntityUpdate>> updates;
    std::vector<EntityChange> changes;
    for (const auto& [entity, operation, authority, data, reason] : list) {
      auto& update = *updates.emplace_back(OutgoingEntityUpdate::New());
      update.operation = operation;
      for (const auto& record : data) update.components.UpdateComponent(ComponentChange(record));
      changes.push_back({entity, &update,
                         SerializedMeta{.version = entity.version,
                                        .hasStateAuthority = ControlsState(authority),
                                        .hasInputAuthority = ControlsInput(authority),
                                        .operation = operation,
                                        .destroyReason = reason}});
    }
    SendMessages([&](wire::SerializerContext& ctx) {
      std::vector<Entity> written;
      WriteEntityUpdates(written, changes, frame, schema_, ctx);
    });
  }
  void Tell(const IEntityCommand& command) {
    SendMessages([&](wire::SerializerContext& ctx) {
      std::vector<wire::SerializedEntityMessage> queue, written;
      queue.push_back(serializer_.SerializeCommand(command, wire::BitTags::None, true));
      WriteMessages(written, MessageType::Command, queue, ctx);
    });
  }

 private:
  // Wraps the messages as the client expects a normal packet: header with the frame, floating
  // origin, one channel, then the ends of messages and of channels. The writer supplies only the
  // messages in between.
  template <class Write>
  void SendMessages(const Write& write) {
    SendPacket(true, wire::FendleHeader::Mode::NormalMode, [&](wire::OutOctetStream& stream) {
      wire::PacketHeader{.simulationFrame = frame}.Serialize(stream);
      wire::OutBitStream bits(stream);
      wire::SerializerContext ctx(bits, logger_);
      WriteFloatingOrigin({}, ctx);
      WriteChannelID(ChannelID::Default, ctx);
      write(ctx);
      WriteEndOfMessages(ctx);
      WriteEndOfChannels(ctx);
      // Must come last and before SendPacket reads the octets, so that bits of an unfinished octet
      // get there too.
      bits.Flush();
    });
  }

  template <class Write>
  void SendPacket(bool isReliable, wire::FendleHeader::Mode mode, const Write& write) {
    // When the reliability layer can take no more reliable packets, the message is dropped without
    // a word and the writer is never called. Steps in which the client acknowledges earlier
    // packets make room again.
    if (isReliable && !ostel_->CanSend()) return;
    wire::OutOctetStream stream(1280);
    const auto header = ostel_->WriteHeader(stream, isReliable);
    // Receive reads in the same order: reliability header, mode, body.
    wire::FendleHeader{mode}.Serialize(stream);
    write(stream);
    ostel_->OnPacketSent(header.packetID, isReliable);
    transport_->incoming.emplace_back(stream.Octets().begin(), stream.Octets().end());
  }

  void Receive(const Octets& octets) {
    wire::InOctetStream stream(octets);
    if (!ostel_->ReadHeader(stream)) return;
    if (wire::FendleHeader::Deserialize(stream).mode == wire::FendleHeader::Mode::NormalMode) {
      return inConnection_.ProcessIncomingPacket(stream);
    }
    const auto message = wire::DeserializeOobMessage(stream, Version::CurrentVersion);
    if (std::get_if<wire::Ack>(&message)) return;
    oobMessages.push_back(ToString(message));
    // The request is written down even when it gets no answer, so a test can still see the
    // attempts.
    if (answers && std::get_if<wire::ConnectRequest>(&message)) {
      Send(wire::ConnectResponse{ClientID(9), 20, static_cast<std::uint64_t>(frame), 1000, {}});
    }
  }

  std::vector<Octets> Spoil(std::vector<Octets> packets, std::vector<Octets>& late) {
    // Packets held back last time arrive now and are not spoiled again, so none is late by more
    // than one step.
    std::vector<Octets> arrived = std::exchange(late, {});
    for (Octets& packet : packets) {
      // Three separate draws decide whether a packet is lost, doubled and late. The copy always
      // arrives now, so a packet that is doubled and late comes in two different steps.
      if (Happens()) continue;
      if (Happens()) arrived.push_back(packet);
      (Happens() ? late : arrived).push_back(std::move(packet));
    }
    // Without badness the order of sending is kept.
    if (badness > 0) std::ranges::shuffle(arrived, random_);
    return arrived;
  }
  // The draw lies from 0 up to but not including 1, so a badness of 0 never strikes and 0.1
  // strikes about one time in ten.
  bool Happens() { return std::uniform_real_distribution()(random_) < badness; }

  const TestSchema schema_;
  const Logger logger_ = Log::GetLogger<TestServer>();
  const wire::MessageSerializer serializer_{schema_, logger_};
  TestClock clock_;
  Stats stats_;
  // The schema, statistics, clock and logger must be declared above this member, because members
  // are initialised in the order of declaration.
  InConnection inConnection_{MakeInChannels(schema_, journal, stats_, clock_, logger_), journal,
                             journal, logger_};
  std::unique_ptr<wire::Ostel> ostel_;
  wire::FakeTransport* transport_ = nullptr;  // the client's
  std::vector<Octets> late_, lateBack_;
  // The fixed seed repeats the same run of luck each time, so a failing test can be run again.
  std::mt19937 random_{1};
};

}  // namespace quellin::core
