#pragma once
#include <cstdint>

namespace quellin {

/// Versions of the replication protocol: the one this client speaks, and the first that carries
/// each feature of the wire.
struct Version {
  static constexpr std::uint32_t CurrentVersion = 11;
  static constexpr std::uint32_t VersionIncludesPackedOstelHeader = 11;
  static constexpr std::uint32_t VersionIncludesFragmentedChannels = 10;
  static constexpr std::uint32_t VersionIncludesUnlimitedBytesAndStrings = 9;
  static constexpr std::uint32_t VersionIncludesCommandMeta = 8;
  static constexpr std::uint32_t VersionIncludesConnectResponseHostPayload = 7;
  static constexpr std::uint32_t VersionIncludesConnectionKicking = 6;
  static constexpr std::uint32_t VersionIncludesConnectionValidation = 5;
  static constexpr std::uint32_t VersionIncludesChannelID = 4;
  static constexpr std::uint32_t VersionIncludesEndOfMessagesMarker = 3;
  static constexpr std::uint32_t VersionIncludesConnectInfoMTU = 2;
};

}  // namespace quellin
