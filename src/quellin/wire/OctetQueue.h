#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace quellin::wire {

/// A ring of octets that never grows: first in, first out.
class OctetQueue {
 public:
  explicit OctetQueue(std::size_t capacity) : buffer_(capacity) {}

  std::size_t Length() const { return length_; }

  /// Throws when they don't all fit, and takes none then.
  void Enqueue(std::span<const std::uint8_t> octets);
  /// Copies the oldest, as many as there are and fit, and tells how many. They stay.
  std::size_t Peek(std::span<std::uint8_t> destination) const;
  /// Drops the oldest. Throws when there are fewer.
  void Skip(std::size_t size);

  std::string ToString() const;

 private:
  std::size_t PlaceOf(std::size_t index) const;

  std::vector<std::uint8_t> buffer_;
  std::size_t head_ = 0;  // the place of the oldest
  std::size_t length_ = 0;
};

}  // namespace quellin::wire
