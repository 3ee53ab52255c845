#pragma once
#include <string>

namespace engine {

/// As they stand in an address: "tower:4711", "[::1]:4711".
inline std::string HostAndPort(const std::string& host, int port) {
  const bool isBare = host.find(':') == host.npos;
  return (isBare ? host : '[' + host + ']') + ':' + std::to_string(port);
}

}  // namespace engine
