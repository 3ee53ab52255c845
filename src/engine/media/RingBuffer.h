#pragma once
#include <algorithm>
#include <cstddef>
#include <span>
#include <vector>

namespace engine {

/// The last values of a stream, oldest first, up to a fixed number. Not for several threads at
/// once.
template <class T>
class RingBuffer {
 public:
  explicit RingBuffer(std::size_t capacity) : values_(capacity) {}

  std::size_t Capacity() const { return values_.size(); }
  std::size_t Size() const { return size_; }
  std::size_t Free() const { return Capacity() - Size(); }

  /// Adds values; those that find no room push the oldest out.
  void Put(const T& value) { Put(std::span(&value, 1)); }
  void Put(std::span<const T> values) {
    values = values.last(std::min(values.size(), Capacity()));
    Drop(std::max(Size() + values.size(), Capacity()) - Capacity());
    Write(values);
  }

  /// Adds as many as there is room for and leaves out the rest. Returns how many.
  std::size_t Write(std::span<const T> values) {
    const std::size_t count = std::min(values.size(), Free());
    if (count == 0) return 0;
    const std::size_t end = (first_ + size_) % Capacity();
    const std::size_t untilWrap = std::min(count, Capacity() - end);
    std::copy_n(values.begin(), untilWrap, values_.begin() + end);
    std::copy_n(values.begin() + untilWrap, count - untilWrap, values_.begin());
    size_ += count;
    return count;
  }

  /// The n-th from the oldest; it stays.
  const T& operator[](std::size_t n) const { return values_[(first_ + n) % Capacity()]; }

  /// Takes the oldest away, as many as there are and fit. Returns how many.
  std::size_t Take(std::span<T> into) {
    const std::size_t count = std::min(into.size(), Size());
    for (std::size_t i = 0; i < count; ++i) into[i] = (*this)[i];
    Drop(count);
    return count;
  }
  std::vector<T> TakeAll() {
    std::vector<T> all(Size());
    Take(all);
    return all;
  }
  void Drop(std::size_t count) {
    if (count == 0) return;
    count = std::min(count, Size());
    first_ = (first_ + count) % Capacity();
    size_ -= count;
  }
  void Clear() { first_ = size_ = 0; }

 private:
  std::vector<T> values_;
  std::size_t first_ = 0;
  std::size_t size_ = 0;
};

}  // namespace engine
