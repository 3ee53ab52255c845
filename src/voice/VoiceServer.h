#pragma once
#include <cstdint>
#include <string>

namespace zevrin::voice {

/// Who passes voices on to others.
struct VoiceServer {
  std::string host = "127.0.0.1";
  std::uint16_t port = 0;

  /// The one of the world that the program is in.
  static VoiceServer& Current();
};

}  // namespace zevrin::voice
