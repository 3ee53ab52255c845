/*
 * Packs values into octets that it places in an OutOctetStream. Writes and their tags end in
 * Put(), which stores a value whole or adds to the overflow count. The octet stream's own position
 * stays where it was until Flush(), so nothing else should write to that stream in between.
 */
#include "quellin/wire/OutBitStream.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/foundation/Text.h"
#include "quellin/wire/InBitStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {
namespace {

void CheckWidth(std::uint32_t value, int count) {
  // The test for 32 comes first because shifting a 32-bit value by 32 is undefined. With 3 bits, 7
  // passes, and 8 leaves 1 after the shift and throws.
  if (count < 32 && value >> count != 0) {
    throw std::runtime_error(TextOf("insufficient bits (", count, ") for value (", value,
                                    "), max value is ", (1u << count) - 1));
  }
  if (count > 32) throw std::runtime_error("Max 32 bits to write ");
}

}  // namespace

// A stream that grows reports the largest capacity there is: its bits wrap around to nearly 2^32.
OutBitStream::OutBitStream(OutOctetStream& octets, BitTags tags)
    : octets_(octets),
      start_(octets.Position()),
      capacity_(octets.RemainingOctetCount() * 8),
      tags_(tags) {}

void OutBitStream::WriteBits(std::uint32_t value, int count) {
  if (HasTags()) WriteTag(DebugSerializeType::UnsignedBits, count);
  WriteRawBits(value, count);
}

void OutBitStream::WriteUint64(std::uint64_t value) {
  if (HasTags()) WriteTag(DebugSerializeType::Uint64, 64);
  Put(static_cast<std::uint32_t>(value >> 32), 32);
  Put(static_cast<std::uint32_t>(value), 32);
}

void OutBitStream::WriteSignedBits(std::int32_t value, int count) {
  const bool negative = value < 0;
  // Subtracting in unsigned arithmetic avoids signed overflow for the lowest number. Its
  // magnitude, 2^31, then fails the check even at 32 bits. As an example, -5 in 4 bits has
  // magnitude 101 and is written as 1101.
  const std::uint32_t magnitude = negative ? 0u - static_cast<std::uint32_t>(value) : value;
  CheckWidth(magnitude, count - 1);
  if (HasTags()) WriteTag(DebugSerializeType::SignedBits, count);
  WriteRawBits(std::uint32_t{negative} << (count - 1) | magnitude, count);
}

void OutBitStream::WriteRawBits(std::uint32_t value, int count) {
  CheckWidth(value, count);
  Put(value, count);
}

void OutBitStream::WriteBytesUnaligned(std::span<const std::uint8_t> octets, int bitCount) {
  InBitStream source(octets, bitCount);
  WriteFromStream(source, bitCount);
}

void OutBitStream::WriteFromStream(InBitStream& source, int bitCount) {
  // Put() takes at most 32 bits at a time, so 70 bits go as 32, 32 and 6.
  for (; bitCount > 32; bitCount -= 32) Put(source.ReadRawBits(32), 32);
  Put(source.ReadRawBits(bitCount), bitCount);
}

void OutBitStream::WriteTag(DebugSerializeType type, int count) {
  Put(static_cast<std::uint32_t>(type), kTagTypeBits);
  Put(count, kTagCountBits);
}

void OutBitStream::Put(std::uint32_t value, int count) {
  const std::uint32_t width = count;
  // After the first overflow even a value that would fit is dropped, so that no later value
  // follows a gap. With 5 bits left, a value of 8 bits counts 3 as missing, and another 8 make it
  // 11.
  if (overflow_ > 0 || width > RemainingBitCount()) {
    overflow_ += overflow_ > 0 ? width : width - RemainingBitCount();
    return;
  }
  // At an octet boundary a width of 0 would shift the word by 64 below, which is undefined.
  if (width == 0) return;
  const std::uint32_t end = position_ + width;
  if (end > placedBits_) PlaceUntil(end);

  // The bits that stand in the first octet, then the value, in the high bits of one word.
  std::uint8_t* octet = placed_ + position_ / 8;
  const std::uint32_t before = position_ % 8;
  // At position 3 a value of 7 bits is shifted by 54, just behind the 3 bits kept from the first
  // octet. The loop then writes two octets for these 10 bits and leaves zeros behind them.
  std::uint64_t word = std::uint64_t{value} << (64 - before - width);
  if (before > 0) word |= std::uint64_t{*octet & (0xFF00u >> before)} << 56;
  for (std::uint32_t written = 0; written < before + width; written += 8, word <<= 8) {
    *octet++ = static_cast<std::uint8_t>(word >> 56);
  }
  position_ = end;
}

void OutBitStream::PlaceUntil(std::uint32_t endBit) {
  // Placing octets ahead spares most small writes a call to Place(). The capacity limits it, so a
  // nearly full stream is not asked for more than it holds.
  constexpr std::uint32_t kAhead = 256;
  const std::uint32_t needed = (endBit + 7) / 8;
  const std::uint32_t octets = std::min(needed + kAhead, capacity_ / 8);
  placed_ = octets_.Place(start_, start_ + octets);
  placedBits_ = octets * 8;
}

// Leaves the octets behind the new position as they are: Put() overwrites them, and Flush() clears
// the rest of the last one.
void OutBitStream::Seek(std::uint32_t position) {
  if (position > position_) throw std::out_of_range("Can't seek forwards.");
  if (position == position_) return;
  position_ = position;
  overflow_ = 0;
}

void OutBitStream::Flush() {
  // After a Seek() the last octet may still hold bits that were taken back.
  if (const std::uint32_t used = position_ % 8; used > 0) placed_[position_ / 8] &= 0xFF00u >> used;
  // Rounds up to whole octets, so 55 bits end at octet 7, and leaves out what was only placed
  // ahead.
  octets_.Seek(start_ + (position_ + 7) / 8);
}

}  // namespace quellin::wire
