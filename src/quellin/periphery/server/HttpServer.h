#pragma once
#include <cstdint>
#include <functional>
#include <memory>

#include "engine/json/JsonForm.h"
#include "engine/loop/Task.h"

namespace engine {
class HttpServer;
}

namespace quellin::periphery::server {

struct GameServerStats {
  int connectedPlayers = 0;

  static constexpr engine::JsonName jsonNames[] = {{"connectedPlayers", "connected_players"}};
};
BOOST_DESCRIBE_STRUCT(GameServerStats, (), (connectedPlayers))

/// Tells whoever hosts a game server how it is doing: "/health", "/stats" in JSON and "/metrics"
/// for Prometheus. It can be reached from other machines, and asks nobody who he is.
class HttpServer {
 public:
  /// Called on the network thread.
  using StatsFunction = std::function<GameServerStats()>;

  HttpServer();
  ~HttpServer();

  /// Listens until Stop() or the next Start(); the task then ends with true. With false at once
  /// when the port cannot be had, which is logged. Port 0 takes a free one.
  engine::Task<bool> Start(std::uint16_t port, StatsFunction stats = {});
  /// The port is free and the function is not called afterwards.
  void Stop();

  std::uint16_t Port() const;  // 0 unless it listens

 private:
  std::unique_ptr<engine::HttpServer> listener_;
  engine::TaskSource<bool> listening_;
};

}  // namespace quellin::periphery::server
