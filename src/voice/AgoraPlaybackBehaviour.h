#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/media/AudioSource.h"
#include "voice/ZevAgoraRemoteClient.h"

namespace zevrin::voice {

/// Passes on what one other player says in his own channel, silence included: to whoever the scene
/// wires, and to a source that lets it be heard from another place.
class AgoraPlaybackBehaviour : public engine::Component {
 public:
  std::string channelID;                                           // none: nobody
  engine::Ref<engine::StreamingAudioSource> streamingAudioSource;  // may be none

  engine::Event<std::string, std::uint32_t, AgoraVADAudioFrame> onReceivedVADAudioFrame;
  engine::Event<std::vector<float>, int> onVoiceDataAvailable;  // and how many channels

  void SetChannelID(std::string id) { channelID = std::move(id); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Receive(std::string channel, std::uint32_t uid, AgoraVADAudioFrame frame);
};
BOOST_DESCRIBE_STRUCT(AgoraPlaybackBehaviour, (), (channelID, streamingAudioSource, SetChannelID))

}  // namespace zevrin::voice
