#pragma once
#include <memory>
#include <string>

#include "engine/web/HttpServer.h"

namespace zevrin::local {

/// Stands in for the assistant's service on this machine. It understands a few written words, uses
/// the tools of its clients, speaks, and falls silent when somebody else does. See
/// docs/assistant.md for what goes over its web socket.
class Assistant {
 public:
  /// Port 0 takes a free one.
  explicit Assistant(std::uint16_t port = 0, const std::string& host = "127.0.0.1");

  std::uint16_t Port() const { return server_.Port(); }
  /// Like "ws://127.0.0.1:4711".
  std::string Address() const { return server_.SocketAddress(); }

  /// Sends a message, sensible or not, to all who are connected.
  void Send(const std::string& message);
  void CloseConnections(engine::WebSocketCode code);

 private:
  using Links = std::vector<std::weak_ptr<engine::WebSocketLink>>;

  std::shared_ptr<Links> links_ = std::make_shared<Links>();  // belong to the network thread
  engine::HttpServer server_;
};

}  // namespace zevrin::local
