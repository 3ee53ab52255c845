#pragma once
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/Entity.h"

namespace quellin::core {

/// A client that knows what has become of what it has sent.
class IDelivery {
 public:
  virtual ~IDelivery() = default;
  /// Whether the server has all that was sent in the channel over this connection.
  virtual bool HasArrived(ChannelID channel) const = 0;
  /// The same for what was said about an entity.
  virtual bool HasArrived(const Entity& entity) const = 0;
};

}  // namespace quellin::core
