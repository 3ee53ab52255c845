#include "quellin/wire/UdpTransport.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <system_error>

#include "engine/platform/CommandLine.h"

namespace quellin::wire {
namespace {

namespace asio = boost::asio;
using asio::ip::udp;

constexpr std::size_t kMaxDatagram = 0x10000;

/// The system's buffers must hold some of the largest packets; more is welcome.
template <class Buffer>
void MakeRoom(udp::socket& socket, int packets, std::uint16_t mtu) {
  constexpr int kHeaders = 68;
  const Buffer wanted(packets * (mtu + kHeaders));
  Buffer present;
  socket.get_option(present);
  if (present.value() < wanted.value()) socket.set_option(wanted);
}

std::string ToText(const udp::endpoint& endpoint) {
  return TextOf(endpoint.address().to_string(), ":", endpoint.port());
}

}  // namespace

// Asked, never waited for: nothing runs in the context.
struct UdpTransport::Socket {
  Socket(const EndpointData& endpoint, std::uint16_t mtu)
      : server(*udp::resolver(context).resolve(udp::v4(), endpoint.host,
                                               std::to_string(endpoint.port), {})) {
    socket.non_blocking(true);
    MakeRoom<udp::socket::send_buffer_size>(socket, 3, mtu);
    MakeRoom<udp::socket::receive_buffer_size>(socket, 10, mtu);
  }

  asio::io_context context;
  const udp::endpoint server;
  udp::socket socket{context, udp::endpoint(udp::v4(), 0)};
  std::vector<std::uint8_t> datagram = std::vector<std::uint8_t>(kMaxDatagram);
};

UdpTransport::UdpTransport(TransportConfiguration configuration, IStats& stats,
                           const Logger& logger, const IDateTimeProvider& clock)
    : isExperimental_(configuration == TransportConfiguration::ManagedWithExperimentalUDP),
      isBlocked_(engine::CommandLine::Has("--dev-blockudp")),
      stats_(stats),
      logger_(logger.With<UdpTransport>()),
      streams_(Pool<InOctetStream>::Builder().Build()),
      timeout_(clock) {}

UdpTransport::~UdpTransport() = default;

TransportState UdpTransport::State() const {
  return socket_ ? TransportState::Open : TransportState::Closed;
}

void UdpTransport::Open(const EndpointData& endpoint, const ConnectionSettings& settings) {
  try {
    auto socket = std::make_unique<Socket>(endpoint, settings.mtu);
    if (isExperimental_) socket->socket.connect(socket->server);
    socket_ = std::move(socket);
  } catch (const std::exception&) {
    OnError.Raise(ConnectionException("Failed to open UDP transport", std::current_exception()));
    return;
  }
  roomId_ = endpoint.roomId;
  timeout_.Start(settings.DisconnectTimeout());
  OnOpen.Raise();
}

void UdpTransport::Close() {
  const std::lock_guard lock(mutex_);
  socket_.reset();
}

void UdpTransport::Send(Rented<OutOctetStream> packet) {
  if (isBlocked_) return;
  DatagramHeader{roomId_, sessionID_}.FillIn(*packet);
  const auto octets = packet->Octets();

  const std::lock_guard lock(mutex_);
  if (!socket_) return;
  const auto data = asio::buffer(octets.data(), octets.size());
  boost::system::error_code failure;  // what cannot leave now is lost, like any other datagram
  if (isExperimental_) {
    socket_->socket.send(data, 0, failure);
  } else {
    socket_->socket.send_to(data, socket_->server, 0, failure);
  }
  stats_.TrackOutgoingPacket(static_cast<std::uint32_t>(octets.size()));
}

void UdpTransport::Receive(std::vector<Rented<InOctetStream>>& packets) {
  if (!socket_) return;
  const std::size_t before = packets.size();
  udp::endpoint from;
  boost::system::error_code failure;
  while (true) {
    auto& datagram = socket_->datagram;
    const auto size = socket_->socket.receive_from(asio::buffer(datagram), from, 0, failure);
    if (failure == asio::error::would_block) break;
    if (failure) {
      if (!isExperimental_) break;  // it may pass; if not, the silence tells
      OnError.Raise(ConnectionException("Receive error",
                                        std::make_exception_ptr(std::system_error(failure))));
      return;
    }
    if (from != socket_->server) {
      logger_.Warning(log::Warning::DrislReceivedFromInvalidIP,
                      {{"from", ToText(from)}, {"expected", ToText(socket_->server)}});
      continue;
    }
    stats_.TrackIncomingPacket(static_cast<std::uint32_t>(size));
    auto packet = streams_.Rent();
    packet->ResetAndWrite({datagram.data(), size});
    if (IsForUs(*packet)) packets.push_back(std::move(packet));
  }
  timeout_.Check(packets.size() > before, OnError);
}

bool UdpTransport::IsForUs(InOctetStream& datagram) {
  if (datagram.RemainingOctetCount() < DatagramHeader::Size) {
    logger_.Warning(log::Warning::DrislInvalidRoomID);
    return false;
  }
  const auto header = DatagramHeader::Deserialize(datagram);
  if (header.roomId != roomId_) {
    logger_.Warning(log::Warning::DrislWrongRoomID,
                    {{"room", header.roomId}, {"expected", roomId_}});
    return false;
  }
  if (sessionID_ == 0) sessionID_ = header.sessionID;
  return header.sessionID == sessionID_;
}

}  // namespace quellin::wire
