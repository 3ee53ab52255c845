#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/Signal.h"

namespace quellin::periphery::hosting {

class QuellinRelayManager;

/// A player who has reached the host by way of a relay. Packets come and go without the header of a
/// transport.
class IRelayConnection {
 public:
  using Packet = std::span<const std::uint8_t>;

  virtual ~IRelayConnection() = default;
  // His way to the server.
  virtual void OnConnectionOpened() = 0;
  virtual void OnConnectionClosed() = 0;

  /// Adds what he has sent since the last call. Its memory must stay until the next one.
  virtual void ReceiveMessagesFromClient(std::vector<Packet>& packets) = 0;
  virtual void SendMessageToClient(Packet packet) = 0;

  virtual std::string ToString() const { return "a relayed player"; }  // for the log
};

/// Some way for players to reach a client that hosts, such as a platform's own network. It tells
/// its manager who comes and goes. All on the main thread.
class IRelay {
 public:
  /// Ends the host's own connection too.
  Signal<const ConnectionException&> OnError;
  QuellinRelayManager* RelayManager = nullptr;  // while one drives it

  virtual ~IRelay() = default;
  virtual void Open() = 0;
  virtual void Close() = 0;
  // Before and after the packets of a frame are passed on.
  virtual void Update() = 0;
  virtual void Flush() {}
};

}  // namespace quellin::periphery::hosting
