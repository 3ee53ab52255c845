#pragma once
#include "quellin/foundation/TransportType.h"
#include "quellin/wire/ITransport.h"

namespace quellin::wire {

/// Makes the transports that the settings name.
class DefaultTransportFactory final : public ITransportFactory {
 public:
  explicit DefaultTransportFactory(
      TransportType type = TransportType::UDPWithTCPFallback,
      TransportConfiguration configuration = TransportConfiguration::Default)
      : type_(type), configuration_(configuration) {}

  std::unique_ptr<ITransport> Create(IStats& stats, const Logger& logger) override;

 private:
  const TransportType type_;
  const TransportConfiguration configuration_;
};

}  // namespace quellin::wire
