/*
 * Sends and takes packets as UDP datagrams over a Boost.Asio socket that is polled and does not
 * block. OpenSocket readies a socket before the transport owns it, then starts the timeout and
 * raises OnOpen. What leaves passes through SendDatagram, which fills in room and session and
 * holds the mutex that Close also takes. What arrives passes through ReceiveDatagrams, which
 * empties the system's buffer, checks sender, room and session, and hands the rest to a taker.
 * While listening there is no server, so the checks of sender and session and the timeout fall
 * away.
 */
#include "quellin/wire/UdpTransport.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <optional>
#include <system_error>

#include "engine/platform/CommandLine.h"
#include "engine/web/Sockets.h"

namespace quellin::wire {
namespace {

namespace asio = boost::asio;
using asio::ip::udp;

// More than the 16-bit length field of UDP can announce, so no ordinary datagram is cut off.
constexpr std::size_t kMaxDatagram = 0x10000;

/// The system's buffers must hold some of the largest packets; more is welcome.
template <class Buffer>
void MakeRoom(udp::socket& socket, int packets, std::uint16_t mtu) {
  constexpr int kHeaders = 68;
  // With an mtu of 1200, 3 packets ask for 3 * (1200 + 68) = 3804 octets and 10 packets for 12680.
  const Buffer wanted(packets * (mtu + kHeaders));
  Buffer present;
  socket.get_option(present);
  if (present.value() < wanted.value()) socket.set_option(wanted);
}

IPEndPoint FromSystem(const udp::endpoint& endpoint) {
  return {endpoint.address().to_string(), endpoint.port()};
}

/// Throws for what is no address in numbers.
udp::endpoint ToSystem(const std::string& address, int port) {
  return {asio::ip::make_address(address), static_cast<std::uint16_t>(port)};
}

}  // namespace

// Asked, never waited for: nothing runs in the context.
struct UdpTransport::Socket {
  void Bind(const udp::endpoint& own, std::uint16_t mtu) {
    socket = udp::socket(context, own);
    // Without this, receive_from in ReceiveDatagrams would wait for the next datagram instead of
    // reporting would_block, and hold up the caller.
    socket.non_blocking(true);
    MakeRoom<udp::socket::send_buffer_size>(socket, 3, mtu);
    MakeRoom<udp::socket::receive_buffer_size>(socket, 10, mtu);
  }
  void Connect(const EndpointData& endpoint, std::uint16_t mtu) {
    server = ToSystem(endpoint.host, endpoint.port);
    // The own end must be of the server's address family; port 0 lets the system pick a free one.
    Bind({server->protocol(), 0}, mtu);
    socket.connect(*server);
  }
  void AimAt(const EndpointData& endpoint, std::uint16_t mtu) {
    server = engine::Find<udp>(endpoint.host, static_cast<std::uint16_t>(endpoint.port));
    Bind({server->protocol(), 0}, mtu);
  }

  // Declared before the socket that uses it, so that it is destroyed after it.
  asio::io_context context;
  udp::socket socket{context};
  std::optional<udp::endpoint> server;  // none while listening
  bool hasFailed = false;               // and receives no more

  // What has come last.
  Buffer<std::uint8_t> datagram{kMaxDatagram};
  udp::endpoint from;
};

UdpTransport::UdpTransport(TransportConfiguration configuration, IStats& stats,
                           const Logger& logger, const IDateTimeProvider& clock)
    : isExperimental_(configuration == TransportConfiguration::ManagedWithExperimentalUDP),
      isBlocked_(!isExperimental_ && engine::CommandLine::Has("--dev-blockudp")),
      stats_(stats),
      logger_(logger.With<UdpTransport>()),
      streams_(Pool<InOctetStream>::Builder().Build()),
      timeout_(clock) {}

// Stands here because Socket is complete only here, and unique_ptr needs that to delete it.
UdpTransport::~UdpTransport() = default;

TransportState UdpTransport::State() const {
  return socket_ ? TransportState::Open : TransportState::Closed;
}

void UdpTransport::Open(const EndpointData& endpoint, const ConnectionSettings& settings) {
  OpenSocket(Mode::Open, endpoint, settings);
}

void UdpTransport::OpenSocket(Mode mode, const EndpointData& endpoint,
                              const ConnectionSettings& settings) {
  try {
    // Built aside: if a step throws, socket_ stays as it was and no half-ready socket is used.
    auto socket = std::make_unique<Socket>();
    if (mode == Mode::Listen) {
      socket->Bind(ToSystem(endpoint.host, endpoint.port), settings.mtu);
    } else if (isExperimental_) {
      socket->Connect(endpoint, settings.mtu);
    } else {
      socket->AimAt(endpoint, settings.mtu);
    }
    socket_ = std::move(socket);
  } catch (const std::exception&) {
    const char* const opening = isExperimental_ ? "Open failed" : "Failed to open UDP transport";
    const char* const listening =
        isExperimental_ ? "Listen failed" : "Failed to listen to UDP transport";
    OnError.Raise(
        ConnectionException(mode == Mode::Open ? opening : listening, std::current_exception()));
    return;
  }
  // Set before OnOpen, whose handlers may already send: the room goes into the header of each
  // datagram.
  roomId_ = endpoint.roomId;
  timeout_.Start(settings.DisconnectTimeout());
  OnOpen.Raise();
}

// Waits for a send in progress; later ones find no socket and return.
void UdpTransport::Close() {
  const std::lock_guard lock(mutex_);
  socket_.reset();
}

void UdpTransport::Send(Rented<OutOctetStream> packet) {
  // Still SessionID::None until IsForSession has adopted the server's.
  SendDatagram(*packet, sessionID_.load());
}

void UdpTransport::SendDatagram(OutOctetStream& packet, SessionID session, const IPEndPoint* to) {
  if (isBlocked_) return;
  DatagramHeader{roomId_, session}.FillIn(packet);
  const auto octets = packet.Octets();

  const std::lock_guard lock(mutex_);
  // Plain Send on a listening transport ends here, for want of a server; SendTo names its
  // receiver.
  if (!socket_ || (!to && !socket_->server)) return;
  const udp::endpoint receiver = to ? ToSystem(to->address, to->port) : *socket_->server;
  boost::system::error_code failure;  // what cannot leave now is lost, like any other datagram
  socket_->socket.send_to(asio::buffer(octets.data(), octets.size()), receiver, 0, failure);
  stats_.TrackOutgoingPacket(static_cast<std::uint32_t>(octets.size()));
}

void UdpTransport::Receive(std::vector<Rented<InOctetStream>>& packets) {
  ReceiveDatagrams([&](auto packet, const auto&) { packets.push_back(std::move(packet)); });
}

void UdpTransport::ReceiveDatagrams(const Taker& take) {
  if (!socket_) return;
  auto& [context, socket, server, hasFailed, datagram, from] = *socket_;
  bool hasSomethingCome = false;
  while (!hasFailed) {
    boost::system::error_code failure;
    datagram.length = socket.receive_from(asio::buffer(datagram.data), from, 0, failure);
    if (failure == asio::error::would_block) break;
    if (failure) {
      if (!isExperimental_) break;  // it may pass; if not, the silence tells
      // Set before raising, so that later calls receive nothing and the failure is reported once.
      // The socket must not be touched after Raise, since a handler may call Close, which destroys
      // it.
      hasFailed = true;
      return OnError.Raise(
          ConnectionException(TextOf("Receive error: ", failure.message(),
                                     ", From: ", FromSystem(server.value_or(from))),
                              std::make_exception_ptr(std::system_error(failure))));
    }
    // Datagrams from strangers are dropped before they are counted or take a stream; those for a
    // wrong room or session are dropped after.
    if (!IsFromPeer()) continue;
    stats_.TrackIncomingPacket(static_cast<std::uint32_t>(datagram.length));
    auto packet = streams_.Rent();
    packet->ResetAndWrite(datagram.AsSpan());
    // The order matters: each check reads its two octets from the stream, room first, then
    // session. Of 20 octets the taker gets a stream with 16 left, or with 18 while listening, as
    // the session is not read then.
    if (!IsForRoom(*packet) || (server && !IsForSession(*packet))) continue;
    // Only datagrams that pass the checks break the silence; others do not keep the timeout from
    // running out.
    hasSomethingCome = true;
    take(std::move(packet), FromSystem(from));
  }
  if (server) timeout_.Check(hasSomethingCome, OnError);
}

bool UdpTransport::IsFromPeer() {
  if (!socket_->server || socket_->from == *socket_->server) return true;
  const IPEndPoint actual = FromSystem(socket_->from), expected = FromSystem(*socket_->server);
  if (isExperimental_) {
    logger_.Warning(log::Warning::UDPReceivedFromInvalidIP,
                    {{"expected", expected}, {"actual", actual}});
  } else {
    logger_.Warning(log::Warning::DrislReceivedFromInvalidIP,
                    {{"from", actual}, {"expected", expected}});
  }
  return false;
}

bool UdpTransport::IsForRoom(InOctetStream& datagram) const {
  if (datagram.RemainingOctetCount() < sizeof roomId_) {
    if (!isExperimental_) logger_.Warning(log::Warning::DrislInvalidRoomID);
    return false;
  }
  const std::uint16_t room = datagram.ReadUint16();
  if (room == roomId_) return true;
  if (isExperimental_) {
    logger_.Warning(log::Warning::UDPWrongRoomID, {{"expected", roomId_}, {"actual", room}});
  } else {
    logger_.Warning(log::Warning::DrislWrongRoomID, {{"room", room}, {"expected", roomId_}});
  }
  return false;
}

bool UdpTransport::IsForSession(InOctetStream& datagram) {
  if (datagram.RemainingOctetCount() < sizeof(SessionID)) return false;
  const std::uint16_t session = datagram.ReadUint16();
  // The first session heard is adopted: after a datagram with 7, Send puts 7 in its headers, and a
  // datagram with 9 is dropped without a warning.
  if (sessionID_ == SessionID::None) sessionID_ = session;
  return session == sessionID_;
}

void UdpListenTransport::Listen(const EndpointData& endpoint, const ConnectionSettings& settings) {
  OpenSocket(Mode::Listen, endpoint, settings);
}

void UdpListenTransport::SendTo(Rented<OutOctetStream> packet, const IPEndPoint& to,
                                SessionID session) {
  SendDatagram(*packet, session, &to);
}

void UdpListenTransport::ReceiveFrom(std::vector<ReceivedPacket>& packets) {
  // The sender is kept with the packet, so that SendTo can answer it.
  ReceiveDatagrams([&](auto packet, const auto& from) {
    packets.push_back({std::move(packet), from});
  });
}

}  // namespace quellin::wire
