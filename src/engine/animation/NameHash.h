#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/scene/Value.h"

namespace engine {

/// The name of an animator's parameter, state or tag as a number. A text becomes one wherever it is
/// asked for; code that asks each frame may keep one:
///   static constexpr NameHash kSpeed = "Speed";
/// No text, and the empty one, match nothing.
class NameHash {
 public:
  constexpr NameHash() = default;
  constexpr NameHash(std::string_view name) {
    std::uint32_t hash = 2166136261u;
    for (const char letter : name) hash = (hash ^ static_cast<std::uint8_t>(letter)) * 16777619u;
    value_ = name.empty() ? 0 : static_cast<std::int32_t>(hash == 0 ? 1 : hash);
  }
  constexpr NameHash(const char* name) : NameHash(std::string_view(name)) {}
  NameHash(const std::string& name) : NameHash(std::string_view(name)) {}

  /// For those who store the number.
  constexpr std::int32_t Number() const { return value_; }

  constexpr explicit operator bool() const { return value_ != 0; }
  friend constexpr bool operator==(const NameHash&, const NameHash&) = default;

 private:
  std::int32_t value_ = 0;
};

/// Calls by name bring texts.
template <>
inline NameHash FromText<NameHash>(const std::string& text) {
  return text;
}

}  // namespace engine
