#pragma once
#include <cstdint>

#include "engine/json/JsonForm.h"

namespace engine {

/// A choice of the 32 layers that objects can be on. In JSON it is the number of its bits.
struct LayerMask {
  std::uint32_t bits = 0;

  static const LayerMask all;
  static constexpr LayerMask Of(int layer) { return {1u << (layer & 31)}; }

  constexpr bool Has(int layer) const { return bits & Of(layer).bits; }

  friend constexpr LayerMask operator|(LayerMask a, LayerMask b) { return {a.bits | b.bits}; }
  friend constexpr LayerMask operator&(LayerMask a, LayerMask b) { return {a.bits & b.bits}; }
  friend constexpr LayerMask operator~(LayerMask mask) { return {~mask.bits}; }
  friend constexpr bool operator==(LayerMask, LayerMask) = default;
};

inline constexpr LayerMask LayerMask::all{~0u};

template <>
struct JsonForm<LayerMask> {
  static bool Read(JsonReader& reader, const Json& json, LayerMask& value) {
    return JsonForm<std::uint32_t>::Read(reader, json, value.bits);
  }
  static Json Write(LayerMask value) { return value.bits; }
};

}  // namespace engine
