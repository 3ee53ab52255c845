#pragma once
#include <chrono>

namespace engine {

/// How long the other end's system may leave unanswered what a web socket sends. It answers also
/// while its program is busy, so after that the network has gone through which the socket leads.
inline std::chrono::milliseconds webSocketPatience = std::chrono::seconds(40);

}  // namespace engine
