/*
 * Gathers the default hosts, ports and service endpoint as compile-time constants, with no state
 * or logic.
 */
#pragma once
#include <string_view>

namespace quellin {

/// Where servers are when the settings do not say otherwise.
struct Constants {
  static constexpr std::string_view localHost = "127.0.0.1";
  // The ports are plain ints, but each fits into 16 bits, the largest being 64002.
  static constexpr int localWorldUDPPort = 32001;
  static constexpr int localWorldWebPort = 32002;
  static constexpr int localRoomsUDPPort = 42001;
  static constexpr int localRoomsWebPort = 42002;
  static constexpr int apiPort = 64001;
  static constexpr int worldsApiPort = 64002;
  static constexpr int pingPort = 0;
  static constexpr int remoteWebPort = 443;
  static constexpr int localHttpServerPort = 42006;
  // A name that has to be resolved, unlike localHost, which is an IPv4 address.
  static constexpr std::string_view localHttpServerHost = "localhost";
  static constexpr std::string_view apiEndpoint = "https://api.quellin.example/v1/play";
};

}  // namespace quellin
