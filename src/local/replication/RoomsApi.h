#pragma once
#include <cstdint>
#include <string>

#include "engine/web/HttpServer.h"
#include "local/replication/ReplicationServer.h"

namespace zevrin::local {

/// Lists, adds and removes the rooms of a replication server over HTTP. The server must outlive it.
class RoomsApi {
 public:
  /// Port 0 takes a free one.
  explicit RoomsApi(ReplicationServer& server, std::uint16_t port = 0,
                    const std::string& address = "127.0.0.1");

  std::uint16_t Port() const { return http_.Port(); }
  engine::HttpResponse Respond(const engine::HttpRequest& request) const {
    return http_.Respond(request);
  }

 private:
  engine::HttpResponse List();
  engine::HttpResponse Add(const engine::HttpRequest& request);
  engine::HttpResponse Remove(const engine::HttpRequest& request);

  ReplicationServer& server_;
  engine::HttpServer http_;
};

}  // namespace zevrin::local
