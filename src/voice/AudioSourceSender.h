#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/media/AudioSource.h"
#include "voice/AgoraCustomAudioTrackController.h"

namespace zevrin::voice {

/// Lets others hear what the audio source of its object plays, and PCM that it is given, unless
/// somebody else does so already.
class AudioSourceSender : public engine::Component {
 public:
  engine::Ref<AgoraCustomAudioTrackController> customAudioTrackController;  // none: the owner's
  bool useAudioFilter = true;  // whether what the source plays is sent
  bool isOfSpace = false;      // else it belongs to the player, and is muted with him

  void SendPCMAudio(const std::string& data, int dataSampleRate, int channels);
  void SendPCMAudioSingleChannel(const std::string& data, int dataSampleRate) {
    SendPCMAudio(data, dataSampleRate, 1);
  }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { tap_ = {}; }

 private:
  engine::Routine FindController();
  void Tap();

  engine::AudioTap tap_;
};
BOOST_DESCRIBE_STRUCT(AudioSourceSender, (),
                      (customAudioTrackController, useAudioFilter, SendPCMAudio,
                       SendPCMAudioSingleChannel))

}  // namespace zevrin::voice
