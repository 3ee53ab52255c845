#include "local/assistant/Assistant.h"

#include "engine/web/NetworkThread.h"
#include "local/assistant/Conversation.h"

namespace zevrin::local {

Assistant::Assistant(std::uint16_t port, const std::string& host) : server_(port, host) {
  server_.AnswerSockets("/api/realtime/backend-proxy",
                        [links = links_](const engine::HttpRequest&, const auto& link) {
                          std::erase_if(*links, [](const auto& one) { return one.expired(); });
                          links->push_back(link);
                          engine::WebSocketListener listener;
                          const auto conversation = std::make_shared<Conversation>(link);
                          listener.received = [conversation](const auto& message) {
                            conversation->Receive(message.data);
                          };
                          return listener;
                        });
}

void Assistant::Send(const std::string& message) {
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
