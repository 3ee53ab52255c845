#pragma once
#include <atomic>
#include <functional>
#include <mutex>

#include "quellin/foundation/TransportType.h"
#include "quellin/wire/IListenTransport.h"
#include "quellin/wire/Timeout.h"

namespace quellin::wire {

/// Sends each packet as a datagram, and takes those that the server sends for this room and this
/// session. What comes between two frames waits in the system's buffer.
///
/// The experimental configuration connects the socket. Then the system, too, keeps other senders
/// away, and a server that is not there is reported at once instead of after a silence. It looks up
/// no names, and has its own texts for what goes wrong.
///
/// In the other configurations, a program started with --dev-blockudp sends nothing, as if the
/// network let no UDP through.
class UdpTransport : public virtual ITransport {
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

 protected:
  enum class Mode { Open, Listen };
  using Taker = std::function<void(Rented<InOctetStream>, const IPEndPoint& from)>;

  void OpenSocket(Mode mode, const EndpointData& endpoint, const ConnectionSettings& settings);
  /// To the server, unless somebody else is named.
  void SendDatagram(OutOctetStream& packet, SessionID session, const IPEndPoint* to = nullptr);
  void ReceiveDatagrams(const Taker& take);

 private:
  struct Socket;

  bool IsFromPeer();
  bool IsForRoom(InOctetStream& datagram) const;
  bool IsForSession(InOctetStream& datagram);

  const bool isExperimental_;
  const bool isBlocked_;
  IStats& stats_;
  const Logger logger_;
  const Pool<InOctetStream> streams_;
  Timeout timeout_;
  std::uint16_t roomId_ = 0;
  std::atomic<std::uint16_t> sessionID_ = SessionID::None;

  std::mutex mutex_;                // sending must not meet a socket that is being closed
  std::unique_ptr<Socket> socket_;  // none while closed
};

/// The same for a process that hosts clients.
class UdpListenTransport final : public UdpTransport, public IListenTransport {
 public:
  using UdpTransport::UdpTransport;

  void Listen(const EndpointData& endpoint, const ConnectionSettings& settings) override;
  void SendTo(Rented<OutOctetStream> packet, const IPEndPoint& to, SessionID session) override;
  void ReceiveFrom(std::vector<ReceivedPacket>& packets) override;
};

}  // namespace quellin::wire
