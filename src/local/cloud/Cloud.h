#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/web/HttpServer.h"
#include "local/cloud/CloudAccounts.h"
#include "local/cloud/CloudRoomList.h"

namespace zevrin::local {

/// Stands in for the replication cloud on this machine: accounts, sessions, regions, rooms,
/// worlds, lobbies and storage, over HTTP and over web sockets. It forgets all when it ends.
class Cloud {
 public:
  /// Port 0 takes a free one.
  explicit Cloud(std::uint16_t port = 0);
  ~Cloud();

  /// What settings name as the cloud's address.
  std::string ApiEndpoint() const;
  std::uint16_t Port() const { return server_.Port(); }

  /// How rooms come to be on a replication server. Without this they are on paper only.
  void HostRooms(RoomHost host);
  /// Whether this is the session of somebody who has logged in, for those who host its rooms. From
  /// every thread.
  bool HasSession(std::string_view token) const;
  /// The worlds that it lists, as JSON.
  void SetWorlds(engine::Json worlds);

  /// Answers something otherwise than usual, whichever way it is asked. HttpResponse::HangUp()
  /// leaves those who ask over a web socket without an answer.
  void Answer(std::string_view pattern, engine::HttpHandler handler);

  /// Says something unasked to all who are connected by web socket.
  void Push(std::string_view path, std::string_view body);
  /// Tells all who are connected by web socket that it ends their connection.
  void CloseConnections(std::string reason);
  /// Hangs up on them, and refuses or admits new ones.
  void AdmitSockets(bool admitted);

 private:
  struct State;  // belongs to the network thread
  std::shared_ptr<State> state_;
  engine::HttpServer server_;
};

}  // namespace zevrin::local
