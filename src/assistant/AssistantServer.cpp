#include "assistant/AssistantServer.h"

#include "engine/text/Encoding.h"

namespace zevrin::assistant {

std::string AssistantServer::RealtimeAddress() const {
  return address + "/api/realtime/backend-proxy?botId=" + engine::PercentEncode(botId) +
         (key.empty() ? "" : "&token=" + engine::PercentEncode(key));
}

AssistantServer& AssistantServer::Current() {
  static AssistantServer server;
  return server;
}

}  // namespace zevrin::assistant
