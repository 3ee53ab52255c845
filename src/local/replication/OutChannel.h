#pragma once
#include <functional>
#include <vector>

#include "quellin/foundation/MessageTypes.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/wire/MessageSerializer.h"

namespace zevrin::local {

/// A packet while it is filled for a client.
struct PacketDraft {
  /// Called once when it is known whether the packet has arrived.
  using Outcome = std::function<void(bool hasArrived)>;

  quellin::wire::SerializerContext& ctx;
  quellin::AbsoluteSimulationFrame frame;
  quellin::Vector3d floatingOrigin;
  std::vector<Outcome>& outcomes;
};

/// What a client is still to be told on one channel. Says it again until it has arrived.
class OutChannel {
 public:
  virtual ~OutChannel() = default;

  /// Queues a command or an input.
  virtual void Add(quellin::MessageType type, quellin::wire::SerializedEntityMessage message) = 0;

  /// Writes the channel's body, as much as the packet takes. False, and nothing written, when there
  /// is nothing to say.
  virtual bool Write(PacketDraft& packet) = 0;
};

}  // namespace zevrin::local
