#include "local/cloud/Cloud.h"

#include "engine/web/NetworkThread.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

struct Cloud::State {
  engine::Routes<engine::HttpHandler> routes;
  CloudAccounts accounts;
  CloudRoomList rooms;
  Json worlds{Json::List()};
  std::vector<std::weak_ptr<engine::WebSocketLink>> links;
  bool admitsSockets = true;

  State();
  HttpResponse Respond(HttpRequest request) const;
  void AnswerFrame(engine::WebSocketLink& link, std::string_view frame) const;

  template <class Call>
  void ForEachLink(Call call) {
    for (const auto& weak : std::exchange(links, {})) {
      if (const auto link = weak.lock()) call(*link);
    }
  }
};

namespace {

std::string Frame(const Json& meta, std::string_view body) {
  return engine::WriteJson(meta).append("\n").append(body);
}

}  // namespace

Cloud::State::State() {
  const auto member = [this](const char* pattern, auto method) {
    routes.Add(pattern, accounts.ForMembers([this, method](const HttpRequest& request) {
      return (rooms.*method)(request);
    }));
  };
  accounts.AddTo(routes);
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
    routes.Add(path, [](auto&) { return "{}"; });
  }
}

HttpResponse Cloud::State::Respond(HttpRequest request) const {
  const auto handler = routes.Find(request);
  return handler ? engine::Respond(handler, request) : HttpResponse(404);
}

/// A request over a web socket: what HTTP would say in its head, in a line of JSON, and the body.
void Cloud::State::AnswerFrame(engine::WebSocketLink& link, std::string_view frame) const {
  const auto lineEnd = frame.find('\n');
  const auto meta = engine::ParseJson(frame.substr(0, lineEnd));
  HttpRequest request;
  request.method = meta["method"].Text();
  request.address = meta["path"].Text();
  for (const auto& [name, value] : meta["headers"].Members()) {
    request.headers.Add(name, value.Text());
  }
  request.body = frame.substr(lineEnd + 1);
  const auto response = Respond(request);
  if (response.status == 0) return;

  Json answer;
  answer.Set("id", meta["id"]);
  answer.Set("requestId", request.headers.Get("X-Quellin-Request-ID"));
  answer.Set("code", response.status);
  link.Send({Frame(answer, response.body)});
}

Cloud::Cloud(std::uint16_t port) : state_(std::make_shared<State>()), server_(port) {
  server_.Answer("/**",
                 [state = state_](const HttpRequest& request) { return state->Respond(request); });
  server_.AnswerSockets("/ws", [state = state_](const HttpRequest&, const auto& link) {
    if (!state->admitsSockets) {
      link->Cut();
      return engine::WebSocketListener();
    }
    state->links.push_back(link);
    engine::WebSocketListener listener;
    listener.received = [state, link](const engine::WebSocketMessage& message) {
      state->AnswerFrame(*link, message.data);
    };
    return listener;
  });
}

Cloud::~Cloud() = default;

std::string Cloud::ApiEndpoint() const {
  return "http://localhost:" + std::to_string(server_.Port());
}

void Cloud::HostRooms(RoomHost host) {
  engine::NetworkThread::Run([&] { state_->rooms.host = std::move(host); });
}

bool Cloud::HasSession(std::string_view token) const {
  return state_->accounts.HasSession(token);
}

void Cloud::SetWorlds(Json worlds) {
  engine::NetworkThread::Run([&] { state_->worlds = std::move(worlds); });
}

void Cloud::Answer(std::string_view pattern, engine::HttpHandler handler) {
  engine::NetworkThread::Run([&] { state_->routes.Add(pattern, std::move(handler)); });
}

void Cloud::CloseConnections(std::string reason) {
  Json push;
  push.Set("id", 0);
  push.Set("requestId", "/connection/closed");
  push.Set("code", 200);
  engine::NetworkThread::Run([&] {
    state_->ForEachLink([&](engine::WebSocketLink& link) {
      link.Send({Frame(push, reason)});
      link.Close();
    });
  });
}

void Cloud::AdmitSockets(bool admitted) {
  engine::NetworkThread::Run([&] {
    state_->admitsSockets = admitted;
    if (!admitted) state_->ForEachLink([](engine::WebSocketLink& link) { link.Cut(); });
  });
}

}  // namespace zevrin::local
