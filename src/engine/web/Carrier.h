#pragma once
#include <memory>

#include "engine/web/Transfer.h"

namespace engine {

/// Carries transfers out.
class Carrier {
 public:
  virtual ~Carrier() = default;

  virtual void Start(std::shared_ptr<Transfer> transfer) = 0;

  /// Blocks until a transfer has ended.
  virtual void Await(Transfer& transfer) = 0;

  /// Tells that some transfer has become unwanted.
  virtual void Wake() = 0;

  /// Who carries out the next request: the network, unless somebody stands in for it.
  static Carrier& Current();
  static void StandIn(Carrier* carrier);  // none for the network again
};

}  // namespace engine
