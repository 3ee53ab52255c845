#pragma once
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "quellin/foundation/SimulationFrame.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/InBitStream.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/SequenceNumbers.h"
#include "quellin/wire/SerializerContext.h"

namespace quellin::wire {

/// What a channel packet's values count from, where that differs from the packet that carries its
/// first fragment.
struct ChannelPacketReference {
  std::optional<AbsoluteSimulationFrame> simulationFrame;
  std::optional<Vector3d> floatingOrigin;
};

/// Cuts what is too large for one packet, a channel packet, into fragments of equal size and puts
/// them together again. The body of a fragmented channel is a list of records, each with a run of
/// fragments of one channel packet.
class FragmentationSerializer {
 public:
  /// A larger channel packet is not read, whatever a fragment promises.
  static constexpr std::uint32_t DefaultMaxChannelPacketOctets = 4 * 1024 * 1024;

  explicit FragmentationSerializer(
      std::uint32_t fragmentSizeInBytes = 1, int channelPacketIDSizeInBits = 5,
      std::uint32_t maxChannelPacketOctets = DefaultMaxChannelPacketOctets);

  std::uint32_t FragmentSizeInBytes() const { return fragmentSize_; }
  std::uint32_t MaxChannelPacketID() const { return (1u << idBits_) - 1; }
  std::uint32_t MaxInFlightChannelPackets() const { return 1u << (idBits_ - 2); }

  /// Writes the pending fragments, in their order and as many as fit, and adds the runs written to
  /// the list. True when all have been written.
  bool SerializeChannelPacketFragments(std::vector<FragmentSection>& serializedSections,
                                       ChannelPacketID id,
                                       std::span<const std::uint8_t> channelPacket,
                                       const ChannelPacketReference& reference,
                                       std::span<const FragmentSection> pendingFragments,
                                       SerializerContext& ctx) const;

  /// The size of a record without its fragments.
  int GetHeaderSizeInBits(std::uint32_t fragmentIndex, std::uint32_t fragmentCount,
                          bool includesLastFragment, bool includesSimFrame,
                          bool includesFloatingOrigin) const;

  SerializerContext::ReservationScope NewEndOfChannelPacketsReservationScope(
      SerializerContext& ctx) const;
  void WriteEndOfChannelPackets(SerializerContext& ctx) const;

  /// Each record begins with it; EndOfChannelPackets ends the list.
  ChannelPacketID ReadChannelPacketID(InBitStream& stream) const;

  struct Received {
    FragmentSection section;
    bool isLast;                       // the channel packet ends with this run
    ChannelPacketReference reference;  // may come with the first fragment
  };
  /// Reads the rest of a record into its place in the channel packet, or past it if there is none.
  Received DeserializeChannelPacketFragments(InBitStream& stream,
                                             OutOctetStream* channelPacket) const;

 private:
  struct Source;
  std::uint32_t GetNumberOfFragmentsToFit(const FragmentSection& pending, const Source& source,
                                          const SerializerContext& ctx) const;
  void WriteRecord(const FragmentSection& section, const Source& source,
                   SerializerContext& ctx) const;

  void ReadFragments(InBitStream& stream, std::uint64_t begin, std::uint64_t length,
                     OutOctetStream* channelPacket) const;

  const std::uint32_t fragmentSize_;
  const int idBits_;
  const int lastFragmentSizeBits_;  // of the length of a last fragment
  const std::uint32_t maxChannelPacketOctets_;
};

}  // namespace quellin::wire
