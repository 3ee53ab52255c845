#pragma once
#include <cstdint>
#include <span>

#include "quellin/wire/BitTags.h"

namespace quellin::wire {

class InBitStream;
class OutOctetStream;

/// Packs values of up to 32 bits behind the octets that a stream already holds, most significant
/// bit first. It does not throw when the stream is full: it drops the value, and counts what was
/// missing in OverflowBitCount(). So a message is written whole, and taken back with Seek() if it
/// did not fit.
class OutBitStream {
 public:
  explicit OutBitStream(OutOctetStream& octets, BitTags tags = BitTags::None);

  void WriteUint8(std::uint8_t value) { WriteBits(value, 8); }
  void WriteUint16(std::uint16_t value) { WriteBits(value, 16); }
  void WriteUint32(std::uint32_t value) { WriteBits(value, 32); }
  void WriteUint64(std::uint64_t value);

  /// A value that does not fit its bits throws.
  void WriteBits(std::uint32_t value, int count);
  /// A sign bit, then the magnitude in the other bits; so the lowest number of a type does not fit.
  void WriteSignedBits(std::int32_t value, int count);
  void WriteInt16(std::int16_t value) { WriteSignedBits(value, 16); }

  // These carry no tags.
  void WriteRawBits(std::uint32_t value, int count);
  void WriteBytesUnaligned(std::span<const std::uint8_t> octets, int bitCount);
  void WriteFromStream(InBitStream& source, int bitCount);

  /// Goes back to an earlier position and forgets what overflowed since.
  void Seek(std::uint32_t position);

  /// Fills the last octet with zeros and ends the octet stream behind it.
  void Flush();

  /// No further bit fits; OverflowBitCount() tells whether something was lost.
  bool IsFull() const { return RemainingBitCount() == 0 || overflow_ > 0; }
  std::uint32_t Position() const { return position_; }
  std::uint32_t RemainingBitCount() const { return capacity_ - position_; }
  std::uint32_t OverflowBitCount() const { return overflow_; }
  bool HasTags() const { return tags_ == BitTags::Debug; }

 private:
  void WriteTag(DebugSerializeType type, int count);
  void Put(std::uint32_t value, int count);
  void PlaceUntil(std::uint32_t endBit);

  OutOctetStream& octets_;
  const std::uint32_t start_;     // octets that were there before
  const std::uint32_t capacity_;  // in bits
  const BitTags tags_;
  std::uint8_t* placed_ = nullptr;  // the octets from start_ on
  std::uint32_t placedBits_ = 0;
  std::uint32_t position_ = 0;
  std::uint32_t overflow_ = 0;
};

}  // namespace quellin::wire
