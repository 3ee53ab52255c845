#pragma once
#include <cstdint>
#include <span>

#include "quellin/wire/BitTags.h"

namespace quellin::wire {

/// Reads what an OutBitStream packed. A read beyond the end throws EndOfStreamException. The octets
/// belong to somebody else.
class InBitStream {
 public:
  explicit InBitStream(std::span<const std::uint8_t> octets, BitTags tags = BitTags::None)
      : InBitStream(octets, static_cast<int>(octets.size() * 8), tags) {}
  /// Reads the first `bitSize` bits alone.
  InBitStream(std::span<const std::uint8_t> octets, int bitSize, BitTags tags = BitTags::None);

  std::uint8_t ReadUint8() { return static_cast<std::uint8_t>(ReadBits(8)); }
  std::uint16_t ReadUint16() { return static_cast<std::uint16_t>(ReadBits(16)); }
  std::uint32_t ReadUint32() { return ReadBits(32); }
  std::uint64_t ReadUint64();
  std::uint32_t ReadBits(int count);
  std::int32_t ReadSignedBits(int count);
  std::int16_t ReadInt16() { return static_cast<std::int16_t>(ReadSignedBits(16)); }

  // These expect no tags.
  std::uint32_t ReadRawBits(int count);
  void ReadBytesUnaligned(std::span<std::uint8_t> octets, int bitCount);
  void Skip(int bitCount);

  int RemainingBits() const { return bitSize_ - position_; }
  bool IsEof() const { return position_ == bitSize_; }
  int Position() const { return position_; }
  bool HasTags() const { return tags_ == BitTags::Debug; }

 private:
  void ExpectTag(DebugSerializeType type, int count);
  [[noreturn]] void ThrowEndOfStream(int count) const;

  std::span<const std::uint8_t> octets_;
  int bitSize_;
  int position_ = 0;
  BitTags tags_;
};

}  // namespace quellin::wire
