#pragma once
#include <cstdint>
#include <string>

#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice::rtc {

/// Who passes voices on to others.
struct VoiceServer {
  std::string host = "127.0.0.1";
  std::uint16_t port = 0;

  /// The one of the world that the program is in.
  static VoiceServer& Current();
};

inline constexpr std::uint32_t AREA_CODE_GLOB = 0xFFFFFFFF;  // anywhere

/// What the voice engine begins with.
struct RtcEngineContext {
  VoiceServer server = VoiceServer::Current();
  std::string appId;  // channels are shared by those who have the same
  AUDIO_SCENARIO_TYPE audioScenario = AUDIO_SCENARIO_DEFAULT;
  std::uint32_t areaCode = AREA_CODE_GLOB;  // where relays may stand; a world has only one so far
};

}  // namespace zevrin::voice::rtc
