#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>
#include <vector>

#include "engine/media/AudioSource.h"
#include "voice/ZevAgoraRemoteClient.h"

namespace zevrin::voice {

/// Passes on what is said in a channel, silence included. Whoever the scene wires gets the voice of
/// the player whose own channel that is; a source may play all who speak there, so that they are
/// heard from another place.
class AgoraPlaybackBehaviour : public engine::Component {
 public:
  std::string channelID;  // none: nobody

  bool subscribeToVADAudioFrame = true;  // for these events; counts when it is enabled
  engine::Event<std::string, std::uint32_t, AgoraVADAudioFrame> onReceivedVADAudioFrame;
  engine::Event<std::vector<float>, int> onVoiceDataAvailable;  // and how many channels

  bool subscribeToAgoraAudioFrame = false;  // for this source
  engine::Ref<engine::StreamingAudioSource> streamingAudioSource;

  void SetChannelID(std::string id) { channelID = std::move(id); }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  class Mix;

  void Receive(std::string channel, std::uint32_t uid, AgoraVADAudioFrame frame);

  std::shared_ptr<Mix> mix_;
  PlaybackListening listening_;
};
BOOST_DESCRIBE_STRUCT(AgoraPlaybackBehaviour, (),
                      (channelID, subscribeToVADAudioFrame, onReceivedVADAudioFrame,
                       onVoiceDataAvailable, subscribeToAgoraAudioFrame, streamingAudioSource,
                       SetChannelID))

}  // namespace zevrin::voice
