/*
 * Turns the configured type into a new transport at each call: UDP, TCP, or UDP with TCP to fall
 * back on.
 */
#include "quellin/wire/DefaultTransportFactory.h"

#include <stdexcept>

#include "quellin/wire/CompoundTransport.h"
#include "quellin/wire/TcpTransport.h"
#include "quellin/wire/UdpTransport.h"

namespace quellin::wire {

std::unique_ptr<ITransport> DefaultTransportFactory::Create(IStats& stats, const Logger& logger) {
  // Static, so it outlives the factory: the references that compound transports keep to it stay
  // valid, and all factories share what was learnt.
  static bool useFallBack = false;
  switch (type_) {
    case TransportType::UDPWithTCPFallback:
      return std::make_unique<CompoundTransport>(
          std::make_unique<UdpTransport>(configuration_, stats, logger, clock_),
          std::make_unique<TcpTransport>(stats, clock_), useFallBack);
    case TransportType::UDPOnly:
      return std::make_unique<UdpTransport>(configuration_, stats, logger, clock_);
    case TransportType::TCPOnly:
      return std::make_unique<TcpTransport>(stats, clock_);
  }
  throw std::out_of_range("Invalid TransportType");
}

}  // namespace quellin::wire
