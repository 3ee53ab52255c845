#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "local/replication/Line.h"
#include "local/replication/RoughNetwork.h"
#include "quellin/foundation/DateTimeProvider.h"
#include "quellin/wire/InOctetStream.h"

namespace zevrin::local {

/// The port on which a server hears its clients, over UDP and TCP alike. It is asked and never
/// waited for. Conditions spoil datagrams alone.
class ServerPort {
 public:
  /// Port 0 takes a free one. Throws when the port is taken.
  ServerPort(const std::string& address, std::uint16_t port, const NetworkConditions& conditions,
             const quellin::IDateTimeProvider& clock);
  ~ServerPort();

  std::uint16_t Number() const;

  /// Called for each packet, which stands behind its line's header. Whoever wants to answer later
  /// keeps the line; it is forgotten when nobody does. Lines must go before the port.
  using Handler =
      std::function<void(const std::shared_ptr<Line>& line, quellin::wire::InOctetStream& packet)>;

  /// Hands over what has come and sends what was held back.
  void Poll(const Handler& handle);

 private:
  class UdpSocket;
  class TcpListener;
  std::unique_ptr<TcpListener> tcp_;
  std::unique_ptr<UdpSocket> udp_;
};

}  // namespace zevrin::local
