/*
 * Times the writing and the reading of one packet, and counts the memory taken on the way. Crowd
 * prepares a hundred updates once; WriteInto() puts them into a packet, and ReadFrom() takes the
 * parts out in the very order in which they were written, so the two have to be changed together.
 * Streams and vectors are reused from packet to packet. Each benchmark runs its path before it
 * makes a Meter, since whatever is allocated after that moment counts.
 */
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/Deserialize.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/Ostel.h"
#include "quellin/wire/PacketHeader.h"
#include "quellin/wire/Serialize.h"
#include "quellin/wire/tests/AvatarSchema.h"

// Packets full of avatars that move, turn, look around and tell their name, written and read as the
// client does it. Allocations must come to 0 a packet once everything is warm.

namespace quellin::wire {
namespace {

using namespace avatars;

// Stands in the packet's header and on the components, so their age in the packet is the
// difference to this number.
constexpr std::int64_t kFrame = 100000;

/// Counts what happens between its making and its Report().
class Meter {
 public:
  // Remembers the count so far, so a Meter has to be made after the warm-up and right before the
  // loop.
  explicit Meter(benchmark::State& state) : state_(state), allocationsBefore_(allocations) {}

  void Report(std::size_t updatesPerPacket) {
    // Iterations stand for packets, as a loop handles one packet each time. To be called after the
    // loop, when their number is final: 50 allocations in 1000 packets make 0.05.
    const auto packets = static_cast<double>(state_.iterations());
    const auto allocated = static_cast<double>(allocations - allocationsBefore_);
    // kIsRate divides the sum by the time of the run, which makes it updates a second.
    state_.counters["updates"] = benchmark::Counter(packets * static_cast<double>(updatesPerPacket),
                                                    benchmark::Counter::kIsRate);
    state_.counters["updates/packet"] = static_cast<double>(updatesPerPacket);
    state_.counters["allocations/packet"] = allocated / packets;
  }

 private:
  benchmark::State& state_;
  const std::int64_t allocationsBefore_;
};

class Crowd {
 public:
  Crowd() {
    for (std::uint32_t i = 0; i < 100; ++i) {
      const float at = static_cast<float>(i);
      updates_.push_back(OutgoingEntityUpdate::New());
      OutgoingEntityUpdate& update = *updates_.back();
      update.operation = EntityOperation::Update;
      // Positions carry one of four ages: avatar 7 has 7 % 4 = 3 and is stamped 99997, the others
      // parts 100000. Both quaternions have length 1, for example 0.6² + 0.8² = 1.
      for (const auto& data :
           {Position::New({at, 1.5f, -at}, kFrame - i % 4),
            Rotation::New({0, 0.6f, 0, 0.8f}, kFrame),
            Look::New({0.36f, 0.48f, 0.48f, 0.64f}, kFrame),
            Name::New("Somebody with a long name " + std::to_string(i), kFrame)}) {
        update.components.UpdateComponent(ComponentChange(data));
      }
      // A change holds a plain pointer to an update that updates_ owns, so updates_ must keep it
      // as long as changes_ is in use. The entities are numbered from 0x8000 on.
      changes_.push_back({{0x8000 + i, 0}, &update, {.operation = EntityOperation::Update}});
    }
  }

  /// Fills a packet and returns how many avatars it holds.
  std::size_t WriteInto(OutOctetStream& packet) {
    written_.clear();
    packet.Reset();
    // Leaves four octets free ahead of the headers; ReadFrom() skips the same four.
    packet.Seek(4);
    OstelHeader{.isReliable = true}.Serialize(packet);
    FendleHeader{FendleHeader::Mode::NormalMode}.Serialize(packet);
    PacketHeader{.simulationFrame = kFrame}.Serialize(packet);
    // From here on bits are written instead of octets, so the three headers have to be complete by
    // now.
    OutBitStream bits(packet);
    SerializerContext ctx(bits, logger_);
    WriteFloatingOrigin({}, ctx);
    const auto endOfChannels = NewEndOfChannelsReservationScope(ctx);
    WriteChannelID(ChannelID::Default, ctx);
    ctx.SetBitsRemainingInEmptyPacket();
    {
      // The block ends this reservation before the end of the channels is written, while the outer
      // one lasts until the method returns.
      const auto endOfMessages = NewEndOfMessagesReservationScope(ctx);
      WriteEntityUpdates(written_, changes_, kFrame, schema_, ctx);
      WriteEndOfMessages(ctx);
    }
    WriteEndOfChannels(ctx);
    // Brings the last, partly filled octet into the packet before anybody reads it.
    bits.Flush();
    return written_.size();
  }

  std::size_t ReadFrom(InOctetStream& packet) {
    received_.clear();
    packet.ReadOctets(4);
    OstelHeader::Deserialize(packet);
    FendleHeader::Deserialize(packet);
    const auto header = PacketHeader::Deserialize(packet);
    InBitStream bits = header.OpenBitStream(packet);
    const Vector3d origin = ReadFloatingOrigin(bits);
    // Both loops run until a read yields nothing, at the end marks of the channels and of the
    // messages. The type of a message isn't looked at, as WriteInto() writes no other than entity
    // updates.
    while (const auto channel = ReadChannelID(bits)) {
      while (ReadMessageType(bits)) {
        ReadWorldUpdate(received_, header.simulationFrame, origin, schema_, bits, *channel,
                        logger_);
      }
    }
    return received_.size();
  }

 private:
  AvatarSchema schema_;
  Logger logger_ = Log::GetLogger<Crowd>();
  std::vector<Rented<OutgoingEntityUpdate>> updates_;
  std::vector<EntityChange> changes_;
  std::vector<Entity> written_;
  std::vector<Rented<IncomingEntityUpdate>> received_;
};

void WritePackets(benchmark::State& state) {
  Crowd crowd;
  OutOctetStream packet(1280);
  // Untimed: the first packet lets the buffers grow, and they are used again in the loop.
  std::size_t avatars = crowd.WriteInto(packet);
  Meter meter(state);
  for (auto _ : state) avatars = crowd.WriteInto(packet);
  meter.Report(avatars);
}
BENCHMARK(WritePackets);

void ReadPackets(benchmark::State& state) {
  Crowd crowd;
  OutOctetStream sent(1280);
  crowd.WriteInto(sent);
  InOctetStream packet;
  std::size_t avatars = 0;
  // The first round rents its updates and holds them; the second gives them back by clearing
  // received_ and rents again. After both, the loop repeats what has been done before.
  for (int warmUp = 0; warmUp < 2; ++warmUp) {
    packet.ResetAndWrite(sent.Octets());
    avatars = crowd.ReadFrom(packet);
  }
  Meter meter(state);
  for (auto _ : state) {
    // Reading uses the packet up, so it is filled again each time, and that copy is part of the
    // time.
    packet.ResetAndWrite(sent.Octets());
    avatars = crowd.ReadFrom(packet);
  }
  meter.Report(avatars);
}
BENCHMARK(ReadPackets);

}  // namespace
}  // namespace quellin::wire
