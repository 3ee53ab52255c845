#pragma once
#include <compare>
#include <cstdint>
#include <functional>
#include <string>

namespace quellin {

/// The id of a networked object. Relative ids count on one connection and are what this client
/// works with; absolute ids count in a replication server's world.
struct Entity {
  static constexpr int NumIndexBits = 16;
  static constexpr int NumVersionBits = 4;
  static constexpr int MaxVersions = 1 << NumVersionBits;
  static constexpr std::uint32_t ClientInitialIndex =
      0x8000;  // clients make their ids from here up
  static constexpr std::uint32_t MaxRelativeID = 0xFFFE;
  static constexpr std::uint32_t MaxRelativeIndex = 0xFFFF;
  static constexpr std::uint32_t EndOfEntities = 0xFFFF;  // ends a list in a packet, is no entity
  static constexpr std::uint32_t MaxRelativeIndices = 0xFFFD;
  static constexpr bool Absolute = true;
  static constexpr bool Relative = false;
  static const Entity InvalidRelative;
  static const Entity InvalidAbsolute;

  std::uint32_t index = 0;   // 0: no entity
  std::uint8_t version = 0;  // 0 to 15, tells reuses of an index apart
  bool isAbsolute = false;

  bool IsValid() const { return index != 0; }
  bool IsClientCreated() const { return index >= ClientInitialIndex; }
  std::uint8_t NextVersion() const { return (version + 1) % MaxVersions; }

  /// Throw when the id is of the other kind.
  void AssertAbsolute() const;
  void AssertRelative() const;
  static void AssertSameType(const Entity& a, const Entity& b);

  /// Also compares the kind and never throws, unlike ==.
  bool Equals(const Entity& other) const {
    return index == other.index && version == other.version && isAbsolute == other.isAbsolute;
  }

  std::uint32_t GetHashCode() const;
  static std::string TypeToString(bool isAbsolute) { return isAbsolute ? "absolute" : "relative"; }
  std::string ToString() const;  // 12, or 12(3) with a version

  /// Throws when an absolute and a relative id meet: that is a mistake in the program. Hashed
  /// containers compare with this too.
  friend bool operator==(const Entity& a, const Entity& b) {
    if (a.isAbsolute != b.isAbsolute) [[unlikely]]
      AssertSameType(a, b);
    return a.index == b.index && a.version == b.version;
  }

  /// By index, then version; the kind takes no part.
  friend std::weak_ordering operator<=>(const Entity& a, const Entity& b) {
    if (a.index != b.index) return a.index <=> b.index;
    return a.version <=> b.version;
  }
};

inline constexpr Entity Entity::InvalidRelative{};
inline constexpr Entity Entity::InvalidAbsolute{0, 0, Entity::Absolute};

}  // namespace quellin

template <>
struct std::hash<quellin::Entity> {
  std::size_t operator()(const quellin::Entity& entity) const noexcept {
    return entity.GetHashCode();
  }
};
