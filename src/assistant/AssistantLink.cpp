/*
 * Runs one routine that connects, watches the socket once a frame and, when it is missing or
 * closed, pauses and connects again.
 */
#include "assistant/AssistantLink.h"

#include <algorithm>

#include "assistant/AssistantServer.h"
#include "assistant/ZevAIBehaviour.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::assistant {

void AssistantLink::WhenDisabled() {
  // The routine has to stop first, or it would take the closed socket for a failure and reconnect.
  StopRoutines();
  Owner().Get<ZevAIBehaviour>()->DisconnectFromBackend();
}

engine::Routine AssistantLink::StayConnected() {
  constexpr double kShortest = 1, kLongest = 30;  // seconds
  auto& session = *Owner().Get<ZevAIBehaviour>();
  // Failures in a row wait 1, 2, 4, 8, 16 and then 30 seconds; an open connection resets this to
  // 1.
  for (double pause = kShortest;; pause = std::min(2 * pause, kLongest)) {
    session.ConnectToBackend(AssistantServer::Current().RealtimeAddress());
    while (session.backendWs() && session.backendWs()->State() != engine::WebSocketState::Closed) {
      if (session.backendWs()->State() == engine::WebSocketState::Open) pause = kShortest;
      co_await engine::NextFrame();
    }
    co_await engine::RealDelay(pause);
  }
}

}  // namespace zevrin::assistant
