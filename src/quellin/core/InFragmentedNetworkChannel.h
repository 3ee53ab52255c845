#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "quellin/core/FragmentMap.h"
#include "quellin/core/IInNetworkChannel.h"
#include "quellin/foundation/Pool.h"
#include "quellin/wire/FragmentationSerializer.h"

namespace quellin::core {

/// Receives what an OutFragmentedNetworkChannel sends, puts it together and lets another channel
/// read it. A channel packet that is complete makes older ones worthless.
class InFragmentedNetworkChannel final : public IInNetworkChannel {
 public:
  explicit InFragmentedNetworkChannel(std::unique_ptr<IInNetworkChannel> wrappedChannel);

  bool Deserialize(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                   const Vector3d& floatingOrigin) override;
  void GetRefsInfos(RefsResolver& resolver) const override;
  bool FlushBuffer(const RefsResolver& resolver, IInListener& listener) override;
  void Clear() override;

 private:
  struct ChannelPacket {
    wire::ChunkedOutOctetStream data;
    FragmentMap fragments;
    std::optional<std::uint32_t> octetCount;  // once the last fragment is there
    AbsoluteSimulationFrame referenceFrame;   // what the values in it count from
    Vector3d floatingOrigin;

    void ResetState();
    bool IsComplete() const { return octetCount && fragments.IsWhole(*octetCount); }
  };

  void ReadFragments(ChannelPacket* channelPacket, wire::InBitStream& stream,
                     AbsoluteSimulationFrame packetFrame, const Vector3d& floatingOrigin);
  ChannelPacket* TryGetChannelPacket(wire::ChannelPacketID id);
  bool ReadCompleteChannelPackets(wire::BitTags tags);
  Rented<ChannelPacket> TakeOldest();

  const std::unique_ptr<IInNetworkChannel> wrappedChannel_;
  const wire::FragmentationSerializer fragmentationSerializer_;
  const Pool<ChannelPacket> spareChannelPackets_;

  std::vector<Rented<ChannelPacket>> channelPackets_;  // with the numbers behind the last one taken
  wire::ChannelPacketID lastTakenID_;
};

}  // namespace quellin::core
