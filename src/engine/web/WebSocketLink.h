#pragma once
#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/text/Enumeration.h"
#include "engine/web/Http.h"

namespace engine {

/// Why a web socket was closed. 3000 and above are free for applications.
enum class WebSocketCode : std::uint16_t {
  NotSet = 0,
  Normal = 1000,
  Away = 1001,
  ProtocolError = 1002,
  UnsupportedData = 1003,
  Undefined = 1004,
  NoStatus = 1005,
  Abnormal = 1006,
  InvalidData = 1007,
  PolicyViolation = 1008,  // also when the server lets nobody in without a right sign-in
  TooBig = 1009,
  MandatoryExtension = 1010,
  ServerError = 1011,
  TlsHandshakeFailure = 1015,
};
BOOST_DESCRIBE_ENUM(WebSocketCode, NotSet, Normal, Away, ProtocolError, UnsupportedData, Undefined,
                    NoStatus, Abnormal, InvalidData, PolicyViolation, TooBig, MandatoryExtension,
                    ServerError, TlsHandshakeFailure)

enum class WebSocketFault {
  Address,  // malformed, or no address of a web socket
  Connect,  // nobody answers there, or not as a web socket
  CutOff,   // the connection ended without a closing word
  Message,  // a message was too long or broke the rules
};
BOOST_DESCRIBE_ENUM(WebSocketFault, Address, Connect, CutOff, Message)

struct WebSocketMessage {
  std::string data;
  bool binary = false;
};

/// What a web socket tells. "closed" comes last, once, and also when it was never open.
struct WebSocketListener {
  std::function<void()> opened;
  std::function<void(const WebSocketMessage&)> received;
  std::function<void(WebSocketFault, const std::string& text)> failed;
  std::function<void(WebSocketCode, const std::string& reason)> closed;
};

struct WebSocketOptions {
  HttpHeaders headers;
  std::vector<std::string> subprotocols;
  std::size_t maximumMessage = 16 << 20;
};

/// One end of a web socket, as the network thread sees it: its listener is called there, never from
/// inside a call of these. They can be called from any thread. Servers use it as it is; the rest of
/// the program uses WebSocket. It answers pings by itself.
class WebSocketLink {
 public:
  /// Connects to a server.
  static std::shared_ptr<WebSocketLink> To(const std::string& address, WebSocketOptions options);

  /// Takes over a server's connection, with the text of the request that wants it to become a web
  /// socket and the sub-protocol to agree to, if any.
  static std::shared_ptr<WebSocketLink> Upgrade(int connection, std::string request,
                                                std::string subprotocol);

  virtual ~WebSocketLink() = default;

  virtual void Start(WebSocketListener listener) = 0;

  /// Messages keep their order. `sent` hears whether the message went out.
  virtual void Send(WebSocketMessage message, std::function<void(bool)> sent = {}) = 0;

  /// Sends what is waiting, then closes. A peer that does not answer is cut off after some seconds.
  virtual void Close(WebSocketCode code = WebSocketCode::Normal, std::string reason = {}) = 0;

  /// Ends the connection without a word, neither to the other end nor to anybody here.
  virtual void Cut() = 0;

  /// Octets that were received but not looked at yet, for a listener that hands messages on to
  /// another thread. When they are too many, receiving pauses.
  std::atomic<std::size_t> unread = 0;
};

}  // namespace engine
