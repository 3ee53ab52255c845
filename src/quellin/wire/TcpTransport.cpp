#include "quellin/wire/TcpTransport.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <cerrno>
#include <system_error>

#include "engine/web/Sockets.h"
#include "quellin/foundation/Log.h"

namespace quellin::wire {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using boost::system::error_code;

[[noreturn]] void Throw(const std::string& message, const error_code& code) {
  const auto inner = std::make_exception_ptr(std::system_error(code));
  for (const auto closed :
       {error_code(asio::error::eof), error_code(asio::error::broken_pipe),
        error_code(asio::error::connection_reset), error_code(asio::error::connection_aborted)}) {
    if (code == closed) throw ConnectionClosedException(message, inner);
  }
  throw ConnectionException(message, inner);
}

}  // namespace

/// Does as much as can be done at once and never waits. Failures throw ConnectionException.
class TcpTransport::Socket {
 public:
  explicit Socket(const EndpointData& endpoint)
      : server_(engine::Find<tcp>(endpoint.host, static_cast<std::uint16_t>(endpoint.port))),
        socket_(context_, server_.protocol()) {
    socket_.set_option(tcp::no_delay(true));
    socket_.non_blocking(true);
  }

  /// Begins to connect, and tells with every further call whether that is done.
  bool Connect() {
    const int result =
        ::connect(socket_.native_handle(), server_.data(), static_cast<socklen_t>(server_.size()));
    if (result == 0 || errno == EISCONN) return true;
    if (errno == EINPROGRESS || errno == EALREADY || errno == EINTR) return false;
    Throw("TCP connection failure", error_code(errno, boost::system::system_category()));
  }

  /// What the system does not take now goes before the next octets.
  void Send(std::span<const std::uint8_t> octets) {
    unsent_.insert(unsent_.end(), octets.begin(), octets.end());
    error_code failure;
    while (!unsent_.empty()) {
      const auto sent = socket_.write_some(asio::buffer(unsent_), failure);
      if (failure == asio::error::would_block) return;
      if (failure) Throw("Send failure", failure);
      unsent_.erase(unsent_.begin(), unsent_.begin() + static_cast<std::ptrdiff_t>(sent));
    }
  }

  /// Nothing when no more is there. Valid until the next call.
  std::span<const std::uint8_t> Receive() {
    error_code failure;
    const auto size = socket_.read_some(asio::buffer(received_), failure);
    if (failure && failure != asio::error::would_block) Throw("Receive failure", failure);
    return {received_.data(), size};
  }

 private:
  asio::io_context context_;  // nothing runs in it
  const tcp::endpoint server_;
  tcp::socket socket_;
  std::vector<std::uint8_t> unsent_;
  std::vector<std::uint8_t> received_ = std::vector<std::uint8_t>(0x10000);
};

TcpTransport::TcpTransport(IStats& stats, const IDateTimeProvider& clock)
    : stats_(stats), streams_(Pool<InOctetStream>::Builder().Build()), timeout_(clock) {}

TcpTransport::~TcpTransport() {
  Close();
}

void TcpTransport::Open(const EndpointData& endpoint, const ConnectionSettings& settings) {
  if (state_ != TransportState::Closed) {
    return Log::GetLogger<TcpTransport>().Warning(log::Warning::TCPTranportInvalidState,
                                                  {{"currentState", state_.load()}});
  }
  frames_ = {};  // without the rest of an earlier connection
  try {
    socket_ = std::make_unique<Socket>(endpoint);
  } catch (const std::exception&) {
    OnError.Raise(ConnectionException("Failed to open TCP transport", std::current_exception()));
    return;
  }
  uniqueRoomId_ = endpoint.uniqueRoomId;
  timeout_.Start(settings.DisconnectTimeout());
  state_ = TransportState::Opening;
  GoOnOpening();
}

void TcpTransport::GoOnOpening() {
  try {
    if (!socket_->Connect()) return timeout_.Check(false, OnError);
    OutOctetStream greeting(TcpGreeting::Size);
    TcpGreeting{uniqueRoomId_}.Serialize(greeting);
    socket_->Send(greeting.Octets());
    stats_.TrackOutgoingPacket(TcpGreeting::Size);
  } catch (const ConnectionException& failure) {
    Close();  // or the next call would try again
    OnError.Raise(failure);
    return;
  }
  timeout_.Check(true, OnError);
  state_ = TransportState::Open;
  OnOpen.Raise();
}

void TcpTransport::Close() {
  const std::lock_guard lock(mutex_);
  state_ = TransportState::Closed;
  if (!socket_) return;
  try {
    // Octets that nobody read would make the system drop what was sent last.
    while (!socket_->Receive().empty()) continue;
  } catch (const ConnectionException&) {
  }
  socket_.reset();
}

void TcpTransport::Send(Rented<OutOctetStream> packet) {
  const std::lock_guard lock(mutex_);
  if (state_ != TransportState::Open) return;
  TcpFrame::FillIn(*packet);
  try {
    socket_->Send(packet->Octets());
  } catch (const ConnectionException&) {
    return;  // Receive() meets the same and reports it
  }
  stats_.TrackOutgoingPacket(packet->Position());
}

void TcpTransport::Receive(std::vector<Rented<InOctetStream>>& packets) {
  if (state_ == TransportState::Closed) return;
  if (state_ == TransportState::Opening) return GoOnOpening();
  const std::size_t before = packets.size();
  try {
    TakePackets(packets);
    const std::lock_guard lock(mutex_);
    socket_->Send({});
  } catch (const ConnectionException& failure) {
    // The packets that came before may tell why. The failure stays until the next call.
    if (packets.size() == before) OnError.Raise(failure);
    return;
  }
  timeout_.Check(packets.size() > before, OnError);
}

void TcpTransport::TakePackets(std::vector<Rented<InOctetStream>>& packets) {
  bool isMoreThere;
  do {
    const auto octets = socket_->Receive();
    isMoreThere = !octets.empty();
    frames_.Append(octets);
    while (const auto packet = frames_.TakePacket()) {
      stats_.TrackIncomingPacket(static_cast<std::uint32_t>(packet->size()) + TcpFrame::HeaderSize);
      packets.push_back(streams_.Rent());
      packets.back()->ResetAndWrite(*packet);
    }
  } while (isMoreThere);
}

}  // namespace quellin::wire
