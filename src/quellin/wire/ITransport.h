#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/Pool.h"
#include "quellin/foundation/Signal.h"
#include "quellin/wire/IStats.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

enum class TransportState : std::uint8_t { Closed, Opening, Open };
BOOST_DESCRIBE_ENUM(TransportState, Closed, Opening, Open)

/// Carries whole packets between this client and one replication server and knows nothing of what
/// they hold. Every attempt to connect takes a new one.
///
/// It looks after its socket only while Receive() runs, so call that every frame from Open() on.
/// All on the main thread, but for Send(). Listeners may close it.
class ITransport {
 public:
  /// Packets can be sent. Comes again when another way to the server had to be found: whatever was
  /// said before has not arrived.
  Signal<> OnOpen;
  /// May come again with every Receive() until somebody closes the transport.
  Signal<const ConnectionException&> OnError;

  virtual ~ITransport() = default;
  virtual TransportState State() const = 0;
  /// Whether it delivers every packet by itself, in order.
  virtual bool IsReliable() const { return false; }
  virtual bool CanSend() const { return State() == TransportState::Open; }
  virtual std::uint32_t HeaderSize() const = 0;
  virtual std::string Description() const = 0;

  /// Failures come through OnError. The host should be an address: looking up a name takes time.
  virtual void Open(const EndpointData& endpoint, const ConnectionSettings& settings) = 0;
  /// A connection that stands is about to end: its last packet and Close() follow.
  virtual void PrepareDisconnect() {}
  virtual void Close() = 0;

  /// Sends what lies before the stream's position. The first HeaderSize() octets are left free for
  /// the transport. From every thread.
  virtual void Send(Rented<OutOctetStream> packet) = 0;

  /// Adds what has come since the last call, in order. The streams stand behind the transport's
  /// header.
  virtual void Receive(std::vector<Rented<InOctetStream>>& packets) = 0;
};

/// Makes the transport for each attempt to connect.
class ITransportFactory {
 public:
  virtual ~ITransportFactory() = default;
  /// The statistics must outlive the transport.
  virtual std::unique_ptr<ITransport> Create(IStats& stats, const Logger& logger) = 0;
};

}  // namespace quellin::wire
