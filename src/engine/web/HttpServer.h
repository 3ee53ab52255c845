#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/web/Http.h"
#include "engine/web/WebSocketLink.h"

namespace engine {

/// A listener for HTTP and web sockets, for the servers of a local world and for tests. Its
/// handlers run on the network thread, one after another with those of all other servers: their
/// data needs no lock, and everybody else reaches it through NetworkThread::Run. So a test can wait
/// for an answer in place. They must not wait for the main thread themselves.
///
///   HttpServer server;
///   server.Answer("GET /health", 200);
///   WebRequest request("GET", server.Address() + "/health");
class HttpServer {
 public:
  /// Called for each web socket that is asked for; it tells who listens to it.
  using SocketHandler =
      std::function<WebSocketListener(const HttpRequest&, const std::shared_ptr<WebSocketLink>&)>;

  /// Listens at once. Port 0 takes a free one; "0.0.0.0" can be reached from other machines. Throws
  /// when the port is taken.
  explicit HttpServer(std::uint16_t port = 0, const std::string& host = "127.0.0.1");

  /// Hangs up on everybody. The port is free and no handler is called afterwards.
  ~HttpServer();
  HttpServer(const HttpServer&) = delete;
  HttpServer& operator=(const HttpServer&) = delete;

  std::uint16_t Port() const { return port_; }
  std::string Address() const;        // like "http://127.0.0.1:4711"
  std::string SocketAddress() const;  // like "ws://127.0.0.1:4711"

  /// Whether a request that a server has taken came over the loopback interface.
  static bool IsFromThisMachine(const HttpRequest& request);

  /// For the patterns see Fits(). The one added last comes first; the rest is answered with 404.
  void Answer(std::string_view pattern, HttpHandler handler);
  void Answer(std::string_view pattern, HttpResponse response);
  void AnswerSockets(std::string_view pattern, SocketHandler handler);

  /// Whoever asks meanwhile gets his answer when that is over. For a test of what happens, or
  /// doesn't, before it comes.
  void SetPaused(bool isPaused);

  /// What somebody would be answered who asked for that.
  HttpResponse Respond(HttpRequest request) const;

 private:
  class Listener;
  std::shared_ptr<Listener> listener_;
  std::uint16_t port_ = 0;
};

}  // namespace engine
