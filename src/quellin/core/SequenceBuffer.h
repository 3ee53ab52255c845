#pragma once
#include <bit>
#include <stdexcept>
#include <vector>

#include "quellin/foundation/Text.h"
#include "quellin/wire/SequenceNumbers.h"

namespace quellin::core {

/// Places for the elements of a window that moves over numbered messages.
template <class T>
class SequenceBuffer {
 public:
  static constexpr int MinBufferSize = 64;
  static constexpr int MaxBufferSize = 4096;

  /// A power of two, so that places do not shift where the numbers start again.
  explicit SequenceBuffer(int size) : places_(Checked(size)) {}

  int Size() const { return static_cast<int>(places_.size()); }
  T& operator[](wire::MessageID id) { return places_[id.Value() % places_.size()]; }
  const T& operator[](wire::MessageID id) const { return places_[id.Value() % places_.size()]; }

 private:
  static std::size_t Checked(int size) {
    if (size <= 0 || !std::has_single_bit(static_cast<unsigned>(size))) {
      throw std::invalid_argument(TextOf("Invalid buffer size ", size, ". Must be power of two"));
    }
    if (size < MinBufferSize || size > MaxBufferSize) {
      throw std::invalid_argument(
          TextOf("Invalid buffer size ", size, ". Min=", MinBufferSize, ", Max=", MaxBufferSize));
    }
    return static_cast<std::size_t>(size);
  }

  std::vector<T> places_;
};

/// How many messages of an ordered channel may be on their way.
inline constexpr int kOrderedWindowSize = 512;

}  // namespace quellin::core
