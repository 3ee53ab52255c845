/*
 * Holds the octets of a packet being built, with a write position and the length written so far.
 * Writes get their room through Place(), which calls Extend() when they reach beyond that length,
 * and Extend() calls Grow() if the buffer is too small. The position moves only afterwards, so a
 * write that throws leaves it unchanged.
 */
#include "quellin/wire/OutOctetStream.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::wire {

OutOctetStream::OutOctetStream(std::uint32_t capacity) : buffer_(capacity) {
  if (capacity == 0) throw std::invalid_argument("Buffer length must be greater than 0");
}

void OutOctetStream::WriteOctets(std::span<const std::uint8_t> octets) {
  const auto count = static_cast<std::uint32_t>(octets.size());
  std::copy(octets.begin(), octets.end(), Place(position_, position_ + count));
  position_ += count;
}

void OutOctetStream::WriteLittleEndian(std::uint64_t value, std::uint32_t count) {
  std::uint8_t* octets = Place(position_, position_ + count);
  for (std::uint32_t i = 0; i < count; ++i) octets[i] = static_cast<std::uint8_t>(value >> 8 * i);
  position_ += count;
}

void OutOctetStream::Seek(std::uint32_t position) {
  // The empty range makes Extend() zero a gap ahead, or throw for a position beyond a fixed
  // capacity, before the position changes.
  Place(position, position);
  position_ = position;
}

void OutOctetStream::Reset() {
  length_ = position_ = 0;
}

void OutOctetStream::ResizeAndReset(std::uint32_t capacity) {
  buffer_.resize(capacity);
  Reset();
}

void OutOctetStream::Extend(std::uint32_t length) {
  if (length > buffer_.size()) Grow(length);
  // Needed because Reset() leaves old octets in the buffer.
  std::fill(buffer_.begin() + length_, buffer_.begin() + length, 0);
  length_ = length;
}

void OutOctetStream::Grow(std::uint32_t size) {
  throw std::length_error(TextOf("A packet of ", buffer_.size(), " octets cannot hold ", size));
}

void ChunkedOutOctetStream::Reset() {
  constexpr std::size_t kKeptCapacity = 256 * 1024;
  if (buffer_.size() > kKeptCapacity) buffer_ = {};
  OutOctetStream::Reset();
}

void ChunkedOutOctetStream::Grow(std::uint32_t size) {
  constexpr std::size_t kBlock = 1024;
  // Doubling keeps repeated small writes from copying the buffer each time. From 1024, a need of
  // 1100 gives 2048 and one of 5000 gives 5000. Resizing may move the octets, so earlier pointers
  // from Place() no longer hold.
  buffer_.resize(std::max<std::size_t>({size, 2 * buffer_.size(), kBlock}));
}

}  // namespace quellin::wire
