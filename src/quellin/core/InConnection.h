#pragma once
#include <memory>

#include "quellin/core/ChannelMap.h"
#include "quellin/core/IInNetworkChannel.h"
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/Logger.h"
#include "quellin/wire/InOctetStream.h"

namespace quellin::core {

/// Reads packets into the channels, and hands over what has become usable.
class InConnection {
 public:
  using Channels = ChannelMap<IInNetworkChannel>;

  InConnection(Channels channels, const IEntityRegistry& entityRegistry, IInListener& listener,
               const Logger& logger)
      : entityRegistry_(entityRegistry), listener_(listener), logger_(logger.With<InConnection>()) {
    for (auto& [id, channel] : channels) AddChannel(id, std::move(channel));
  }

  /// Before the first packet.
  void AddChannel(ChannelID id, std::unique_ptr<IInNetworkChannel> channel) {
    AddChannelTo(channels_, id, std::move(channel));
  }

  void SetMaximumTransmissionUnit(int mtu);

  /// The packet stands behind its headers. Throws when it makes no sense.
  void ProcessIncomingPacket(wire::InOctetStream& packet);

  void Clear();

 private:
  bool ReadMultipleChannels(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame);
  Vector3d ReadFloatingOrigin(wire::InBitStream& stream) const;
  bool FlushChangeBuffer();

  Channels channels_;
  const IEntityRegistry& entityRegistry_;
  IInListener& listener_;
  const Logger logger_;
  RefsResolver refsResolver_;
  int fullPacketOctets_ = 0;  // a packet of so many counts as full
};

}  // namespace quellin::core
