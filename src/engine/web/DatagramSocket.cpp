/*
 * Sends and receives UDP datagrams. The socket belongs to a Receiver, which is made, fed and
 * closed on the network thread, while sending goes straight to the descriptor from the calling
 * thread. Each finished receive starts the next one, until closing the socket ends the chain.
 */
#include "engine/web/DatagramSocket.h"

#include <sys/socket.h>

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/udp.hpp>
#include <cstring>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/Sockets.h"

namespace engine {

namespace asio = boost::asio;
using asio::ip::udp;
using boost::system::error_code;

DatagramAddress::DatagramAddress(const std::string& host, std::uint16_t port) {
  const auto endpoint = Find<udp>(host, port);
  size_ = endpoint.size();
  // The octets behind size_ stay zero, so the default comparison of the whole array holds for
  // shorter IPv4 addresses too.
  std::memcpy(octets_.data(), endpoint.data(), size_);
}

class DatagramSocket::Receiver : public std::enable_shared_from_this<Receiver> {
 public:
  Receiver(Handler handler, const udp::endpoint& endpoint)
      : handler_(std::move(handler)),
        socket_(Listen<udp::socket>(NetworkThread::Context(), endpoint)) {
    socket_.non_blocking(true);
  }

  void Receive() {
    socket_.async_receive_from(
        asio::buffer(received_), from_,
        [self = shared_from_this()](const error_code& failure, std::size_t size) {
          // Closing also ends up here, and by then handler_ is empty and must not be called.
          if (!self->socket_.is_open()) return;
          if (!failure) self->Handle(size);  // else somebody we wrote to is not there
          if (self->socket_.is_open()) self->Receive();
        });
  }

  void Close() {
    error_code ignored;
    socket_.close(ignored);
    // Lets go of what the handler has captured, even if the Receiver lives on for a moment.
    handler_ = nullptr;
  }

  udp::socket& Socket() { return socket_; }

 private:
  void Handle(std::size_t size) {
    DatagramAddress from;
    from.size_ = from_.size();
    std::memcpy(from.octets_.data(), from_.data(), from.size_);
    Guarded("A datagram was handled badly", nullptr, [&] {
      handler_(from, {received_.data(), size});
    });
  }

  Handler handler_;
  udp::socket socket_;
  udp::endpoint from_;
  std::vector<char> received_ = std::vector<char>(0x10000);  // the largest datagram fits
};

DatagramSocket::DatagramSocket(Handler handler, std::uint16_t port, const std::string& host) {
  const udp::endpoint endpoint(asio::ip::make_address(host), port);
  NetworkThread::Run([&] {
    receiver_ = std::make_shared<Receiver>(std::move(handler), endpoint);
    // Not part of the constructor, as shared_from_this() works only once a shared_ptr owns the
    // object.
    receiver_->Receive();
  });
}

DatagramSocket::~DatagramSocket() {
  NetworkThread::Run([this] { receiver_->Close(); });
}

std::uint16_t DatagramSocket::Port() const {
  return receiver_->Socket().local_endpoint().port();
}

void DatagramSocket::Send(const DatagramAddress& to, std::string_view octets) const {
  // The system's own call: asio's may not be used from several threads.
  ::sendto(receiver_->Socket().native_handle(), octets.data(), octets.size(), MSG_DONTWAIT,
           reinterpret_cast<const sockaddr*>(to.octets_.data()), static_cast<socklen_t>(to.size_));
}

}  // namespace engine
