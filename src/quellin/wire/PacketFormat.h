#pragma once
#include "engine/text/Enumeration.h"

namespace quellin::wire {

// What writer and reader of packets agree on.

inline constexpr int kMessageTypeBits = 8;
inline constexpr int kChannelIDBits = 4;
inline constexpr int kMessageTargetBits = 2;

inline constexpr int kEndOfEntitiesBits = 3;  // each written by itself
inline constexpr int kLodBits = 4;
inline constexpr int kOperationBits = 2;
inline constexpr int kDestroyReasonBits = 3;
inline constexpr int kComponentCountBits = 5;
inline constexpr int kComponentStateBits = 2;
inline constexpr int kComponentIDBits = 16;

enum class ComponentState { Update = 2, Destruct = 3 };
BOOST_DESCRIBE_ENUM(ComponentState, Update, Destruct)

/// How far an entity's frame may lie from its packet's. At the far end of the past it is invalid.
inline constexpr int kMaxFrameDelta = 255;

}  // namespace quellin::wire
