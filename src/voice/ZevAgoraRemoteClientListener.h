#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "voice/WaveformAnalyzer.h"

namespace zevrin::voice {

/// Tells, on another object, whether somebody in a voice channel speaks, and the shape of his
/// voice. He must be there when this is enabled.
class ZevAgoraRemoteClientListener : public engine::Component {
 public:
  std::string channelID;
  std::uint32_t uid = 0;
  engine::Event<bool> onVoiceDetected;
  engine::Event<std::vector<float>> onWaveformUpdated;

  void SetChannelID(std::string id) { channelID = std::move(id); }
  void SetUID(std::uint32_t id) { uid = id; }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void TellVoice(bool speaks) { onVoiceDetected.Raise(speaks); }
  void TellWaveform(std::vector<float> waveform) { onWaveformUpdated.Raise(std::move(waveform)); }

  engine::Ref<WaveformAnalyzer> analyzer_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraRemoteClientListener, (),
                      (channelID, uid, onVoiceDetected, onWaveformUpdated, SetChannelID, SetUID))

}  // namespace zevrin::voice
