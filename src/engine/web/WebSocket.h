#pragma once
#include <memory>
#include <string>

#include "engine/loop/Task.h"
#include "engine/text/Enumeration.h"
#include "engine/web/WebSocketLink.h"

namespace engine {

enum class WebSocketState { Connecting, Open, Closing, Closed };
BOOST_DESCRIBE_ENUM(WebSocketState, Connecting, Open, Closing, Closed)

/// A web socket to a server. Its listener is called on the main thread, once a frame and in order,
/// never from inside a call of these, and not any more once this has gone: that closes the
/// connection. Main thread only.
class WebSocket {
 public:
  /// Begins to connect, to an address like "wss://host/path".
  WebSocket(const std::string& address, WebSocketListener listener, WebSocketOptions options = {});
  ~WebSocket();
  WebSocket(const WebSocket&) = delete;
  WebSocket& operator=(const WebSocket&) = delete;

  WebSocketState State() const;

  /// Messages keep their order. Ends when the message went out; fails unless the socket is open.
  Task<> Send(std::string text);
  Task<> SendBinary(std::string data);

  /// Sends what is waiting, then closes. Ends after the listener has heard of it.
  Task<> Close(WebSocketCode code = WebSocketCode::Normal, std::string reason = {});

 private:
  struct Connection;
  Task<> Send(WebSocketMessage message);

  std::shared_ptr<Connection> connection_;
};

}  // namespace engine
