#pragma once
#include <cstddef>
#include <stdexcept>

namespace engine {

/// Scenes say what is put into which text, and may do so with what comes of it, again and again.
inline void CheckLength(std::size_t octets) {
  constexpr std::size_t kLongest = std::size_t{16} << 20;
  if (octets > kLongest) throw std::length_error("the text gets too long");
}

}  // namespace engine
