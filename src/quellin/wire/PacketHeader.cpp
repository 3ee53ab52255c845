/*
 * Writes and reads the octets in front of a normal packet's bits: flags with the packet type and
 * the debug tag, then the sender's frame in 64 bits. Serialize leaves a special command out, while
 * Deserialize takes one if it comes first. OpenBitStream belongs after Deserialize on the same
 * stream, as it starts from where that stream stands and uses the tags read.
 */
#include "quellin/wire/PacketHeader.h"

#include <stdexcept>

#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/ReceivedFrame.h"

namespace quellin::wire {
namespace {

constexpr std::uint8_t kSpecialCommand = 0x80;
constexpr std::uint8_t kDebugStream = 0x08;
constexpr int kPacketTypeShift = 5;
constexpr int kBitstreamed = 1;  // the only packet type

}  // namespace

void PacketHeader::Serialize(OutOctetStream& stream) const {
  // Gives 0x20, or 0x28 with debug tags.
  const int flags = kBitstreamed << kPacketTypeShift | (tags == BitTags::Debug ? kDebugStream : 0);
  stream.WriteUint8(static_cast<std::uint8_t>(flags));
  stream.WriteUint64(static_cast<std::uint64_t>(simulationFrame.frame));
}

PacketHeader PacketHeader::Deserialize(InOctetStream& stream) {
  PacketHeader header;
  std::uint8_t flags = stream.ReadUint8();
  // The top bit marks a command octet in front of the flags: 0x81 is Reset, so two octets of
  // factor follow, and then the flags themselves.
  if (flags & kSpecialCommand) {
    header.specialCommand = static_cast<SpecialCommand>(flags & ~kSpecialCommand);
    const bool hasFactor = header.specialCommand == SpecialCommand::Reset ||
                           header.specialCommand == SpecialCommand::Synced;
    header.clockSpeedFactorTimesThousand = hasFactor ? stream.ReadUint16() : 0;
    flags = stream.ReadUint8();
  }
  if (const int type = flags >> kPacketTypeShift & 3; type != kBitstreamed) {
    throw std::runtime_error(TextOf("Only bitstream packet type is supported got ", type));
  }
  header.tags = flags & kDebugStream ? BitTags::Debug : BitTags::None;
  header.simulationFrame = ReceivedFrame(static_cast<std::int64_t>(stream.ReadUint64()));
  return header;
}

InBitStream PacketHeader::OpenBitStream(const InOctetStream& stream) const {
  return InBitStream(stream.GetOffsetBuffer(), tags);
}

}  // namespace quellin::wire
