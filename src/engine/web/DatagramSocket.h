#pragma once
#include <array>
#include <compare>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

/// Who sends or gets a datagram. Can be compared and kept as a key.
class DatagramAddress {
 public:
  DatagramAddress() = default;
  /// A host's name is looked up, which may take a while. Throws when there is no such host.
  DatagramAddress(const std::string& host, std::uint16_t port);

  friend auto operator<=>(const DatagramAddress&, const DatagramAddress&) = default;

 private:
  friend class DatagramSocket;
  std::array<unsigned char, 28> octets_{};  // as the system's calls take it
  std::size_t size_ = 0;
};

/// Sends and gets datagrams, which may be lost or overtake one another.
class DatagramSocket {
 public:
  using Handler = std::function<void(const DatagramAddress& from, std::string_view octets)>;

  /// The handler is called on the network thread. Port 0 takes a free one; "0.0.0.0" can be reached
  /// from other machines. Throws when the port is taken.
  explicit DatagramSocket(Handler handler, std::uint16_t port = 0,
                          const std::string& host = "0.0.0.0");
  /// Waits for a running call of the handler.
  ~DatagramSocket();

  std::uint16_t Port() const;

  /// From any thread. What can't leave at once is lost.
  void Send(const DatagramAddress& to, std::string_view octets) const;

 private:
  class Receiver;
  std::shared_ptr<Receiver> receiver_;
};

}  // namespace engine
