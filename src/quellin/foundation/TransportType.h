#pragma once
#include <cstdint>

#include "engine/text/Enumeration.h"

namespace quellin {

/// How to reach a replication server.
enum class TransportType : std::uint8_t { UDPWithTCPFallback, UDPOnly, TCPOnly };
BOOST_DESCRIBE_ENUM(TransportType, UDPWithTCPFallback, UDPOnly, TCPOnly)

/// Which implementation serves UDP: only the last one chooses the second of them.
enum class TransportConfiguration { Default, ManagedOnly, ManagedWithExperimentalUDP };
BOOST_DESCRIBE_ENUM(TransportConfiguration, Default, ManagedOnly, ManagedWithExperimentalUDP)

}  // namespace quellin
