/*
 * Writes values bit by bit into an octet buffer and reads them back, comparing the exact layout as
 * well as the values. An OutBitStream appends to an OutOctetStream, and Flush runs before the
 * octets are compared, so that a partly filled last octet is among them. The later cases turn to
 * refused widths, overflow, the end of the input, unaligned copies and type tags.
 */
#include <gmock/gmock.h>

#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/InBitStream.h"
#include "quellin/wire/OutBitStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

// The bits come to 3 + 8 + 16 + 64 = 91, so the last of the 12 octets behind the 0x20 is filled up
// with five zeros.
TEST(BitStream, PacksTheMostSignificantBitFirst) {
  OutOctetStream octets(32);
  octets.WriteUint8(0x20);
  OutBitStream out(octets);
  out.WriteBits(0b101, 3);
  out.WriteUint8(0xFF);
  out.WriteInt16(-5);               // 1 000000000000101
  out.WriteUint64(1ull << 63 | 3);  // high half first
  out.Flush();
  EXPECT_THAT(octets.Octets(), ElementsAre(0x20, 0b10111111, 0b11110000, 0b00000000, 0b10110000, 0,
                                           0, 0, 0, 0, 0, 0, 0b01100000));

  InBitStream in(octets.Octets().subspan(1));
  EXPECT_EQ(in.ReadBits(3), 5u);
  EXPECT_EQ(in.ReadUint8(), 255);
  EXPECT_EQ(in.ReadInt16(), -5);
  EXPECT_EQ(in.ReadUint64(), 1ull << 63 | 3);
}

TEST(BitStream, RefusesAValueWiderThanItsBits) {
  OutOctetStream octets(8);
  OutBitStream out(octets);
  EXPECT_THAT(
      [&] { out.WriteBits(8, 3); },
      ThrowsMessage<std::runtime_error>("insufficient bits (3) for value (8), max value is 7"));
  // The sign takes one of the 16 bits and the magnitude the other 15, so 32768 has no room.
  EXPECT_THROW(out.WriteInt16(-32768), std::runtime_error);
  EXPECT_THROW(out.WriteBits(0, 33), std::runtime_error);
  out.WriteBits(0, 0);
  EXPECT_EQ(out.Position(), 0u);
  out.WriteBits(0xFFFFFFFF, 32);
  EXPECT_EQ(out.Position(), 32u);
}

TEST(BitStream, CountsWhatDidNotFitUntilItGoesBack) {
  OutOctetStream octets(2);
  OutBitStream out(octets);
  out.WriteBits(0xFFF, 12);
  // Only 4 of the 16 bits are left, so none of these 8 is written and the count is 12 + 8 - 16 =
  // 4.
  out.WriteUint8(0xAA);
  EXPECT_TRUE(out.IsFull());
  EXPECT_EQ(out.OverflowBitCount(), 4u);
  out.WriteBits(1, 1);  // would fit, but the value before it is missing
  EXPECT_EQ(out.OverflowBitCount(), 5u);
  EXPECT_EQ(out.Position(), 12u);

  out.Seek(12);
  EXPECT_EQ(out.OverflowBitCount(), 5u) << "nothing was taken back";
  out.Seek(5);
  EXPECT_FALSE(out.IsFull());
  EXPECT_EQ(out.OverflowBitCount(), 0u);
  EXPECT_THROW(out.Seek(6), std::out_of_range);
  out.Flush();
  EXPECT_THAT(octets.Octets(), ElementsAre(0b11111000));

  // Flush left the position at bit 5, so these bits complete the octet already begun and fill the
  // next: 5 + 11 = 16.
  out.WriteBits(0, 11);
  EXPECT_TRUE(out.IsFull()) << "filled exactly";
  EXPECT_EQ(out.OverflowBitCount(), 0u);
  out.Flush();
  EXPECT_THAT(octets.Octets(), ElementsAre(0b11111000, 0));
}

TEST(BitStream, EndsWhereItsBitsEnd) {
  const std::uint8_t octets[] = {0xFF, 0xFF, 0xFF};
  InBitStream in(octets, 20);
  EXPECT_EQ(in.ReadBits(20), 0xFFFFFu);
  EXPECT_TRUE(in.IsEof());
  EXPECT_THROW(in.ReadBits(1), EndOfStreamException);
  EXPECT_THAT([&] { InBitStream(std::span(octets).first(2)).ReadBits(24); },
              ThrowsMessage<EndOfStreamException>("requested:24 remaining:16"));
}

TEST(BitStream, CopiesRunsOfBitsAtAnyPlace) {
  const std::uint8_t source[] = {0x12, 0x34, 0x56, 0x78, 0x9A, 0xBC};
  OutOctetStream octets(8);
  OutBitStream out(octets);
  out.WriteBits(0, 4);
  InBitStream in(source);
  out.WriteFromStream(in, 36);
  out.WriteBytesUnaligned(source, 12);
  out.Flush();
  EXPECT_THAT(octets.Octets(), ElementsAre(0x01, 0x23, 0x45, 0x67, 0x89, 0x12, 0x30));

  std::uint8_t read[2] = {0xFF, 0xFF};
  // Twelve bits fill the first octet and the upper half of the second, whose lower half comes out
  // as 0 although it held ones.
  InBitStream(octets.Octets()).ReadBytesUnaligned(read, 12);
  EXPECT_THAT(read, ElementsAre(0x01, 0x20));
}

TEST(BitStream, TagsTellWhereReaderAndWriterDisagree) {
  OutOctetStream octets(64);
  // With tags, three bits of type and seven of width precede each value, so 5 in six bits becomes
  // 001 0000110 000101. The reader has to be opened with tags as well.
  OutBitStream out(octets, BitTags::Debug);
  out.WriteBits(5, 6);
  out.WriteUint64(7);
  out.WriteInt16(-1);
  out.Flush();
  // Unsigned is 1, six bits wide, 5; Uint64 is 3, 64 bits wide ...
  EXPECT_THAT(octets.Octets().first(4),
              ElementsAre(0b00100001, 0b10000101, 0b01110000, 0b00000000));

  InBitStream in(octets.Octets(), BitTags::Debug);
  EXPECT_EQ(in.ReadBits(6), 5u);
  EXPECT_EQ(in.ReadUint64(), 7u);
  EXPECT_EQ(in.ReadInt16(), -1);

  EXPECT_THAT(
      [&] { InBitStream(octets.Octets(), BitTags::Debug).ReadBits(5); },
      ThrowsMessage<std::runtime_error>("Expected type UnsignedBits bitcount 5 received type "
                                        "UnsignedBits 6 at pos: 0"));
  EXPECT_THAT([&] { InBitStream(octets.Octets(), BitTags::Debug).ReadSignedBits(6); },
              ThrowsMessage<std::runtime_error>(HasSubstr("received UnsignedBits at pos: 0")));
}

}  // namespace
}  // namespace quellin::wire
