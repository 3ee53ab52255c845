#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace quellin::wire {

/// The octets of one outgoing packet. Numbers are written least significant octet first. The stream
/// never grows beyond its capacity: a write that does not fit throws and changes nothing.
class OutOctetStream {
 public:
  explicit OutOctetStream(std::uint32_t capacity);
  virtual ~OutOctetStream() = default;
  OutOctetStream(const OutOctetStream&) = delete;
  OutOctetStream& operator=(const OutOctetStream&) = delete;

  void WriteUint8(std::uint8_t value) { WriteLittleEndian(value, 1); }
  void WriteUint16(std::uint16_t value) { WriteLittleEndian(value, 2); }
  void WriteUint32(std::uint32_t value) { WriteLittleEndian(value, 4); }
  void WriteUint64(std::uint64_t value) { WriteLittleEndian(value, 8); }
  void WriteOctets(std::span<const std::uint8_t> octets);

  /// Where the next write goes: back, to fill in what was left free, or on, over octets that then
  /// read 0.
  void Seek(std::uint32_t position);

  /// Begins anew, with the same memory.
  virtual void Reset();
  virtual void ResizeAndReset(std::uint32_t capacity);

  /// What lies before the position.
  std::span<const std::uint8_t> Octets() const { return {buffer_.data(), position_}; }

  std::uint32_t Position() const { return position_; }
  virtual std::uint32_t Capacity() const { return static_cast<std::uint32_t>(buffer_.size()); }
  std::uint32_t RemainingOctetCount() const { return Capacity() - position_; }

  /// The octets from `begin` to `end`, to be written in place; the position stays.
  std::uint8_t* Place(std::uint32_t begin, std::uint32_t end) {
    if (end > length_) Extend(end);
    return buffer_.data() + begin;
  }

 protected:
  OutOctetStream() = default;

  /// Makes the buffer hold `size` octets, more than it does now.
  virtual void Grow(std::uint32_t size);

  std::vector<std::uint8_t> buffer_;

 private:
  void WriteLittleEndian(std::uint64_t value, std::uint32_t count);
  void Extend(std::uint32_t length);

  std::uint32_t length_ = 0;  // octets before it have been written
  std::uint32_t position_ = 0;
};

/// Grows with what is written, for content that is put together before it is cut into packets.
class ChunkedOutOctetStream : public OutOctetStream {
 public:
  ChunkedOutOctetStream() = default;

  void Reset() override;
  void ResizeAndReset(std::uint32_t) override { Reset(); }
  std::uint32_t Capacity() const override { return 0xFFFFFFFF; }

 protected:
  void Grow(std::uint32_t size) override;
};

}  // namespace quellin::wire
