/*
 * A ring held as head and length, with places worked out by PlaceOf, so a full queue and an empty
 * one can't be confused.
 */
#include "quellin/wire/OctetQueue.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::wire {

std::size_t OctetQueue::PlaceOf(std::size_t index) const {
  // With capacity 8 and head 6, index 3 is place 9 % 8 = 1. Without capacity the remainder would
  // divide by zero.
  return buffer_.empty() ? 0 : (head_ + index) % buffer_.size();
}

void OctetQueue::Enqueue(std::span<const std::uint8_t> octets) {
  // length_ never exceeds the capacity, so this can't wrap.
  if (octets.size() > buffer_.size() - length_)
    throw std::length_error("Buffer is out of capacity");
  for (const std::uint8_t octet : octets) buffer_[PlaceOf(length_++)] = octet;
}

std::size_t OctetQueue::Peek(std::span<std::uint8_t> destination) const {
  const std::size_t count = std::min(length_, destination.size());
  for (std::size_t i = 0; i < count; ++i) destination[i] = buffer_[PlaceOf(i)];
  return count;
}

void OctetQueue::Skip(std::size_t size) {
  if (size > length_) throw std::out_of_range(TextOf("Can not skip ", size));
  length_ -= size;
  head_ = length_ == 0 ? 0 : PlaceOf(size);
}

std::string OctetQueue::ToString() const {
  return TextOf("[OctetQueue: length=", length_, " (head:", head_, ", tail:", PlaceOf(length_),
                ")]");
}

}  // namespace quellin::wire
