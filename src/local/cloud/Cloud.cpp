/*
 * Serves the local cloud over HTTP and web sockets from one table of routes. A plain request goes
 * straight to State::Respond, while a frame on "/ws" is first turned into a request by AnswerFrame
 * and its response into a frame again. State also remembers which client is which player, so that
 * lobbies can push news to a player wherever he is connected. The public methods that change State
 * do so through NetworkThread::Run, because the server's callbacks use it there.
 */
#include "local/cloud/Cloud.h"

#include <map>
#include <set>

#include "engine/text/Hash.h"
#include "engine/web/NetworkThread.h"
#include "local/cloud/CloudLobbies.h"
#include "local/cloud/CloudStore.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

// The callbacks given to lobbies and the routes hold this object's address, so it must stay where
// it was made. Since lobbies is built from rooms, rooms has to be declared before it.
struct Cloud::State {
  struct Connection {
    std::weak_ptr<engine::WebSocketLink> link;
    std::string clientId;  // the same when the client connects again
  };

  engine::Routes<engine::HttpHandler> routes;
  CloudAccounts accounts;
  CloudRoomList rooms;
  CloudLobbies lobbies{rooms,
                       {std::bind_front(&State::PushTo, this), [this] { return CountPlayers(); }}};
  CloudStore store;
  Json worlds{Json::List()};
  std::set<std::shared_ptr<Connection>> connections;
  // An entry outlives its connection, so a client that connects again under the same id is known
  // at once.
  std::map<std::string, std::string> players;  // by client: who has last logged in or asked there
  bool admitsSockets = true;

  State();
  HttpResponse Respond(HttpRequest request) const;
  void AnswerFrame(const Connection& connection, std::string_view frame);
  std::string PlayerAt(const Connection& connection) const;
  void PushTo(const std::string& playerId, const char* path, const Json& body) const;
  int CountPlayers() const;

  template <class Call>
  void ForEachLink(Call call) {
    // This goes over a copy, since cutting or closing a link may run its closed listener, which
    // erases from connections.
    for (const auto& connection : std::set(connections)) {
      if (const auto link = connection->link.lock()) call(*link);
    }
  }
};

namespace {

// That is 32 * 1024 = 32768 octets, and a body of just this size still passes.
constexpr std::size_t kMostListedOctets = 32 << 10;

/// Each client counts its requests from an id of its own: "5f0c12aa:7".
std::string ClientOf(const HttpRequest& request) {
  const auto id = request.Query().Get("req_id");
  // An id without a colon is taken whole. A client that gives none gets a fresh id, so that two
  // such clients are not mixed up.
  return id.empty() ? engine::NewGuidDigits() : id.substr(0, id.find(':'));
}

std::string Frame(const Json& meta, std::string_view body) {
  return engine::WriteJson(meta).append("\n").append(body);
}

/// The token in the answer to a login; empty if there is none.
std::string SessionIn(const HttpResponse& answer) {
  // A handler set through Cloud::Answer may reply to a login with something that is not JSON,
  // which counts as no token.
  try {
    return engine::ParseJson(answer.body)["session_token"].Text();
  } catch (const engine::JsonError&) {
    return "";
  }
}

std::string PushFrame(std::string_view path, std::string_view body) {
  // News has no request to refer to, so its id is 0 and the path stands where an answer names its
  // request.
  return Frame(Json::Object{{"id", 0}, {"requestId", path}, {"code", 200}}, body);
}

}  // namespace

Cloud::State::State() {
  // Fits a method of the room list to a route that asks for a session.
  const auto member = [this](const char* pattern, auto method) {
    routes.Add(pattern, accounts.ForMembers([this, method](const HttpRequest& request) {
      return (rooms.*method)(request);
    }));
  };
  accounts.AddTo(routes);
  lobbies.AddTo(routes, accounts);
  store.AddTo(routes, accounts);
  member("GET /rooms", &CloudRoomList::List);
  member("POST /rooms", &CloudRoomList::Create);
  member("POST /rooms/match", &CloudRoomList::Match);
  member("DELETE /rooms/*/*", &CloudRoomList::Remove);
  member("PATCH /rooms/*/unlist", &CloudRoomList::Unlist);
  routes.Add("GET /worlds",
             accounts.ForMembers([this](auto&) { return engine::WriteJson(worlds); }));
  routes.Add("GET /regions", accounts.ForMembers([](auto&) {
    return R"({"regions": ["eu", "us"], "ping_servers": []})";
  }));
  for (const auto* path : {"/validate", "/health", "/analytics"}) {
    // These need no session, and the paths name no method.
    routes.Add(path, [](auto&) { return "{}"; });
  }
}

HttpResponse Cloud::State::Respond(HttpRequest request) const {
  // Others would have to read it in each list.
  const bool isListed = request.Path().starts_with("/lobbies") || request.Path() == "/rooms";
  // The limit holds for all paths below "/lobbies" but for "/rooms" itself alone, so
  // "/rooms/match" is free of it.
  if (isListed && request.body.size() > kMostListedOctets) {
    return CloudError(400, "ERR_INVALID_INPUT", "That is too long for a list.");
  }
  const auto handler = routes.Find(request);
  return handler ? engine::Respond(handler, request) : HttpResponse(404);
}

/// A request over a web socket: what HTTP would say in its head, in a line of JSON, and the body.
void Cloud::State::AnswerFrame(const Connection& connection, std::string_view frame) {
  const auto lineEnd = frame.find('\n');
  const auto meta = engine::ParseJson(frame.substr(0, lineEnd));
  HttpRequest request;
  request.method = meta["method"].Text();
  request.address = meta["path"].Text();
  for (const auto& [name, value] : meta["headers"].Members()) {
    request.headers.Add(name, value.Text());
  }
  request.body = frame.substr(lineEnd + 1);
  // The player is noted before the request is handled, so that news pushed during the handling
  // already finds him on this connection. An unknown token makes the client nobody again.
  if (const auto token = request.headers.Get("X-Quellin-Play-Session"); !token.empty()) {
    players[connection.clientId] = accounts.AccountOf(token);
  }
  const auto response = Respond(request);
  // A status of 0 stands for hanging up: the client is left to wait, as Cloud::Answer promises.
  if (response.status == 0) return;
  // Somebody who logs in has no token to send yet, so the player is taken from the answer. After a
  // refused login there is no session in it, and the client counts as nobody.
  if (request.Path().starts_with("/login/")) {
    players[connection.clientId] = accounts.AccountOf(SessionIn(response));
  }

  Json answer;
  answer.Set("id", meta["id"]);
  answer.Set("requestId", request.headers.Get("X-Quellin-Request-ID"));
  answer.Set("code", response.status);
  if (const auto link = connection.link.lock()) link->Send({Frame(answer, response.body)});
}

std::string Cloud::State::PlayerAt(const Connection& connection) const {
  const auto player = players.find(connection.clientId);
  return player == players.end() ? "" : player->second;
}

// A player may be connected through several clients, and each of them gets the news. If he is not
// connected, it is dropped.
void Cloud::State::PushTo(const std::string& playerId, const char* path, const Json& body) const {
  for (const auto& connection : connections) {
    const auto link = PlayerAt(*connection) == playerId ? connection->link.lock() : nullptr;
    if (link) link->Send({PushFrame(path, engine::WriteJson(body))});
  }
}

// The set counts a player once however many clients he has, and those not logged in share the
// empty id, which is taken out. Two clients of one player and one stranger make 1.
int Cloud::State::CountPlayers() const {
  std::set<std::string> ids;
  for (const auto& connection : connections) ids.insert(PlayerAt(*connection));
  ids.erase("");
  return static_cast<int>(ids.size());
}

Cloud::Cloud(std::uint16_t port) : state_(std::make_shared<State>()), server_(port) {
  // The callbacks share ownership of the state, so it lasts as long as one of them does.
  server_.Answer("/**",
                 [state = state_](const HttpRequest& request) { return state->Respond(request); });
  server_.AnswerSockets("/ws", [state = state_](const HttpRequest& request, const auto& link) {
    // A refused socket is cut before it gets into connections, and its listener has nothing to do.
    if (!state->admitsSockets) {
      link->Cut();
      return engine::WebSocketListener();
    }
    const auto connection = std::make_shared<State::Connection>(link, ClientOf(request));
    state->connections.insert(connection);
    engine::WebSocketListener listener;
    listener.received = [state, connection, link](const engine::WebSocketMessage& message) {
      state->AnswerFrame(*connection, message.data);
    };
    // This erases by value, so it does no harm if AdmitSockets has already emptied the set.
    listener.closed = [state, connection](auto...) { state->connections.erase(connection); };
    return listener;
  });
}

Cloud::~Cloud() = default;

std::string Cloud::ApiEndpoint() const {
  return "http://localhost:" + std::to_string(server_.Port());
}

void Cloud::HostRooms(RoomHost host) {
  // The lambda refers to the parameter itself, which relies on Run being done with it before it
  // returns.
  engine::NetworkThread::Run([&] { state_->rooms.host = std::move(host); });
}

bool Cloud::HasSession(std::string_view token) const {
  // This one does not go through the network thread, because the accounts guard their sessions
  // with a lock.
  return state_->accounts.HasSession(token);
}

void Cloud::SetWorlds(Json worlds) {
  engine::NetworkThread::Run([&] { state_->worlds = std::move(worlds); });
}

void Cloud::Answer(std::string_view pattern, engine::HttpHandler handler) {
  engine::NetworkThread::Run([&] { state_->routes.Add(pattern, std::move(handler)); });
}

void Cloud::Push(std::string_view path, std::string_view body) {
  engine::NetworkThread::Run([&] {
    state_->ForEachLink([&](engine::WebSocketLink& link) { link.Send({PushFrame(path, body)}); });
  });
}

void Cloud::CloseConnections(std::string reason) {
  engine::NetworkThread::Run([&] {
    state_->ForEachLink([&](engine::WebSocketLink& link) {
      // The farewell has to be sent before the link is closed.
      link.Send({PushFrame("/connection/closed", reason)});
      link.Close();
    });
  });
}

void Cloud::AdmitSockets(bool admitted) {
  engine::NetworkThread::Run([&] {
    // The flag is set before the links are cut, so that a client that comes back at once is
    // already refused. Admitting again changes the flag alone and leaves existing connections as
    // they are.
    state_->admitsSockets = admitted;
    if (admitted) return;
    state_->ForEachLink([](engine::WebSocketLink& link) { link.Cut(); });
    state_->connections.clear();
  });
}

}  // namespace zevrin::local
