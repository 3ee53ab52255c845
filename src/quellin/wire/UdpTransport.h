#pragma once
#include <atomic>
#include <mutex>

#include "quellin/foundation/TransportType.h"
#include "quellin/wire/DatagramHeader.h"
#include "quellin/wire/ITransport.h"
#include "quellin/wire/Timeout.h"

namespace quellin::wire {

/// Sends each packet as a datagram, and takes those that the server sends for this room and this
/// session. What comes between two frames waits in the system's buffer.
///
/// The experimental configuration connects the socket. Then the system, too, keeps other senders
/// away, and a server that is not there is reported at once instead of after a silence.
///
/// A program started with --dev-blockudp sends nothing, as if the network let no UDP through.
class UdpTransport final : public ITransport {
 public:
  UdpTransport(TransportConfiguration configuration, IStats& stats, const Logger& logger,
               const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance());
  ~UdpTransport() override;

  TransportState State() const override;
  std::uint32_t HeaderSize() const override { return DatagramHeader::Size; }
  std::string Description() const override { return isExperimental_ ? "UDPv2" : "UDP"; }

  void Open(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void Close() override;
  void Send(Rented<OutOctetStream> packet) override;
  void Receive(std::vector<Rented<InOctetStream>>& packets) override;

 private:
  struct Socket;

  bool IsForUs(InOctetStream& datagram);

  const bool isExperimental_;
  const bool isBlocked_;
  IStats& stats_;
  const Logger logger_;
  const Pool<InOctetStream> streams_;
  Timeout timeout_;
  std::uint16_t roomId_ = 0;
  std::atomic<std::uint16_t> sessionID_ = 0;

  std::mutex mutex_;                // sending must not meet a socket that is being closed
  std::unique_ptr<Socket> socket_;  // none while closed
};

}  // namespace quellin::wire
