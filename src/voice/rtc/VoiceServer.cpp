/*
 * Keeps the one server record that the program shares and changes.
 */
#include "voice/rtc/VoiceServer.h"

namespace zevrin::voice::rtc {

VoiceServer& VoiceServer::Current() {
  static VoiceServer server;
  return server;
}

}  // namespace zevrin::voice::rtc
