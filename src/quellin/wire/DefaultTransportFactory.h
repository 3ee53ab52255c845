#pragma once
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/foundation/TransportType.h"
#include "quellin/wire/ITransport.h"

namespace quellin::wire {

/// Makes the transports that the settings name.
class DefaultTransportFactory final : public ITransportFactory {
 public:
  explicit DefaultTransportFactory(
      TransportType type = TransportType::UDPWithTCPFallback,
      TransportConfiguration configuration = TransportConfiguration::Default,
      const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance())
      : type_(type), configuration_(configuration), clock_(clock) {}

  std::unique_ptr<ITransport> Create(IStats& stats, const Logger& logger) override;

 private:
  const TransportType type_;
  const TransportConfiguration configuration_;
  const IDateTimeProvider& clock_;  // tells how long a server has been silent
};

}  // namespace quellin::wire
