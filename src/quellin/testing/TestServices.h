#pragma once
#include "quellin/core/ClientCore.h"
#include "quellin/wire/DefaultTransportFactory.h"

namespace quellin {

/// For a client that talks to a real server, but lives by the test's clock.
inline core::ClientServices ServicesWith(const IDateTimeProvider& clock,
                                         TransportType transport = TransportType::UDPOnly) {
  return {.transportFactory = std::make_shared<wire::DefaultTransportFactory>(
              transport, TransportConfiguration::Default, clock),
          .keepAliveTimer = {},
          .clock = clock};
}

}  // namespace quellin
