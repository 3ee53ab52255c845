/*
 * Runs a small web server whose requests all go through Route(), which picks the answer by method
 * and exact path. Start() hands Route the function for the statistics, which is called anew for
 * each "/stats" or "/metrics" request. The task that Start() returns stands for the time of
 * listening: Stop() completes it, and so do a new Start() and the destructor, which both call
 * Stop().
 */
#include "quellin/periphery/server/HttpServer.h"

#include "engine/web/HttpServer.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::periphery::server {
namespace {

using engine::HttpResponse;

LazyLogger<HttpServer> logger;

HttpResponse Response(int status, std::string body = {}, const char* type = "text/plain") {
  HttpResponse response(status, std::move(body));
  response.headers = {{"Cache-Control", "private, no-store"}, {"Content-Type", type}};
  return response;
}

std::string PrometheusMetric(std::string_view type, std::string_view name,
                             std::string_view description, int value) {
  // With a value of 4 the last line reads "connected_players 4"; an empty line closes the metric.
  return TextOf("# HELP ", name, " ", description, "\n# TYPE ", name, " ", type, "\n", name, " ",
                value, "\n\n");
}

HttpResponse Route(const HttpServer::StatsFunction& stats, const engine::HttpRequest& request) {
  if (request.method != "GET") return Response(404);
  const auto path = request.Path();
  if (path == "/health") return Response(200);
  if (path == "/stats") {
    return Response(200, QuellinJson::SerializeObject(stats()), "application/json");
  }
  if (path == "/metrics") {
    return Response(200,
                    PrometheusMetric("gauge", "connected_players", "Number of connected players.",
                                     stats().connectedPlayers));
  }
  return Response(404);
}

}  // namespace

// Defined here, as is the destructor, because the header only declares engine::HttpServer, and the
// unique_ptr needs the whole type to delete it.
HttpServer::HttpServer() = default;

HttpServer::~HttpServer() {
  Stop();
}

engine::Task<bool> HttpServer::Start(std::uint16_t port, StatsFunction stats) {
  Stop();
  // Needed after a failed start: there is no listener then, so Stop() returns early and the source
  // still holds the old false.
  listening_ = {};
  if (!stats) stats = [] { return GameServerStats(); };
  try {
    listener_ = std::make_unique<engine::HttpServer>(port, "0.0.0.0");
    listener_->Answer("/**", engine::HttpHandler(std::bind_front(Route, std::move(stats))));
    // Port() rather than the argument, which may be 0 for a free port.
    logger->Info(TextOf("HTTP Server listening on ", Port()));
  } catch (const std::exception& problem) {
    logger->Error(log::Error::RuntimeCloudGameServersErrorMsg, problem.what());
    listening_.Succeed(false);
  }
  return listening_.Get();
}

void HttpServer::Stop() {
  if (!listener_) return;
  logger->Info("Stopping HTTP server");
  listener_.reset();
  std::exchange(listening_, {}).Succeed(true);  // who waits for it may start anew
}

std::uint16_t HttpServer::Port() const {
  return listener_ ? listener_->Port() : 0;
}

}  // namespace quellin::periphery::server
