/*
 * Holds the program's one server record, created on first use with empty fields and shared by
 * reference.
 */
#include "assistant/AssistantServer.h"

namespace zevrin::assistant {

AssistantServer& AssistantServer::Current() {
  static AssistantServer server;
  return server;
}

}  // namespace zevrin::assistant
