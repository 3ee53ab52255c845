#pragma once
#include <cstdint>

#include "engine/text/Enumeration.h"
#include "quellin/foundation/SimulationFrame.h"
#include "quellin/wire/InBitStream.h"

namespace quellin::wire {

class InOctetStream;
class OutOctetStream;

/// What a server may say about the simulation in front of a packet. A client never does.
enum class SpecialCommand : std::uint8_t { Normal, Reset, Syncing, Synced };
BOOST_DESCRIBE_ENUM(SpecialCommand, Normal, Reset, Syncing, Synced)

/// Stands before the bits of a normal packet.
struct PacketHeader {
  AbsoluteSimulationFrame simulationFrame;  // the sender's
  BitTags tags = BitTags::None;
  SpecialCommand specialCommand = SpecialCommand::Normal;
  int clockSpeedFactorTimesThousand = 1000;  // 0 where the command has none

  /// Writes frame and tags.
  void Serialize(OutOctetStream& stream) const;
  static PacketHeader Deserialize(InOctetStream& stream);

  /// Reads the bits behind this header.
  InBitStream OpenBitStream(const InOctetStream& stream) const;
};

}  // namespace quellin::wire
