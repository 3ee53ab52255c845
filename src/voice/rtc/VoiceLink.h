#pragma once
#include <atomic>
#include <functional>
#include <string>

#include "engine/web/DatagramSocket.h"
#include "voice/rtc/VoiceServer.h"
#include "voice/wire/VoicePacket.h"

namespace zevrin::voice::rtc {

/// The way to those who pass voices on. Several applications may share them: each has channels of
/// its own, whatever their names.
class VoiceLink {
 public:
  /// `receive` is called on the network thread. Throws std::exception when there is no such server.
  VoiceLink(const VoiceServer& server, const std::string& appId,
            std::function<void(wire::VoicePacket)> receive);

  void Send(wire::VoicePacket packet);

  /// Octets that came and went since the last call.
  int TakeSent() { return sent_.exchange(0); }
  int TakeReceived() { return received_.exchange(0); }

 private:
  void Receive(const engine::DatagramAddress& from, std::string_view octets);

  const engine::DatagramAddress relay_;
  const std::string application_;  // before the name of each channel
  const std::function<void(wire::VoicePacket)> receive_;
  std::atomic<int> sent_ = 0;
  std::atomic<int> received_ = 0;
  engine::DatagramSocket socket_;  // goes first: its calls reach the rest
};

}  // namespace zevrin::voice::rtc
