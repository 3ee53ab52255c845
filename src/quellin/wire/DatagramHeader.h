#pragma once
#include <cstdint>
#include <string>

#include "quellin/wire/HexConverter.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

/// The server's number for a client's connection.
struct SessionID {
  static constexpr std::uint16_t None = 0;  // it has not given one yet

  std::uint16_t value;

  constexpr SessionID(std::uint16_t value = None) : value(value) {}
  constexpr operator std::uint16_t() const { return value; }

  /// Its octets as they travel: 0x1234 reads "3412".
  std::string ToString() const {
    const std::uint8_t octets[] = {static_cast<std::uint8_t>(value),
                                   static_cast<std::uint8_t>(value >> 8)};
    return HexConverter::ToString(octets, std::size(octets));
  }
};

/// Stands at the beginning of every packet that travels over UDP, in both directions.
struct DatagramHeader {
  static constexpr std::uint32_t Size = 4;

  std::uint16_t roomId = 0;
  SessionID sessionID;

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
