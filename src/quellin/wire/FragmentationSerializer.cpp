/*
 * Cuts a channel packet into records for a bit stream and puts received runs back at their octet
 * offset. When sending, pending runs are taken in order: GetNumberOfFragmentsToFit() finds how
 * many fragments the room allows, WriteRecord() writes them, and the first run that doesn't fit
 * whole ends the pass. When reading, ReadChannelPacketID() comes first, and
 * DeserializeChannelPacketFragments() follows only if the id isn't the end marker. The size
 * calculation, the writer and the reader each spell out the same fields, so a change to one must
 * be made in all three.
 */
#include "quellin/wire/FragmentationSerializer.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"
#include "quellin/wire/ReceivedFrame.h"
#include "quellin/wire/VarInt.h"

namespace quellin::wire {
namespace {

constexpr VarIntDefinition kFragmentIndex{0, 10, 3, 3, 16};
constexpr VarIntDefinition kFragmentCount{9, 2, 2, 2, 17};

}  // namespace

// The length of a last fragment is sent as a remainder from 0 to the fragment size less 1, so 100
// octets need bit_width(99) = 7 bits. At a size of 1 the width is 0 and the field is left out on
// both sides.
FragmentationSerializer::FragmentationSerializer(std::uint32_t fragmentSizeInBytes,
                                                 int channelPacketIDSizeInBits,
                                                 std::uint32_t maxChannelPacketOctets)
    : fragmentSize_(fragmentSizeInBytes),
      idBits_(channelPacketIDSizeInBits),
      lastFragmentSizeBits_(std::bit_width(fragmentSizeInBytes - 1)),
      maxChannelPacketOctets_(maxChannelPacketOctets) {}

/// The channel packet that is cut up.
struct FragmentationSerializer::Source {
  ChannelPacketID id;
  std::span<const std::uint8_t> octets;
  std::uint32_t fragmentCount;
  const ChannelPacketReference& reference;

  bool EndsWith(std::uint32_t index, std::uint32_t count) const {
    return index + count == fragmentCount;
  }
};

bool FragmentationSerializer::SerializeChannelPacketFragments(
    std::vector<FragmentSection>& serializedSections, ChannelPacketID id,
    std::span<const std::uint8_t> channelPacket, const ChannelPacketReference& reference,
    std::span<const FragmentSection> pendingFragments, SerializerContext& ctx) const {
  ctx.StartSection("ChannelPacketFragments");
  const auto length = static_cast<std::uint32_t>(channelPacket.size());
  // Rounds up: 250 octets in fragments of 100 make (250 + 99) / 100 = 3.
  const Source source{id, channelPacket, (length + fragmentSize_ - 1) / fragmentSize_, reference};
  bool isComplete = true;
  for (const FragmentSection& pending : pendingFragments) {
    const std::uint32_t count = GetNumberOfFragmentsToFit(pending, source, ctx);
    if (count > 0) {
      serializedSections.emplace_back(pending.Index(), count);
      WriteRecord(serializedSections.back(), source, ctx);
    }
    // A run written in part ends the loop, so that later runs don't overtake its rest. With
    // nothing pending the result is true.
    isComplete = count == pending.Count();
    if (!isComplete) break;
  }
  ctx.EndSection();
  return isComplete;
}

std::uint32_t FragmentationSerializer::GetNumberOfFragmentsToFit(
    const FragmentSection& pending, const Source& source, const SerializerContext& ctx) const {
  constexpr int kMostWrites = 18;  // that a header consists of
  // GetHeaderSizeInBits() counts the bits of the fields alone, so what the context adds for the
  // writes is taken off the room first.
  const std::int64_t room = std::int64_t{ctx.RemainingBitCount()} - ctx.SizeInBits(0, kMostWrites);
  const std::int64_t fragmentBits = 8 * std::int64_t{fragmentSize_};
  const auto fits = [&](std::int64_t count) {
    const auto fragments = static_cast<std::uint32_t>(count);
    const int header = GetHeaderSizeInBits(
        pending.Index(), fragments, source.EndsWith(pending.Index(), fragments),
        source.reference.simulationFrame.has_value(), source.reference.floatingOrigin.has_value());
    return header + count * fragmentBits <= room;
  };
  // Starts from the count that would fit without a header and steps down: with 2400 bits of room
  // and fragments of 800 it tries 3, finds no place for the header, and settles on 2. The header
  // is sized anew for each try because it varies with the count and with reaching the last
  // fragment. A short last fragment is counted as a whole one.
  std::int64_t count = std::min<std::int64_t>(pending.Count(), room / fragmentBits);
  while (count > 0 && !fits(count)) --count;
  // Without room the estimate may be negative, which the cast would turn into a huge count.
  return static_cast<std::uint32_t>(std::max<std::int64_t>(count, 0));
}

int FragmentationSerializer::GetHeaderSizeInBits(std::uint32_t fragmentIndex,
                                                 std::uint32_t fragmentCount,
                                                 bool includesLastFragment, bool includesSimFrame,
                                                 bool includesFloatingOrigin) const {
  int size = idBits_ + WriteVarIntSize(fragmentIndex, kFragmentIndex) +
             WriteVarIntSize(fragmentCount, kFragmentCount) + 1;
  if (includesLastFragment) size += lastFragmentSizeBits_;
  // Two flags, 64 bits for a frame and 3 * 64 for an origin: with both, a run from fragment 0
  // costs 258 bits more.
  if (fragmentIndex == 0) size += 2 + 64 * includesSimFrame + 3 * 64 * includesFloatingOrigin;
  return size;
}

void FragmentationSerializer::WriteRecord(const FragmentSection& section, const Source& source,
                                          SerializerContext& ctx) const {
  OutProtocolBitStream stream(ctx.bitStream);
  stream.WriteBits(source.id, idBits_);
  WriteVarInt(ctx.bitStream, section.Index(), kFragmentIndex);
  WriteVarInt(ctx.bitStream, section.Count(), kFragmentCount);

  const std::size_t length = source.octets.size();
  const bool isLast = stream.WriteMask(source.EndsWith(section.Index(), section.Count()));
  if (isLast && lastFragmentSizeBits_ > 0) {
    // 250 octets in fragments of 100 leave 50. An exact multiple leaves 0, which the reader takes
    // for a whole fragment.
    stream.WriteBits(length % fragmentSize_, lastFragmentSizeBits_);
  }
  if (section.Index() == 0) {
    const auto& [frame, origin] = source.reference;
    if (stream.WriteMask(frame.has_value())) stream.WriteLong(frame->frame);
    if (stream.WriteMask(origin.has_value())) stream.WriteVector3d(*origin);
  }
  const std::size_t begin = std::size_t{section.Index()} * fragmentSize_;
  // Only the channel packet's end cuts a run short: 2 fragments from index 1 cover octets 100 to
  // 250, not to 300.
  const std::size_t end = std::min(begin + section.Count() * std::size_t{fragmentSize_}, length);
  ctx.bitStream.WriteBytesUnaligned(source.octets.subspan(begin, end - begin),
                                    static_cast<int>(8 * (end - begin)));
  ctx.hasSerializedChanges = true;
}

SerializerContext::ReservationScope FragmentationSerializer::NewEndOfChannelPacketsReservationScope(
    SerializerContext& ctx) const {
  // To be held while fragments are written, so that they leave room for the marker.
  return ctx.NewReservationScope(ctx.SizeInBits(idBits_));
}

void FragmentationSerializer::WriteEndOfChannelPackets(SerializerContext& ctx) const {
  ctx.bitStream.WriteBits(ChannelPacketID::EndOfChannelPackets, idBits_);
}

ChannelPacketID FragmentationSerializer::ReadChannelPacketID(InBitStream& stream) const {
  return {stream.ReadBits(idBits_), MaxChannelPacketID()};
}

FragmentationSerializer::Received FragmentationSerializer::DeserializeChannelPacketFragments(
    InBitStream& stream, OutOctetStream* channelPacket) const {
  InProtocolBitStream fields(stream);
  const std::uint32_t index = ReadVarInt(stream, kFragmentIndex);
  const std::uint32_t count = ReadVarInt(stream, kFragmentCount);
  Received received{{index, count}, fields.ReadMask(), {}};

  // A last fragment of length 0 is a whole one.
  const std::uint32_t lastLength =
      received.isLast && lastFragmentSizeBits_ > 0 ? stream.ReadBits(lastFragmentSizeBits_) : 0;
  if (index == 0) {
    if (fields.ReadMask()) {
      received.reference.simulationFrame = ReceivedFrame(fields.ReadLong());
    }
    if (fields.ReadMask()) received.reference.floatingOrigin = fields.ReadVector3d();
  }

  // Two fragments of 100 with a last length of 50 lack 50, so 150 octets are read.
  const std::uint32_t missing = lastLength > 0 ? fragmentSize_ - lastLength : 0;
  ReadFragments(stream, std::uint64_t{index} * fragmentSize_,
                std::uint64_t{count} * fragmentSize_ - missing, channelPacket);
  return received;
}

// The order of the checks matters. The stream must first hold the promised octets, before Place()
// is asked for anything; dividing the remaining bits avoids an overflow in 8 * length. Then the
// end is held to a 32-bit limit, so the casts for Place() lose nothing.
void FragmentationSerializer::ReadFragments(InBitStream& stream, std::uint64_t begin,
                                            std::uint64_t length,
                                            OutOctetStream* channelPacket) const {
  if (length > static_cast<std::uint64_t>(stream.RemainingBits()) / 8) {
    throw EndOfStreamException(8 * length, stream.RemainingBits());
  }
  const std::uint64_t end = begin + length;
  if (end > maxChannelPacketOctets_) {
    throw std::length_error(TextOf("A channel packet of at least ", end,
                                   " octets is too large, max: ", maxChannelPacketOctets_));
  }
  const int bits = static_cast<int>(8 * length);
  // Skipping leaves the stream behind this record, where the next id begins.
  if (!channelPacket) return stream.Skip(bits);
  std::uint8_t* octets =
      channelPacket->Place(static_cast<std::uint32_t>(begin), static_cast<std::uint32_t>(end));
  stream.ReadBytesUnaligned({octets, length}, bits);
}

}  // namespace quellin::wire
