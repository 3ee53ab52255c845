#pragma once
#include "quellin/wire/DatagramHeader.h"
#include "quellin/wire/ITransport.h"

namespace quellin::wire {

/// Where a datagram comes from or goes to.
struct IPEndPoint {
  std::string address;  // in numbers
  std::uint16_t port = 0;

  std::string ToString() const { return TextOf(address, ":", port); }
  friend bool operator==(const IPEndPoint&, const IPEndPoint&) = default;
};

struct ReceivedPacket {
  Rented<InOctetStream> stream;
  IPEndPoint from;
};

/// A transport for a process that many clients talk to on one socket. It takes what anybody sends
/// for its room, and never times out: sessions are for its user to give and to check.
class IListenTransport : public virtual ITransport {
 public:
  /// In place of Open(): binds to the endpoint's address and port. Failures come through OnError.
  virtual void Listen(const EndpointData& endpoint, const ConnectionSettings& settings) = 0;

  /// Like Send(), to one client.
  virtual void SendTo(Rented<OutOctetStream> packet, const IPEndPoint& to, SessionID session) = 0;

  /// Like Receive(), with the senders. The streams stand at the session id.
  virtual void ReceiveFrom(std::vector<ReceivedPacket>& packets) = 0;
};

}  // namespace quellin::wire
