#pragma once
#include <functional>
#include <string>

#include "engine/loop/Task.h"
#include "quellin/foundation/Logger.h"

namespace quellin::core {

/// Turns the name of a server into its address.
class IDomainNameResolver {
 public:
  virtual ~IDomainNameResolver() = default;

  /// Calls one of the two on the main thread: for an address at once, for a name later, and neither
  /// once it has been cancelled.
  virtual void Resolve(const std::string& hostName, engine::CancelToken cancel,
                       const Logger& logger,
                       std::function<void(const std::string& address)> onSuccess,
                       std::function<void()> onFailure) = 0;
};

/// Asks the system. Gives the first IPv4 address of a name; addresses stay as they are.
class DomainNameResolver final : public IDomainNameResolver {
 public:
  void Resolve(const std::string& hostName, engine::CancelToken cancel, const Logger& logger,
               std::function<void(const std::string& address)> onSuccess,
               std::function<void()> onFailure) override;
};

}  // namespace quellin::core
