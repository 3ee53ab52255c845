#pragma once
#include <memory>

#include "quellin/core/RefsResolver.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/InBitStream.h"

namespace quellin::core {

/// Takes what a client receives, once it can be used. May end the connection; then it must bear the
/// rest of what is just being handed over.
class IInListener {
 public:
  virtual ~IInListener() = default;
  virtual void HandleEntityUpdate(const IncomingEntityUpdate& update) = 0;
  virtual void HandleCommand(const std::shared_ptr<IEntityCommand>& command) = 0;
  virtual void HandleInput(const std::shared_ptr<IEntityInput>& input) = 0;

  // For each packet: at first its frame, at last its size in octets without the headers.
  virtual void HandleServerSimulationFrame(AbsoluteSimulationFrame frame) = 0;
  virtual void HandlePacketReceived(int octetCount) = 0;
};

/// One of the lines on which a client hears from its server. It reads its part of each packet, and
/// keeps what it has read until it can be used.
class IInNetworkChannel {
 public:
  virtual ~IInNetworkChannel() = default;

  /// Reads up to the end of the channel's body. True when there were updates of entities.
  virtual bool Deserialize(wire::InBitStream& stream, AbsoluteSimulationFrame packetFrame,
                           const Vector3d& floatingOrigin) = 0;

  /// Shows the resolver the updates that wait.
  virtual void GetRefsInfos(RefsResolver& resolver) const = 0;
  /// Hands over what can be used now. False when that was nothing.
  virtual bool FlushBuffer(const RefsResolver& resolver, IInListener& listener) = 0;

  /// For a new connection. May come from the listener.
  virtual void Clear() = 0;
};

}  // namespace quellin::core
