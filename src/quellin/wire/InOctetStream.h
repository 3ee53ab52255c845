#pragma once
#include <cstdint>
#include <span>

#include "quellin/foundation/Buffer.h"

namespace quellin::wire {

/// Reads the octets of one received packet, numbers least significant octet first. A read beyond
/// the end throws EndOfStreamException and consumes nothing. Views that it gives point into the
/// packet.
class InOctetStream {
 public:
  /// An empty stream with memory of its own, to be filled with ResetAndWrite().
  InOctetStream() : resettable_(true) {}

  /// Reads octets that somebody else keeps.
  explicit InOctetStream(std::span<const std::uint8_t> octets) : octets_(octets) {}

  InOctetStream(const InOctetStream&) = delete;
  InOctetStream& operator=(const InOctetStream&) = delete;

  std::uint8_t ReadUint8() { return static_cast<std::uint8_t>(ReadLittleEndian(1)); }
  std::uint16_t ReadUint16() { return static_cast<std::uint16_t>(ReadLittleEndian(2)); }
  std::uint32_t ReadUint32() { return static_cast<std::uint32_t>(ReadLittleEndian(4)); }
  std::uint64_t ReadUint64() { return ReadLittleEndian(8); }
  std::span<const std::uint8_t> ReadOctets(std::uint32_t count);

  /// Everything, wherever the position is.
  std::span<const std::uint8_t> GetBuffer() const { return octets_; }
  /// What has not been read.
  std::span<const std::uint8_t> GetOffsetBuffer() const { return octets_.subspan(position_); }

  std::uint32_t Position() const { return position_; }
  std::uint32_t Length() const { return static_cast<std::uint32_t>(octets_.size()); }
  std::uint32_t RemainingOctetCount() const { return Length() - position_; }

  /// Takes a copy of the next packet. Only for a stream with memory of its own.
  void ResetAndWrite(std::span<const std::uint8_t> octets);

 private:
  std::uint64_t ReadLittleEndian(std::uint32_t count);

  Buffer<std::uint8_t> buffer_;
  std::span<const std::uint8_t> octets_;
  std::uint32_t position_ = 0;
  bool resettable_ = false;
};

}  // namespace quellin::wire
