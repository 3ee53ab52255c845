#pragma once
#include <cstdint>

namespace quellin {

/// How to reach a replication server.
enum class TransportType : std::uint8_t { UDPWithTCPFallback, UDPOnly, TCPOnly };

/// Which implementation serves UDP: only the last one chooses the second of them.
enum class TransportConfiguration { Default, ManagedOnly, ManagedWithExperimentalUDP };

}  // namespace quellin
