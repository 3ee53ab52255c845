/*
 * Plays the server for client tests over real loopback sockets. ScriptedServer is built on a side,
 * UdpSide or TcpSide, which supplies Port, Receive, Send, FillIn and HeaderSize, and itself
 * handles what both share: the Ostel header, the mode and the message. Incoming octets go from the
 * side through ostel into a Packet; outgoing ones are written behind a gap of HeaderSize that the
 * side fills in last. Nothing runs in the background, so the server sees a packet when the test
 * calls Receive, and that call also tells the side whom to answer.
 */
#pragma once
#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>
#include <optional>
#include <stdexcept>
#include <vector>

#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/Version.h"
#include "quellin/wire/DatagramHeader.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/OobMessages.h"
#include "quellin/wire/Ostel.h"
#include "quellin/wire/TcpFrames.h"

namespace quellin::wire {

using Octets = std::vector<std::uint8_t>;

// Endpoint hands kRoom to the client and UdpSide::FillIn writes it into the datagram header, so
// both must use this constant to mean the same room.
inline constexpr std::uint16_t kRoom = 7;
inline constexpr std::uint64_t kUniqueRoom = 0x0102;
inline constexpr std::uint16_t kSession = 5;

/// A socket on a free port of 127.0.0.1. Waits up to two seconds for what must come.
class LocalSocket {
 public:
  // Makes and binds a new socket, or takes over a descriptor that came from accept. Either way the
  // destructor closes it.
  explicit LocalSocket(int type, int accepted = -1)
      : fd_(accepted < 0 ? socket(AF_INET, type, 0) : accepted) {
    const timeval patience{.tv_sec = 2};
    // Comes before the early return so that accepted sockets time out too. On Linux the limit also
    // holds for accept on a listening socket.
    setsockopt(fd_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    if (accepted >= 0) return;
    sockaddr_in any{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    // The port is left at 0, which lets the system choose a free one; Port() asks for it
    // afterwards.
    if (bind(fd_, Address(any), sizeof any) != 0) throw std::runtime_error("bind");
  }
  ~LocalSocket() { close(fd_); }
  LocalSocket(const LocalSocket&) = delete;
  LocalSocket& operator=(const LocalSocket&) = delete;

  int Descriptor() const { return fd_; }
  int Port() const {
    sockaddr_in own{};
    socklen_t size = sizeof own;
    getsockname(fd_, Address(own), &size);
    return ntohs(own.sin_port);
  }
  static sockaddr* Address(sockaddr_in& address) { return reinterpret_cast<sockaddr*>(&address); }

 private:
  const int fd_;
};

/// The server's side of UDP. Talks to whoever wrote last.
class UdpSide {
 public:
  static constexpr std::uint32_t HeaderSize = DatagramHeader::Size;

  int Port() const { return socket_.Port(); }

  // Also stores the sender in client_, where Send then writes. A timeout gives no value, whereas a
  // datagram of length zero gives an empty vector.
  std::optional<Octets> Receive(int flags = 0) {
    socklen_t size = sizeof client_;
    const auto count = recvfrom(socket_.Descriptor(), datagram_.data(), datagram_.size(), flags,
                                LocalSocket::Address(client_), &size);
    if (count < 0) return {};
    return Octets(datagram_.begin(), datagram_.begin() + count);
  }
  void Send(const Octets& datagram) {
    sendto(socket_.Descriptor(), datagram.data(), datagram.size(), 0, LocalSocket::Address(client_),
           sizeof client_);
  }
  // Lets this socket write to a client that has so far written to the other one, so that the
  // client hears from a second port.
  void TakeClientOf(const UdpSide& other) { client_ = other.client_; }
  void TalkTo(const UdpSide& other) {
    client_ = {.sin_family = AF_INET,
               .sin_port = htons(static_cast<std::uint16_t>(other.Port())),
               .sin_addr = {htonl(INADDR_LOOPBACK)}};
  }
  static void FillIn(OutOctetStream& packet) { DatagramHeader{kRoom, kSession}.FillIn(packet); }

 private:
  LocalSocket socket_{SOCK_DGRAM};
  sockaddr_in client_{};
  // 65536 octets are more than a UDP datagram can carry, so recvfrom cuts none short.
  Octets datagram_ = Octets(0x10000);
};

/// The server's side of TCP, for one client.
class TcpSide {
 public:
  static constexpr std::uint32_t HeaderSize = TcpFrame::HeaderSize;

  // Listening starts at once, so a client can connect before the test calls Receive.
  TcpSide() { listen(listener_.Descriptor(), 1); }
  int Port() const { return listener_.Port(); }

  std::optional<Octets> Receive() {
    if (!client_) Accept();
    while (true) {
      // One recv may bring half a packet or several, so buffered packets are handed out before
      // more is read.
      if (const auto packet = frames_.TakePacket()) {
        // TakePacket gives the content without its header. Blank octets take the header's place,
        // because ScriptedServer skips HeaderSize octets for both sides.
        Octets frame(TcpFrame::HeaderSize);
        frame.insert(frame.end(), packet->begin(), packet->end());
        return frame;
      }
      if (!ReadMore()) return {};
    }
  }
  void Send(const Octets& octets) {
    // A connection must have been accepted before. MSG_NOSIGNAL makes a closed connection an error
    // result instead of a SIGPIPE that would end the test program.
    send(client_->Descriptor(), octets.data(), octets.size(), MSG_NOSIGNAL);
  }
  static void FillIn(OutOctetStream& packet) { TcpFrame::FillIn(packet); }

  /// Nothing but the octets.
  Octets ReceiveRaw(std::size_t count) {
    Connect();
    Octets octets(count);
    // Waits for the full count. If less comes before the timeout, the remaining octets stay zero
    // and the size is still count.
    recv(client_->Descriptor(), octets.data(), count, MSG_WAITALL);
    return octets;
  }

  void Accept() {
    Connect();
    std::optional<std::span<const std::uint8_t>> octets;
    while (!(octets = frames_.Take(TcpGreeting::Size)) && ReadMore()) continue;
    // The greeting stands before the first frame of a connection, so it has to leave frames_
    // before TakePacket looks for a frame there.
    greeting = octets ? TcpGreeting::Deserialize(*octets) : throw std::runtime_error("greeting");
  }
  // Closes the connection. The next Receive finds client_ empty and accepts a new one, greeting
  // included.
  void Hang() { client_.reset(); }

  TcpGreeting greeting;

 private:
  void Connect() { client_.emplace(SOCK_STREAM, accept(listener_.Descriptor(), nullptr, nullptr)); }
  bool ReadMore() {
    Octets octets(0x10000);
    const auto count = recv(client_->Descriptor(), octets.data(), octets.size(), 0);
    // 0 means that the client closed the connection, a negative count an error or the timeout.
    if (count <= 0) return false;
    frames_.Append({octets.data(), static_cast<std::size_t>(count)});
    return true;
  }

  LocalSocket listener_{SOCK_STREAM};
  std::optional<LocalSocket> client_;
  TcpFrameReader frames_;
};

/// A replication server that does what the test says, one packet at a time.
template <class Side>
class ScriptedServer {
 public:
  struct Packet {
    OstelHeader header;
    std::optional<OobMessage> message;  // none: a packet of the client core
    Octets payload;

    std::string What() const { return message ? ToString(*message) : "payload"; }
  };

  ScriptedServer() { Restart(); }

  /// Forgets the client.
  void Restart() {
    ostel = std::make_unique<Ostel>(Log::GetLogger<ScriptedServer>());
    ostel->connected = true;
  }

  EndpointData Endpoint() const {
    EndpointData endpoint;
    endpoint.host = "127.0.0.1";
    endpoint.port = side.Port();
    endpoint.roomId = kRoom;
    endpoint.uniqueRoomId = kUniqueRoom;
    endpoint.schemaId = "schema";
    endpoint.authToken = "token";
    return endpoint;
  }

  /// The next packet. Throws when none comes.
  Packet Receive() {
    const auto octets = side.Receive();
    if (!octets) throw std::runtime_error("The client sent nothing");
    InOctetStream stream(*octets);
    stream.ReadOctets(Side::HeaderSize);
    const auto received = ostel->ReadHeader(stream);
    // The empty packet has no message, so the Receive for a certain message throws when a repeat
    // arrives.
    if (!received) return {};  // one that came before
    Packet packet{received->header, {}, {}};
    if (FendleHeader::Deserialize(stream).mode == FendleHeader::Mode::OobMode) {
      packet.message = DeserializeOobMessage(stream, Version::CurrentVersion);
    }
    // After an Oob message this is what follows it, otherwise the whole body.
    packet.payload.assign(stream.GetOffsetBuffer().begin(), stream.GetOffsetBuffer().end());
    return packet;
  }
  template <class Message>
  Message Receive() {
    const Packet packet = Receive();
    const auto* message = packet.message ? std::get_if<Message>(&*packet.message) : nullptr;
    if (!message) throw std::runtime_error("The client sent something else: " + packet.What());
    return *message;
  }

  void Send(const OobMessage& message) { Send(message, IsReliable(message)); }
  // Lets a test send a message with a reliability other than its usual one.
  void Send(const OobMessage& message, bool isReliable) {
    SendPacket(isReliable, FendleHeader::Mode::OobMode, [&](OutOctetStream& stream) {
      SerializeOobMessage(stream, message, Version::CurrentVersion);
    });
  }
  void Send(const Octets& payload) {
    SendPacket(true, FendleHeader::Mode::NormalMode,
               [&](OutOctetStream& stream) { stream.WriteOctets(payload); });
  }

  Side side;
  std::unique_ptr<Ostel> ostel;

 private:
  template <class Write>
  void SendPacket(bool isReliable, FendleHeader::Mode mode, const Write& write) {
    OutOctetStream stream(2048);
    stream.Seek(Side::HeaderSize);
    const auto header = ostel->WriteHeader(stream, isReliable);
    FendleHeader{mode}.Serialize(stream);
    write(stream);
    // Reports the ID that WriteHeader has just given out, with the same reliability, before the
    // packet leaves.
    ostel->OnPacketSent(header.packetID, isReliable);
    Side::FillIn(stream);
    side.Send({stream.Octets().begin(), stream.Octets().end()});
  }
};

}  // namespace quellin::wire
