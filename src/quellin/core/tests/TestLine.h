#pragma once
#include <deque>
#include <memory>

#include "quellin/core/AckedEntities.h"
#include "quellin/core/IOutNetworkChannel.h"
#include "quellin/core/tests/Journal.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/tests/TestClock.h"
#include "quellin/wire/tests/TestPacket.h"

namespace quellin::core {

/// A channel's two ends and the packets between them, whose fate the test decides in the order of
/// sending, as the reliability layer reports it.
struct TestLine {
  explicit TestLine(wire::BitTags tags = wire::BitTags::None) : tags(tags) {}

  /// Sends a packet; false when the channel had nothing to say, and the packet is empty.
  bool Send(std::uint32_t octets = 1280, bool holdOnToCommands = false) {
    auto packet = std::make_unique<wire::TestPacket>(octets, tags);
    packet->ctx.SetBitsRemainingInEmptyPacket();
    const std::uint32_t start = packet->bits.Position();
    const bool hasBody = out->Serialize(packet->ctx, ++frame, {}, holdOnToCommands);
    if (!hasBody) packet->bits.Seek(start);
    out->MarkAsSent(++lastID);
    packets.push_back({lastID, hasBody, std::move(packet)});
    return hasBody;
  }
  void Deliver() {
    const auto& [id, hasBody, packet] = packets.front();
    if (hasBody) {
      wire::InBitStream stream = packet->Read();
      in->Deserialize(stream, frame, {});
      EXPECT_TRUE(stream.IsEof());
      Flush();
    }
    out->OnDeliveryInfo(id, true);
    packets.pop_front();
  }
  void Lose() {
    out->OnDeliveryInfo(packets.front().id, false);
    packets.pop_front();
  }
  void Flush() {
    do {
      resolver.Clear();
      in->GetRefsInfos(resolver);
      resolver.Resolve(receiver);
    } while (in->FlushBuffer(resolver, receiver));
  }

  /// What has been received since the last call.
  std::vector<std::string> News() { return std::exchange(receiver.lines, {}); }

  struct Packet {
    std::uint32_t id;
    bool hasBody;
    std::unique_ptr<wire::TestPacket> packet;
  };

  const wire::BitTags tags;
  const TestSchema schema;
  const Logger logger = Log::GetLogger<TestLine>();
  TestClock clock;
  Stats stats;
  AckedEntities ackedEntities;
  Journal receiver;
  RefsResolver resolver;
  std::unique_ptr<IOutNetworkChannel> out;
  std::unique_ptr<IInNetworkChannel> in;
  std::deque<Packet> packets;
  std::uint32_t lastID = 0;
  std::int64_t frame = 1000;
};

}  // namespace quellin::core
