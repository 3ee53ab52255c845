/*
 * Reads fields of up to 32 bits, highest bit first, from any bit position; longer values are put
 * together from several reads. ReadRawBits() checks the end before it moves the position. In a
 * stream with tags, the typed reads first take a type and width through ExpectTag(), so a reader
 * out of step with the writer fails at that field. Octet runs and skips expect no tag.
 */
#include "quellin/wire/InBitStream.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "quellin/foundation/Log.h"
#include "quellin/wire/EndOfStreamException.h"

namespace quellin::wire {
InBitStream::InBitStream(std::span<const std::uint8_t> octets, int bitSize, BitTags tags)
    : octets_(octets), bitSize_(bitSize), tags_(tags) {
  if (bitSize > static_cast<int>(octets.size() * 8)) throw std::out_of_range("bitSize");
}

std::uint32_t InBitStream::ReadBits(int count) {
  if (HasTags()) ExpectTag(DebugSerializeType::UnsignedBits, count);
  return ReadRawBits(count);
}

std::uint64_t InBitStream::ReadUint64() {
  if (HasTags()) ExpectTag(DebugSerializeType::Uint64, 64);
  const std::uint64_t high = ReadRawBits(32);
  return high << 32 | ReadRawBits(32);
}

// The sign comes first and the rest is a magnitude, not two's complement: the 5 bits 10011 are -3.
std::int32_t InBitStream::ReadSignedBits(int count) {
  if (HasTags()) ExpectTag(DebugSerializeType::SignedBits, count);
  const bool negative = ReadRawBits(1) == 1;
  const auto magnitude = static_cast<std::int32_t>(ReadRawBits(count - 1));
  return negative ? -magnitude : magnitude;
}

std::uint32_t InBitStream::ReadRawBits(int count) {
  if (count > 32) throw std::runtime_error("Max 32 bits to read");
  if (count > RemainingBits()) ThrowEndOfStream(count);
  if (count == 0) return 0;

  const std::uint8_t* octet = octets_.data() + position_ / 8;
  const int before = position_ % 8;
  std::uint64_t word = 0;
  int read = 0;
  // Gathers octets until the field is covered: 10 bits from position 5 take 16, the shift by 16 -
  // 5 - 10 = 1 drops the bit behind them and the mask the 5 before. At most 5 octets are needed,
  // which the 64-bit word holds.
  for (; read < before + count; read += 8) word = word << 8 | *octet++;
  position_ += count;
  return static_cast<std::uint32_t>(word >> (read - before - count) & ~(~0ull << count));
}

void InBitStream::ReadBytesUnaligned(std::span<std::uint8_t> octets, int bitCount) {
  const int whole = bitCount / 8;
  for (int i = 0; i < whole; ++i) octets[i] = static_cast<std::uint8_t>(ReadRawBits(8));
  if (const int rest = bitCount % 8; rest > 0) {
    // Left over bits go to the top of their octet: 101 becomes 10100000.
    octets[whole] = static_cast<std::uint8_t>(ReadRawBits(rest) << (8 - rest));
  }
}

void InBitStream::Skip(int bitCount) {
  if (bitCount > RemainingBits()) ThrowEndOfStream(bitCount);
  position_ += bitCount;
}

void InBitStream::ExpectTag(DebugSerializeType expected, int expectedCount) {
  const int position = position_;
  const auto type = static_cast<DebugSerializeType>(ReadRawBits(kTagTypeBits));
  const auto count = static_cast<int>(ReadRawBits(kTagCountBits));
  if (count != expectedCount) {
    throw std::runtime_error(TextOf("Expected type ", expected, " bitcount ", expectedCount,
                                    " received type ", type, " ", count, " at pos: ", position));
  }
  if (type != expected) {
    throw std::runtime_error(
        TextOf("Expected type ", expected, " received ", type, " at pos: ", position));
  }
}

// Logs a warning only where the octets still hold the bits but bitSize ends the stream: with 3
// octets, a bitSize of 20 and position 18, that is so for 4 bits, not for 8.
void InBitStream::ThrowEndOfStream(int count) const {
  const int held = static_cast<int>(octets_.size() * 8) - position_;
  if (count > held) throw EndOfStreamException(count, held);
  static LazyLogger<InBitStream> logger;
  logger->Warning(log::Warning::InBitStreamEOS,
                  {{"position", position_}, {"bitsToRead", count}, {"bitSize", bitSize_}});
  throw EndOfStreamException(
      TextOf("Position:", position_, " bitsToRead:", count, " bitSize:", bitSize_));
}

}  // namespace quellin::wire
