#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "voice/ZevAgoraRemoteClient.h"

namespace zevrin::voice {

/// Passes on what all others say, silence included, to whoever the scene wires.
class AgoraPlaybackFrameReceiver : public engine::Component {
 public:
  bool invokeByteEvent = true;
  engine::Event<std::string> OnPCM16BufferReceived;  // 16 bits, little-endian
  bool invokeFloatEvent = true;
  engine::Event<std::vector<float>> OnFloat16BufferReceived;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Receive(std::string channel, std::uint32_t uid, AgoraVADAudioFrame frame);
};
BOOST_DESCRIBE_STRUCT(AgoraPlaybackFrameReceiver, (),
                      (invokeByteEvent, OnPCM16BufferReceived, invokeFloatEvent,
                       OnFloat16BufferReceived))

}  // namespace zevrin::voice
