#pragma once
#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/Signal.h"

namespace quellin::bridge {

/// Lets others reach the replication server through a client that hosts a room.
class IRelayManager {
 public:
  /// Ends the client's own connection too.
  Signal<const ConnectionException&> OnError;

  virtual ~IRelayManager() = default;
  virtual void Open(const EndpointData& server) = 0;
  virtual void Update() = 0;  // once a frame
  virtual void Close() = 0;
};

}  // namespace quellin::bridge
