/*
 * Checks the octet streams and the ring queue at their limits: the order of octets, full buffers,
 * reads past the end and positions that are moved by hand. What they have in common is that a
 * refused call changes nothing, so the tests go on with the same object after an exception and
 * look at what it still holds.
 */
#include <gmock/gmock.h>

#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OctetQueue.h"
#include "quellin/wire/OutBitStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {
namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::SizeIs;
using testing::ThrowsMessage;

TEST(OctetStream, WritesTheLeastSignificantOctetFirst) {
  OutOctetStream out(32);
  out.WriteUint16(0x1234);
  out.WriteUint32(1);
  out.WriteUint64(0x0102030405060708);
  EXPECT_THAT(out.Octets(), ElementsAre(0x34, 0x12, 1, 0, 0, 0, 8, 7, 6, 5, 4, 3, 2, 1));

  InOctetStream in(out.Octets());
  EXPECT_EQ(in.ReadUint16(), 0x1234);
  EXPECT_EQ(in.ReadUint32(), 1u);
  EXPECT_EQ(in.ReadUint64(), 0x0102030405060708u);
}

TEST(OctetStream, HoldsItsCapacityAndNoMore) {
  OutOctetStream out(1280);
  out.WriteOctets(std::vector<std::uint8_t>(1277));
  // 1277 + 4 is one more than 1280. The write fails as a whole and leaves the position alone, so
  // the 3 octets left can still be filled.
  EXPECT_THROW(out.WriteUint32(1), std::length_error);
  EXPECT_EQ(out.Position(), 1277u);
  out.WriteUint16(1);
  out.WriteUint8(1);
  EXPECT_EQ(out.RemainingOctetCount(), 0u);
}

TEST(OctetStream, LeavesRoomForAHeaderThatReadsZero) {
  OutOctetStream out(8);
  // Fills the buffer with ones first. After Reset and Seek the skipped octets must read 0 and not
  // the old 0xFF.
  out.WriteUint64(~0ull);
  out.Reset();
  out.Seek(4);
  out.WriteUint8(7);
  EXPECT_THAT(out.Octets(), ElementsAre(0, 0, 0, 0, 7));
  out.Seek(2);
  EXPECT_THAT(out.Octets(), SizeIs(2)) << "what lies before the position";
}

TEST(OctetStream, AChunkedOneGrowsWithItsBits) {
  ChunkedOutOctetStream out;
  OutBitStream bits(out);
  std::vector<std::uint8_t> expected;
  for (int i = 0; i < 5000; ++i) {
    bits.WriteUint8(static_cast<std::uint8_t>(i));
    expected.push_back(static_cast<std::uint8_t>(i));
  }
  EXPECT_FALSE(bits.IsFull());
  // The bit stream has to be flushed before the octets are compared, or the last ones could still
  // be waiting in it.
  bits.Flush();
  EXPECT_THAT(out.Octets(), ElementsAreArray(expected));
  EXPECT_EQ(out.Capacity(), 4294967295u);
}

TEST(OctetStream, ReadsNothingBeyondTheEnd) {
  const std::uint8_t octets[] = {1, 2, 3};
  InOctetStream in(octets);
  in.ReadUint8();
  EXPECT_THAT([&] { in.ReadOctets(3); },
              ThrowsMessage<EndOfStreamException>("Reading too. Pos: 1, Len: 3, Read: 3"));
  EXPECT_THROW(in.ReadUint32(), EndOfStreamException);
  // Both failed reads have left the position at 1, so the two remaining octets are still there to
  // read.
  EXPECT_THAT(in.ReadOctets(2), ElementsAre(2, 3));
  EXPECT_THAT(in.ReadOctets(0), SizeIs(0));
  EXPECT_THROW(in.ResetAndWrite(octets), std::logic_error) << "the octets are not its own";
}

TEST(OctetQueue, GoesRoundAndRefusesWhatItCannotDo) {
  using Octets = std::vector<std::uint8_t>;
  OctetQueue queue(8);
  queue.Enqueue(Octets{1, 2, 3, 4, 5, 6});
  queue.Skip(4);
  // The queue holds 2 octets from index 4 on; 5 more run over the end of the 8 and leave the tail
  // at (6 + 5) % 8 = 3.
  queue.Enqueue(Octets{7, 8, 9, 10, 11});
  EXPECT_THAT([&] { queue.Enqueue(Octets(2)); },
              testing::ThrowsMessage<std::length_error>("Buffer is out of capacity"));
  EXPECT_THAT([&] { queue.Skip(8); }, testing::ThrowsMessage<std::out_of_range>("Can not skip 8"));
  EXPECT_EQ(queue.ToString(), "[OctetQueue: length=7 (head:4, tail:3)]");

  Octets seen(8);
  // Peek copies the 7 octets in order across the end and takes none out. The eighth place of the
  // target stays untouched.
  EXPECT_EQ(queue.Peek(seen), 7u);
  EXPECT_EQ(seen, (Octets{5, 6, 7, 8, 9, 10, 11, 0}));
  queue.Skip(7);
  // Going on around would put head and tail at 3. An emptied queue starts again at 0 instead.
  EXPECT_EQ(queue.ToString(), "[OctetQueue: length=0 (head:0, tail:0)]");
}

}  // namespace
}  // namespace quellin::wire
