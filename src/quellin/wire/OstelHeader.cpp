/*
 * Turns the reliability header into octets and back. The first bit tells the length: 0 means one
 * octet, 1 means seven. Writer and reader must keep the same bit order, 1 + 11 + 11 + 32 = 55
 * bits, which Flush() pads to 56.
 */
#include "quellin/wire/OstelHeader.h"

#include <bitset>

#include "quellin/foundation/Text.h"
#include "quellin/wire/InBitStream.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutBitStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {
namespace {

constexpr int kSequenceIDBits = 11;

}  // namespace

std::string SequenceID::ToString() const {
  return TextOf("[SequenceID ", value, "]");
}

std::string ReceiveMask::ToString() const {
  return TextOf("[Mask:", std::bitset<Range>(bits).to_string(), "]");
}

void OstelHeader::Serialize(OutOctetStream& stream) const {
  if (!isReliable) return stream.WriteUint8(0);
  OutBitStream bits(stream);
  bits.WriteBits(1, 1);
  bits.WriteBits(packetID.value, kSequenceIDBits);
  bits.WriteBits(receivedID.value, kSequenceIDBits);
  bits.WriteBits(receiveMask.bits, ReceiveMask::Range);
  bits.Flush();
}

OstelHeader OstelHeader::Deserialize(InOctetStream& stream) {
  // Takes one octet at first, since behind an unreliable header the message itself begins.
  const auto first = stream.ReadOctets(1);
  if ((first[0] & 0x80) == 0) return {};
  const auto rest = stream.ReadOctets(TotalOctets - 1);
  // One span covers both reads, which relies on their octets lying side by side in memory.
  InBitStream bits({first.data(), first.size() + rest.size()});
  bits.ReadBits(1);
  const auto id = [&] { return static_cast<std::uint16_t>(bits.ReadBits(kSequenceIDBits)); };
  // Braces evaluate from left to right, so the packet's own id is read before the acknowledged
  // one.
  return {true, {id()}, {id()}, {bits.ReadBits(ReceiveMask::Range)}};
}

}  // namespace quellin::wire
