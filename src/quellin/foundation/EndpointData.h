#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace quellin {

/// Where a replication server is, and what it wants to know of who connects.
struct EndpointData {
  static constexpr std::string_view LocalRegion = "local";  // marks a server on this machine

  std::string host;  // a name or an address
  int port = 0;
  std::string authToken;
  std::string runtimeKey;  // of the cloud project
  std::uint16_t roomId = 0;
  std::uint64_t uniqueRoomId = 0;
  std::uint64_t worldId = 0;  // 0 for a room
  std::string region;
  std::string schemaId;
  std::string simulatorType;      // "world" or "room"
  std::string roomSecret;         // at most 255 octets
  std::string rsVersion;          // of the server that this client was built for
  bool customLocalToken = false;  // a local server, too, gets authToken as it is

  struct Validation {
    bool ok;
    std::string message;  // what is wrong
  };
  Validation Validate(bool ignoreIpAddressValidation) const;

  std::string ToString() const;
  std::string GetHostAndPort() const;  // http://host:port/
  std::string WorldIdString() const;   // empty for a room

  /// Reads what ToString() writes: "host: ..., port: ..." and so on. Everything must be there.
  static std::optional<EndpointData> TryParse(std::string_view text);

  struct HostAndPort {
    std::string host;
    std::uint16_t port = 0;
    std::uint16_t roomId = 0;
  };
  /// Reads host:port or host:port:room.
  static std::optional<HostAndPort> TryGetHostAndPort(std::string_view text);

  /// Whether the text is an IPv4 address of this machine.
  static bool IsValidIpAddress(std::string_view text);
  static std::vector<std::string> GetAllLocalIPAddresses();
  /// Whether the text is a host name, or an address with a scheme in front.
  static bool IsValidDomain(std::string_view text);
};

}  // namespace quellin
