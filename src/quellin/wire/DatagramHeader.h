#pragma once
#include <cstdint>

#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

/// Stands at the beginning of every packet that travels over UDP, in both directions.
struct DatagramHeader {
  static constexpr std::uint32_t Size = 4;

  std::uint16_t roomId = 0;
  std::uint16_t sessionID = 0;  // the server's number for this client; 0: it has not given one yet

  /// Fills in the first octets of a packet, which were left free for it.
  void FillIn(OutOctetStream& packet) const {
    const std::uint32_t end = packet.Position();
    packet.Seek(0);
    packet.WriteUint16(roomId);
    packet.WriteUint16(sessionID);
    packet.Seek(end);
  }
  static DatagramHeader Deserialize(InOctetStream& stream) {
    const std::uint16_t roomId = stream.ReadUint16();
    return {roomId, stream.ReadUint16()};
  }
};

}  // namespace quellin::wire
