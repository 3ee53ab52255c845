/*
 * Receives and sends a server's packets over UDP and TCP under one port number without blocking:
 * reading, accepting and sending on what was held back happen in Poll. Datagrams pass through a
 * RoughNetwork in each direction and find their line by the sender's endpoint, while TCP octets
 * are cut into frames on the line of their connection. Either way the handler gets the line and
 * the packet. Both halves learn from shared ownership whether somebody has kept a line: UDP holds
 * weak pointers, TCP counts references.
 */
#include "local/replication/ServerPort.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ip/udp.hpp>
#include <map>
#include <vector>

#include "engine/web/Sockets.h"
#include "quellin/wire/DatagramHeader.h"
#include "quellin/wire/TcpFrames.h"

namespace zevrin::local {
namespace {

namespace asio = boost::asio;
using asio::ip::tcp;
using asio::ip::udp;
using boost::system::error_code;
using quellin::TextOf;
using quellin::UtcTime;
using namespace quellin::wire;

using Octets = std::vector<std::uint8_t>;

constexpr std::size_t kReadAtOnce = 0x10000;  // the largest datagram fits
constexpr int kSocketBuffer = 1 << 20;        // for everybody's packets between two polls
constexpr std::size_t kMostUnsent = 4 << 20;  // to somebody who does not read
// How long a TCP line may stay silent while nobody but the listener holds it. Each successful read
// starts the time anew.
constexpr auto kPatience = std::chrono::seconds(5);
constexpr std::size_t kMostStrangers = 64;  // TCP lines that belong to no client

}  // namespace

/// Every address that writes has a line, as long as somebody keeps it.
class ServerPort::UdpSocket {
 public:
  UdpSocket(const udp::endpoint& endpoint, const NetworkConditions& conditions,
            const quellin::IDateTimeProvider& clock)
      : clock_(clock),
        socket_(engine::Listen<udp::socket>(context_, endpoint)),
        incoming_(conditions),
        outgoing_(conditions) {
    socket_.non_blocking(true);
    error_code ignored;  // less will do
    socket_.set_option(udp::socket::receive_buffer_size(kSocketBuffer), ignored);
    socket_.set_option(udp::socket::send_buffer_size(kSocketBuffer), ignored);
  }

  // Empties the socket into incoming_ first and then takes out what is due at that same moment, so
  // datagrams that the conditions hold back wait for a later call. Any error ends the reading;
  // once the socket is empty it is would_block.
  void Poll(const Handler& handle) {
    const UtcTime now = clock_.UtcNow();
    udp::endpoint from;
    error_code failure;
    while (true) {
      const auto size = socket_.receive_from(asio::buffer(received_), from, 0, failure);
      if (failure) break;
      incoming_.Put({from, Octets(received_.data(), received_.data() + size)}, now);
    }
    while (const auto datagram = incoming_.Take(now)) Deliver(*datagram, handle);
    // Comes after the deliveries, since a new line outlives Deliver just when the handler has kept
    // it. The others leave an expired entry here.
    std::erase_if(lines_, [](const auto& line) { return line.second.expired(); });
    SendWaiting();
  }

  void Send(const udp::endpoint& to, std::span<const std::uint8_t> octets) {
    outgoing_.Put({to, Octets(octets.begin(), octets.end())}, clock_.UtcNow());
    SendWaiting();
  }

 private:
  struct Datagram {
    udp::endpoint client;
    Octets octets;
  };

  class UdpLine final : public Line {
   public:
    UdpLine(UdpSocket& socket, const udp::endpoint& client, DatagramHeader header)
        : socket_(socket), client_(client), header_(header) {}

    std::string Address() const override {
      return TextOf(client_.address().to_string(), ":", client_.port(), " (UDP)");
    }
    std::uint32_t HeaderSize() const override { return DatagramHeader::Size; }
    void Send(OutOctetStream& packet) override {
      header_.FillIn(packet);
      socket_.Send(client_, packet.Octets());
    }

    /// A client has no session until it has heard of one.
    bool Is(DatagramHeader header) const {
      // On a line of session 7, headers with session 0 or 7 pass and one with 8 does not; Deliver
      // then drops the datagram. The room must match in any case.
      return header.roomId == header_.roomId &&
             (header.sessionID == 0 || header.sessionID == header_.sessionID);
    }

   private:
    UdpSocket& socket_;
    const udp::endpoint client_;
    const DatagramHeader header_;
  };

  void Deliver(const Datagram& datagram, const Handler& handle) {
    if (datagram.octets.size() < DatagramHeader::Size) return;
    InOctetStream packet(datagram.octets);
    const auto header = DatagramHeader::Deserialize(packet);
    // This shared pointer keeps a new line alive while the handler runs, for lines_ holds it
    // weakly. As long as an address has a line, a datagram with another room or session does not
    // replace it.
    auto line = lines_[datagram.client].lock();
    if (!line) {
      line = std::make_shared<UdpLine>(*this, datagram.client, WithSession(header));
      lines_[datagram.client] = line;
    }
    if (line->Is(header)) handle(line, packet);
  }

  /// Who brings a session along is from before this server's time and hears an answer in it alone.
  DatagramHeader WithSession(DatagramHeader header) {
    // Counts from 1 to 65535 and starts over, leaving out 0, which stands for no session yet:
    // 65534 % 65535 + 1 gives 65535, and 65535 % 65535 + 1 gives 1.
    if (header.sessionID == 0) header.sessionID = lastSession_ = lastSession_ % 0xFFFF + 1;
    return header;
  }

  void SendWaiting() {
    while (const auto datagram = outgoing_.Take(clock_.UtcNow())) {
      error_code ignored;  // what cannot leave now is lost, like any other datagram
      socket_.send_to(asio::buffer(datagram->octets), datagram->client, 0, ignored);
    }
  }

  const quellin::IDateTimeProvider& clock_;
  asio::io_context context_;  // nothing runs in it
  udp::socket socket_;
  Octets received_ = Octets(kReadAtOnce);
  RoughNetwork<Datagram> incoming_, outgoing_;
  std::map<udp::endpoint, std::weak_ptr<UdpLine>> lines_;
  std::uint16_t lastSession_ = 0;
};

class ServerPort::TcpListener {
 public:
  TcpListener(const tcp::endpoint& endpoint, const quellin::IDateTimeProvider& clock)
      : clock_(clock), acceptor_(engine::Listen<tcp::acceptor>(context_, endpoint)) {
    acceptor_.non_blocking(true);
  }

  std::uint16_t Port() const { return acceptor_.local_endpoint().port(); }

  void Poll(const Handler& handle) {
    const UtcTime now = clock_.UtcNow();
    error_code failure;
    while (true) {
      tcp::socket socket(context_);
      acceptor_.accept(socket, failure);
      if (failure) break;
      lines_.push_back(std::make_shared<TcpLine>(std::move(socket), now));
      MakeRoom();
    }
    for (const auto& line : lines_) line->Poll(line, now, handle);
    // Comes after the handler has had its chance to keep the lines. A closed line goes even if
    // somebody holds it; for the holder it lives on and answers IsOpen with false.
    std::erase_if(lines_, [&](const auto& line) {
      return !line->IsOpen() || (IsStranger(line) && now - line->LastHeard() > kPatience);
    });
  }

 private:
  class TcpLine final : public Line {
   public:
    TcpLine(tcp::socket socket, UtcTime now) : socket_(std::move(socket)), lastHeard_(now) {
      error_code ignored;
      // Does not throw if the other side has gone already. The address is kept as text because a
      // closed socket can no longer be asked for it.
      const auto client = socket_.remote_endpoint(ignored);
      address_ = TextOf(client.address().to_string(), ":", client.port(), " (TCP)");
      socket_.set_option(tcp::no_delay(true), ignored);
      socket_.non_blocking(true, ignored);
    }

    std::string Address() const override { return address_; }
    bool IsOpen() const override { return socket_.is_open(); }
    UtcTime LastHeard() const { return lastHeard_; }

    std::uint32_t HeaderSize() const override { return TcpFrame::HeaderSize; }
    void Send(OutOctetStream& packet) override {
      TcpFrame::FillIn(packet);
      // Goes behind what is still unsent, so frames leave whole and in order even if the system
      // took just a part of an earlier one.
      unsent_.insert(unsent_.end(), packet.Octets().begin(), packet.Octets().end());
      SendMore();
    }

    void Poll(const std::shared_ptr<Line>& self, UtcTime now, const Handler& handle) {
      SendMore();
      error_code failure;
      // Asked again in each round, because the handler may answer on this line, and a Send that
      // fails closes it.
      while (IsOpen()) {
        const auto size = socket_.read_some(asio::buffer(received_), failure);
        if (failure == asio::error::would_block) break;
        if (failure) return Close();
        lastHeard_ = now;
        frames_.Append({received_.data(), size});
        // Whatever the greeting, the frames or the handler throw ends this line alone; the
        // listener goes on to the next.
        try {
          HandleFrames(self, handle);
        } catch (const std::exception&) {
          return Close();  // this is none of our clients
        }
      }
    }

   private:
    void HandleFrames(const std::shared_ptr<Line>& self, const Handler& handle) {
      if (!isGreeted_) {
        const auto greeting = frames_.Take(TcpGreeting::Size);
        if (!greeting) return;
        TcpGreeting::Deserialize(*greeting);  // the room is named again when the client connects
        isGreeted_ = true;
      }
      while (const auto frame = frames_.TakePacket()) {
        InOctetStream packet(*frame);
        handle(self, packet);
      }
    }

    void SendMore() {
      error_code failure;
      while (IsOpen() && !unsent_.empty()) {
        const auto sent = socket_.write_some(asio::buffer(unsent_), failure);
        // When the system takes no more, less than kMostUnsent waits for the next Send or Poll.
        // From 4 MiB on this condition fails and the next one closes the line: 3 MiB may stay, 5
        // MiB end it.
        if (failure == asio::error::would_block && unsent_.size() < kMostUnsent) return;
        if (failure) return Close();
        unsent_.erase(unsent_.begin(), unsent_.begin() + static_cast<std::ptrdiff_t>(sent));
      }
    }

    void Close() {
      error_code ignored;
      socket_.close(ignored);
    }

    tcp::socket socket_;
    std::string address_;
    UtcTime lastHeard_;
    bool isGreeted_ = false;
    TcpFrameReader frames_;
    Octets received_ = Octets(kReadAtOnce);
    Octets unsent_;
  };

  // The one reference is that in lines_. The pointer must come in by reference, as a copy would
  // count too.
  static bool IsStranger(const std::shared_ptr<TcpLine>& line) { return line.use_count() == 1; }

  /// Of too many who have not become clients, the one that came first goes.
  void MakeRoom() {
    // New lines are added at the end and erasing keeps the order, so the first stranger found is
    // the oldest. The line just accepted counts as one: the 65th stranger makes the first go.
    if (std::ranges::count_if(lines_, IsStranger) <= std::ptrdiff_t{kMostStrangers}) return;
    lines_.erase(std::ranges::find_if(lines_, IsStranger));
  }

  const quellin::IDateTimeProvider& clock_;
  asio::io_context context_;  // nothing runs in it
  tcp::acceptor acceptor_;
  std::vector<std::shared_ptr<TcpLine>> lines_;
};

ServerPort::ServerPort(const std::string& address, std::uint16_t port,
                       const NetworkConditions& conditions,
                       const quellin::IDateTimeProvider& clock) {
  const auto host = asio::ip::make_address(address);
  for (int triesLeft = port == 0 ? 10 : 1; !udp_; --triesLeft) {
    // TCP comes first, and UDP then asks for the number it got. On a further try with port 0 the
    // old listener is still open while the new one is made, so the system has to pick another
    // number.
    tcp_ = std::make_unique<TcpListener>(tcp::endpoint(host, port), clock);
    try {
      udp_ = std::make_unique<UdpSocket>(udp::endpoint(host, tcp_->Port()), conditions, clock);
    } catch (const std::exception&) {
      if (triesLeft <= 1) throw;  // else another port may be free for both
    }
  }
}

ServerPort::~ServerPort() = default;

std::uint16_t ServerPort::Number() const {
  return tcp_->Port();
}

void ServerPort::Poll(const Handler& handle) {
  udp_->Poll(handle);
  tcp_->Poll(handle);
}

}  // namespace zevrin::local
