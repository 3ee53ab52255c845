/*
 * Holds the one VoiceServer of the process, made at the first call of Current() and changed for
 * everyone through the reference.
 */
#include "voice/VoiceServer.h"

namespace zevrin::voice {

VoiceServer& VoiceServer::Current() {
  static VoiceServer server;
  return server;
}

}  // namespace zevrin::voice
