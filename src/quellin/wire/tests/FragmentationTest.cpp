/*
 * Checks how a long content is cut into fragments, written as runs into packets of limited size
 * and put together again on the other side. Write() hands one pending section to the serializer
 * and leaves in written_ what got into the packet, while its result tells whether the whole
 * section went. The tests first compare exact bits, then send a content packet by packet, where
 * each pass starts behind the last run. The final ones cover a packet that ends too early and
 * headers made by hand.
 */
#include <gmock/gmock.h>

#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/FragmentationSerializer.h"
#include "quellin/wire/tests/TestPacket.h"

namespace quellin::wire {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

class Fragmentation : public testing::Test {
 protected:
  Fragmentation() {
    // The term i / 256 keeps octets that lie 256 apart different: 0 gives 0, while 256 gives 1793,
    // cut to 1. With i * 7 alone the pattern would repeat and a run put 256 octets off would go
    // unnoticed.
    for (int i = 0; i < 3000; ++i) content_.push_back(static_cast<std::uint8_t>(i * 7 + i / 256));
  }

  bool Write(TestPacket& packet, std::span<const std::uint8_t> content, FragmentSection pending,
             const ChannelPacketReference& reference = {}) {
    written_.clear();
    const std::vector<FragmentSection> sections = {pending};
    return serializer_.SerializeChannelPacketFragments(written_, ChannelPacketID(3, 31), content,
                                                       reference, sections, packet.ctx);
  }

  std::vector<std::uint8_t> content_;
  FragmentationSerializer serializer_;
  std::vector<FragmentSection> written_;
};

TEST_F(Fragmentation, RecordsStandOnTheWireAsAgreed) {
  const std::uint8_t content[] = {0xAB, 0x01};
  TestPacket first;
  EXPECT_TRUE(Write(first, content, {0, 2}));
  serializer_.WriteEndOfChannelPackets(first.ctx);
  // id 3, index 0, count 2, the last are there, no frame, no origin; the octets; the end
  EXPECT_EQ(first.Text(), Joined("00011 0 0000000010 1 0 0  10101011 00000001  00000"));

  TestPacket second;
  // The frame given here leaves no trace in the bits, not even a flag, as the run does not start
  // at fragment 0. The result is true although more content follows, because the pending section
  // itself was written whole.
  EXPECT_TRUE(Write(second, content_, {1, 1}, {.simulationFrame = 5}));
  // index 1, count 1, not the last
  EXPECT_EQ(second.Text(), Joined("00011 10 0000000001 0 000000001 0  00000111"));

  TestPacket third;
  // As a double, -2 is two ones and 62 zeros; the two zero coordinates behind it make that 190
  // zeros.
  EXPECT_TRUE(Write(third, std::span(content).first(1), {0, 1}, {5, Vector3d{-2, 0, 0}}));
  EXPECT_EQ(third.Text(), Joined("00011 0 0000000001 1  1" + std::string(61, '0') + "101  1 11" +
                                 std::string(190, '0') + "  10101011"));

  // 5 bits for the id, 1 for index 0, 10 for the count, 1 for the last and 2 flags for the absent
  // frame and origin make 19.
  EXPECT_EQ(serializer_.GetHeaderSizeInBits(0, 10, true, false, false), 19);
  EXPECT_EQ(serializer_.GetHeaderSizeInBits(0, 10, true, true, true), 19 + 64 + 192);
  EXPECT_EQ(serializer_.MaxChannelPacketID(), 31u);
  EXPECT_EQ(serializer_.MaxInFlightChannelPackets(), 8u);
}

TEST_F(Fragmentation, PacketsCarryWhatFitsUntilAllHasArrived) {
  for (const std::uint32_t fragmentSize : {1, 5, 1000}) {
    for (const BitTags tags : {BitTags::None, BitTags::Debug}) {
      const FragmentationSerializer serializer(fragmentSize);
      const ChannelPacketReference reference{77, Vector3d{1, 2, 3}};
      ChunkedOutOctetStream received;
      std::uint32_t next = 0;
      const std::uint32_t total = 3000 / fragmentSize;
      for (bool isComplete = false; !isComplete;) {
        TestPacket packet(1280, tags);
        std::vector<FragmentSection> written;
        const std::vector<FragmentSection> pending = {{next, total - next}};
        {
          // The room for the end has to be set aside before the run is written, since a run may
          // fill a packet to its last bit.
          const auto end = serializer.NewEndOfChannelPacketsReservationScope(packet.ctx);
          isComplete = serializer.SerializeChannelPacketFragments(
              written, ChannelPacketID(3, 31), content_, reference, pending, packet.ctx);
          serializer.WriteEndOfChannelPackets(packet.ctx);
        }
        ASSERT_EQ(packet.bits.OverflowBitCount(), 0u);
        ASSERT_EQ(written.size(), 1u);

        InBitStream stream = packet.Read();
        ASSERT_EQ(serializer.ReadChannelPacketID(stream), 3u);
        const auto run = serializer.DeserializeChannelPacketFragments(stream, &received);
        EXPECT_EQ(run.section, written[0]);
        EXPECT_EQ(run.isLast, isComplete);
        EXPECT_EQ(run.reference.simulationFrame.has_value(), next == 0);
        EXPECT_EQ(run.reference.floatingOrigin.has_value(), next == 0);
        EXPECT_EQ(serializer.ReadChannelPacketID(stream), ChannelPacketID::EndOfChannelPackets);

        InBitStream unwanted = packet.Read();
        serializer.ReadChannelPacketID(unwanted);
        serializer.DeserializeChannelPacketFragments(unwanted, nullptr);
        // Without a target the octets are passed over, so both streams meet behind the run. The
        // other one has also read the end, which takes 5 bits, or 15 with debug tags.
        EXPECT_EQ(unwanted.Position() + (tags == BitTags::Debug ? 15 : 5), stream.Position());
        next += written[0].Count();
      }
      // Octets() gives what lies before the position, so the stream is first put behind the whole
      // content.
      received.Seek(3000);
      EXPECT_THAT(received.Octets(), ElementsAreArray(content_)) << fragmentSize;
    }
  }
}

TEST_F(Fragmentation, ARunEndsWithThePacket) {
  // id 5, index 12, count 10, last 1: 28 bits; 12 fragments of 8
  TestPacket exact(16);
  // These 4 bits make the sum come out even: 4 + 28 + 12 * 8 = 128, all of the 16 octets.
  exact.bits.WriteBits(0, 4);
  EXPECT_FALSE(Write(exact, content_, {20, 30}));
  EXPECT_THAT(written_, ElementsAre(FragmentSection(20, 12)));
  EXPECT_TRUE(exact.bits.IsFull());
  EXPECT_EQ(exact.bits.OverflowBitCount(), 0u);

  // Of 32 bits the 28 of the header leave 4, too few for a fragment of 8, so the header must not
  // stay behind either.
  TestPacket headerAlone(4);
  EXPECT_FALSE(Write(headerAlone, content_, {20, 30}));
  EXPECT_THAT(written_, IsEmpty());
  EXPECT_EQ(headerAlone.Text(), "");
}

TEST_F(Fragmentation, TakesNoMemoryForFragmentsThatAreNotThere) {
  const auto read = [&](const std::string& groups) {
    TestPacket packet;
    for (const char bit : Joined(groups)) packet.bits.WriteBits(bit - '0', 1);
    InBitStream stream = packet.Read();
    ChunkedOutOctetStream received;
    serializer_.DeserializeChannelPacketFragments(stream, &received);
  };
  const std::string huge(32, '1');
  // The count claims 4294967295 fragments where a single octet follows. Index 1 keeps the frame
  // and origin flags out of the header.
  EXPECT_THROW(read("10 0000000001  1111" + huge + " 0 10101010"), EndOfStreamException) << "count";
  EXPECT_THROW(read("1111" + huge + "  0 000000001 0 10101010"), std::length_error) << "index";
  EXPECT_THROW(read("10 0000000001  0 000000000 0"), std::invalid_argument) << "none at all";
}

}  // namespace
}  // namespace quellin::wire
