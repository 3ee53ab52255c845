#pragma once
#include <cstdint>

#include "engine/text/Enumeration.h"

namespace quellin::wire {

/// Whether a bit stream carries, before each value, a tag of its kind and width. A reader then
/// stops at the first value on which it and the writer disagree.
enum class BitTags : bool { None, Debug };

enum class DebugSerializeType : std::uint8_t { SignedBits, UnsignedBits, Int64, Uint64 };
BOOST_DESCRIBE_ENUM(DebugSerializeType, SignedBits, UnsignedBits, Int64, Uint64)

inline constexpr int kTagTypeBits = 3;
inline constexpr int kTagCountBits = 7;

/// The bits that tags add to a number of writes.
constexpr int DebugBitsSize(int writes) {
  return writes * (kTagTypeBits + kTagCountBits);
}

}  // namespace quellin::wire
