/*
 * Answers the sign-in and the list of bots over HTTP, and gives each client of the web socket a
 * Conversation of its own. The links are kept weakly beside that, so that Send and
 * CloseConnections reach whoever is still connected without keeping anybody alive. The list has no
 * lock: it is touched only on the network thread.
 */
#include "local/assistant/Assistant.h"

#include "engine/text/Hash.h"
#include "engine/web/NetworkThread.h"
#include "local/assistant/Conversation.h"

namespace zevrin::local {

namespace {

using engine::HttpRequest, engine::HttpResponse, engine::Json;

/// It keeps no accounts: whoever gives an address and a password is let in, and shown its one bot.
void AnswerSignIns(engine::HttpServer& server) {
  // One token for the life of the server, shared by everybody who signs in; the list of bots is
  // refused without it.
  const std::string token = engine::NewGuid();
  server.Answer("POST /login", [token](const HttpRequest& request) -> HttpResponse {
    const Json form = engine::ParseJson(request.body);
    if (form["email"].Text().empty() || form["password"].Text().empty()) return 401;
    return engine::WriteJson(Json::Object{{"token", token}});
  });
  server.Answer("GET /api/bot", [token](const HttpRequest& request) -> HttpResponse {
    if (request.headers.Get("Authorization") != "Bearer " + token) return 401;
    return R"({"bots": [{"id": "guide", "title": "Guide"}]})";
  });
}

}  // namespace

Assistant::Assistant(std::uint16_t port, const std::string& host) : server_(port, host) {
  AnswerSignIns(server_);
  server_.AnswerSockets("/api/realtime/backend-proxy",
                        [links = links_](const engine::HttpRequest&, const auto& link) {
                          // Links that are gone are cleared out only when a new one comes, which
                          // is enough to keep the list from growing.
                          std::erase_if(*links, [](const auto& one) { return one.expired(); });
                          links->push_back(link);
                          engine::WebSocketListener listener;
                          // The listener's function is the only owner, so the conversation lasts
                          // as long as the listener. It has to be shared because it hands out weak
                          // references to itself.
                          const auto conversation = std::make_shared<Conversation>(link);
                          listener.received = [conversation](const auto& message) {
                            conversation->Receive(message.data);
                          };
                          return listener;
                        });
}

void Assistant::Send(const std::string& message) {
  // The function borrows the message, so it counts on Run coming back only when it is done.
  engine::NetworkThread::Run([&] {
    for (const auto& one : *links_) {
      if (const auto link = one.lock()) link->Send({message});
    }
  });
}

void Assistant::CloseConnections(engine::WebSocketCode code) {
  engine::NetworkThread::Run([&] {
    for (const auto& one : *links_) {
      if (const auto link = one.lock()) link->Close(code);
    }
  });
}

}  // namespace zevrin::local
