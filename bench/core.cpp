/*
 * Runs a real ClientCore against a server that lives in the same process and measures only the
 * client's share of each frame. World writes packets into toClient, Wire hands them to the client,
 * and what the client sends comes back through fromClient. The connection has to be accepted and
 * the avatars created before updates make sense, and 200 frames pass before counting starts. The
 * server's work falls between the timed parts, so neither its time nor its allocations count.
 */
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "quellin/core/ClientCore.h"
#include "quellin/core/tests/TestSchema.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/tests/TestClock.h"

// What one client costs the main thread in each frame: it follows 1,000 avatars of others, which
// all move, turn and look around 20 times a second, and moves one of its own. Allocations must come
// to 0 a frame once everything is warm.

namespace quellin::core {
namespace {

constexpr std::uint32_t kAvatars = 1000;
constexpr std::int64_t kFramesPerUpdate = 3;  // of 60 a second

using Octets = std::vector<std::uint8_t>;

/// A server in memory. In each frame it tells of a third of the avatars.
class World {
 public:
  World() {
    ostel_.connected = true;
    // The bodies are written once, here. Later frames send the same ones again and put only fresh
    // headers before them.
    for (std::uint32_t first = 1; first <= kFramesPerUpdate; ++first) {
      bodies_.push_back(WriteBodies(first, EntityOperation::Update));
    }
  }

  /// Puts a frame's packets where the client will find them.
  void Frame(std::int64_t frame) {
    // The client's headers are read by the same ostel_ that writes the server's, and before this
    // frame's packets go out.
    for (const auto& packet : fromClient) {
      wire::InOctetStream stream(packet->Octets());
      ostel_.ReadHeader(stream);
    }
    fromClient.clear();
    // Entry 0 starts at avatar 1, so frame 2 sends entry 2 with avatars 3, 6 and so on up to 999,
    // and frame 3 sends entry 0 with 1 to 1000.
    for (const Octets& body : bodies_[frame % kFramesPerUpdate]) SendBody(body, frame);
  }
  void CreateAvatars(std::int64_t frame) {
    for (std::uint32_t first = 1; first <= kFramesPerUpdate; ++first) {
      for (const auto& body : WriteBodies(first, EntityOperation::Create)) SendBody(body, frame);
    }
  }

  void Accept() {
    Send(false, wire::FendleHeader::Mode::OobMode, [](wire::OutOctetStream& packet) {
      const wire::ConnectResponse response{ClientID(1), 20, 1, 1280, {}};
      SerializeOobMessage(packet, response, Version::CurrentVersion);
    });
  }

  // Wire::Send fills this one and Frame empties it; toClient is filled by Send below and emptied
  // by Wire::Receive.
  std::vector<Rented<wire::OutOctetStream>> fromClient;
  std::vector<Rented<wire::InOctetStream>> toClient;

 private:
  /// The packets for every third avatar, without their headers.
  std::vector<Octets> WriteBodies(std::uint32_t first, EntityOperation operation) {
    // The changes hold bare pointers to these updates, so this vector has to live until the last
    // packet is written.
    std::vector<Rented<OutgoingEntityUpdate>> updates;
    std::vector<EntityChange> changes;
    for (std::uint32_t i = first; i <= kAvatars; i += kFramesPerUpdate) {
      auto& update = *updates.emplace_back(OutgoingEntityUpdate::New());
      update.operation = operation;
      // Both rotations have length one: 0.36 + 0.64 for the first, and the squares of the second,
      // 0.1296 + 0.2304 + 0.2304 + 0.4096, also make 1.
      for (const auto& data :
           {Position::New({static_cast<float>(i), 1.5f, 7}, 1),
            Rotation::New({0, 0.6f, 0, 0.8f}, 1), Look::New({0.36f, 0.48f, 0.48f, 0.64f}, 1)}) {
        update.components.UpdateComponent(ComponentChange(data));
      }
      changes.push_back({{i}, &update, {.operation = operation}});
    }

    std::vector<Octets> bodies;
    std::vector<Entity> written;
    // Each pass fills one packet and goes on where the last one stopped, as written grows with
    // what has been put in. At least one change has to fit into an empty packet, or this would not
    // end.
    while (written.size() < changes.size()) {
      // Leaves 17 octets for the headers that Send and SendBody write before the body: packet_
      // holds 1280, so a body may have 1263.
      wire::OutOctetStream packet(1280 - 17);
      wire::OutBitStream bits(packet);
      wire::SerializerContext ctx(bits, logger_);
      wire::WriteFloatingOrigin({}, ctx);
      const auto endOfChannels = wire::NewEndOfChannelsReservationScope(ctx);
      wire::WriteChannelID(ChannelID::Default, ctx);
      {
        // The braces end this reservation before the channels are closed, while the outer one
        // lasts for the whole packet.
        const auto endOfMessages = wire::NewEndOfMessagesReservationScope(ctx);
        const auto rest = std::span(changes).subspan(written.size());
        wire::WriteEntityUpdates(written, rest, 1, schema_, ctx);
        wire::WriteEndOfMessages(ctx);
      }
      wire::WriteEndOfChannels(ctx);
      // Bits still held in the bit stream have to reach the packet before its octets are copied.
      bits.Flush();
      bodies.emplace_back(packet.Octets().begin(), packet.Octets().end());
    }
    return bodies;
  }

  void SendBody(const Octets& body, std::int64_t frame) {
    Send(true, wire::FendleHeader::Mode::NormalMode, [&](wire::OutOctetStream& packet) {
      wire::PacketHeader{.simulationFrame = frame}.Serialize(packet);
      packet.WriteOctets(body);
    });
  }

  // Writes a packet in the order the client reads it: the header of ostel_, the mode, then the
  // content. The result is copied into a rented stream, because packet_ is used again for the next
  // one.
  template <class Write>
  void Send(bool isReliable, wire::FendleHeader::Mode mode, const Write& write) {
    packet_.Reset();
    const auto header = ostel_.WriteHeader(packet_, isReliable);
    wire::FendleHeader{mode}.Serialize(packet_);
    write(packet_);
    // Tells ostel_ about the packet under the id that its own header was given.
    ostel_.OnPacketSent(header.packetID, isReliable);
    toClient.push_back(streams_.Rent());
    toClient.back()->ResetAndWrite(packet_.Octets());
  }

  const TestSchema schema_;
  const Logger logger_ = Log::GetLogger<World>();
  // Takes logger_ when it is made, so logger_ has to stay declared above it.
  wire::Ostel ostel_{logger_};
  wire::OutOctetStream packet_{1280};
  const Pool<wire::InOctetStream> streams_ = Pool<wire::InOctetStream>::Builder().Build();
  std::vector<std::vector<Octets>> bodies_;  // of each third
};

// Joins the client to World without a network: a sent packet is parked in fromClient, and
// receiving takes whatever waits in toClient.
class Wire final : public wire::ITransport {
 public:
  explicit Wire(World& world) : world_(world) {}
  wire::TransportState State() const override { return wire::TransportState::Open; }
  std::uint32_t HeaderSize() const override { return 0; }
  std::string Description() const override { return "Memory"; }
  // Raised within the call, so there is no wait for a connection.
  void Open(const EndpointData&, const ConnectionSettings&) override { OnOpen.Raise(); }
  void Close() override {}
  void Send(Rented<wire::OutOctetStream> packet) override {
    world_.fromClient.push_back(std::move(packet));
  }
  void Receive(std::vector<Rented<wire::InOctetStream>>& packets) override {
    for (auto& packet : world_.toClient) packets.push_back(std::move(packet));
    // The loop has moved the packets out but left their empty handles behind, which would be
    // handed over in the next frame.
    world_.toClient.clear();
  }

 private:
  World& world_;
};

class WireFactory final : public wire::ITransportFactory {
 public:
  explicit WireFactory(World& world) : world_(world) {}
  std::unique_ptr<wire::ITransport> Create(wire::IStats&, const Logger&) override {
    return std::make_unique<Wire>(world_);
  }

 private:
  World& world_;
};

void FollowAvatars(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  // Declared before the client and so destroyed after it, as the client's transport keeps a
  // reference to this world.
  World world;
  TestClock clock;
  const TestSchema schema;
  ClientCore client(schema, Log::GetLogger<ClientCore>(),
                    {std::make_shared<WireFactory>(world), nullptr, nullptr, clock});
  std::int64_t updates = 0;
  client.OnEntityUpdated.Add([&](Entity, const IncomingEntityUpdate&) { ++updates; });

  EndpointData endpoint;
  endpoint.host = "127.0.0.1";
  endpoint.port = 1;
  endpoint.schemaId = endpoint.authToken = "any";
  client.Connect(endpoint, nullptr, ConnectionType::Client);
  world.Accept();
  // The client has to take in the answer to its connection before it gets the avatars.
  client.UpdateReceiving();
  world.CreateAvatars(1);
  client.UpdateReceiving();
  const Entity own =
      client.CreateEntity(std::vector{Position::New({}, 1)}, false, ChannelID::Default);
  clock.Pass(std::chrono::seconds(1));
  client.UpdateSending();

  std::int64_t frame = 1;
  double time = 0;
  std::vector<ComponentData> movement;
  const auto runFrame = [&] {
    // Assigning reuses the vector's storage, so the vector itself takes no memory after the first
    // frame.
    movement.assign(1, Position::New({static_cast<float>(frame), 0, 0}, frame));
    client.NetworkTime().Step(time, false);
    client.UpdateReceiving();
    client.UpdateComponents(own, movement);
    client.UpdateSending();
  };
  const auto prepareFrame = [&] {
    // The avatars were created in frame 1, so the first frame prepared here is 2. Both clocks then
    // move on by a 60th of a second.
    world.Frame(++frame);
    time += 1.0 / 60;
    clock.Pass(std::chrono::microseconds(16667));
  };
  for (int warmUp = 0; warmUp < 200; ++warmUp) {
    prepareFrame();
    runFrame();
  }

  updates = 0;
  std::int64_t allocated = 0;
  for (auto _ : state) {
    prepareFrame();
    // Read after prepareFrame, which keeps the server's allocations out of the sum.
    const std::int64_t before = allocations;
    const auto start = Clock::now();
    runFrame();
    state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    allocated += allocations - before;
  }
  const auto frames = static_cast<double>(state.iterations());
  // Should come near 333, a third of 1,000. A much lower number means that the client did not take
  // in the updates, and its time says little.
  state.counters["updates/frame"] = static_cast<double>(updates) / frames;
  state.counters["allocations/frame"] = static_cast<double>(allocated) / frames;
}
BENCHMARK(FollowAvatars)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quellin::core
