#pragma once
#include <algorithm>
#include <span>
#include <stdexcept>
#include <vector>

namespace quellin {

/// Memory that is filled again and again, and that never shrinks.
template <class T>
struct Buffer {
  Buffer() = default;
  explicit Buffer(std::size_t capacity) : data(capacity) {}
  explicit Buffer(std::span<const T> values) { Accomodate(values); }

  std::vector<T> data;     // all of it
  std::size_t length = 0;  // how much of that is in use

  std::size_t Capacity() const { return data.size(); }

  /// What is in use.
  std::span<const T> AsSpan() const {
    if (length > data.size()) throw std::out_of_range("length");
    return {data.data(), length};
  }

  /// Takes a copy in place of what was in use.
  void Accomodate(std::span<const T> values) {
    if (values.size() > data.size()) {
      data.assign(values.begin(), values.end());
    } else {
      std::ranges::copy(values, data.begin());
    }
    length = values.size();
  }
};

}  // namespace quellin
