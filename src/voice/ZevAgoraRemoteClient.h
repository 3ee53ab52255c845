#pragma once
#include <atomic>
#include <boost/describe/class.hpp>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "voice/AgoraAudioFrameObserver.h"
#include "voice/WaveformAnalyzer.h"

namespace zevrin::voice {

/// What somebody said, or that he was silent, since the frame before.
struct AgoraVADAudioFrame {
  bool hasVoiceActivity = false;
  int sampleRate = 0;
  int channels = 1;
  std::vector<float> floatBuffer;

  /// While he speaks, none before there are so many seconds.
  static std::optional<AgoraVADAudioFrame> Take(WaveformAnalyzer& voice, float least = 0.02f);
};

/// Somebody else in a voice channel, on the object that the channel makes for him: how loud he is
/// and what he says.
class ZevAgoraRemoteClient : public engine::Component {
 public:
  /// What others say: channel, user and sound, every frame for each of them. Without what their
  /// programs say, such as an assistant.
  inline static engine::Event<std::string, std::uint32_t, AgoraVADAudioFrame>
      OnClientVADFrameReceived;

  /// The shape of their voices, oldest sound first.
  inline static engine::Event<std::string, std::uint32_t, std::vector<float>>
      OnClientWaveformUpdated;

  /// None if he isn't there.
  static ZevAgoraRemoteClient* Find(const std::string& channel, std::uint32_t uid);

  float minVoicePacketDuration = 0.02f;            // seconds; less waits for the next frame
  engine::Ref<WaveformAnalyzer> waveformAnalyzer;  // without one nothing he says is told

  engine::Event<std::string> onNameSet;
  engine::Event<float> onVolumeChanged;  // up to 255
  engine::Event<float> onGainChanged;
  engine::Event<std::string> onChannelNameSet;
  engine::Event<std::uint32_t> onUIDSet;

  /// The channel comes first.
  void SetClientChannelName(std::string name);
  void SetClientUID(std::uint32_t uid);
  void OnVolumeIndication(std::uint32_t volume);
  void AgoraSetGain(float gain) { onGainChanged.Raise(gain); }

  /// Makes the spatial speaker of this object known as his, or no more.
  void RegisterSpatialAudio();
  void UnRegisterSpatialAudio();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDestroyed() override;

 private:
  void Listen();
  void ShowWaveform();

  std::string channelName_;
  std::uint32_t uid_ = 0;
  float volumeSmoothed_ = 0;
  std::atomic<bool> isProgramHeard_ = false;  // and not he
  PlaybackListening listening_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraRemoteClient, (),
                      (minVoicePacketDuration, waveformAnalyzer, onNameSet, onVolumeChanged,
                       onGainChanged, AgoraSetGain, onChannelNameSet, onUIDSet,
                       SetClientChannelName, SetClientUID, OnVolumeIndication, RegisterSpatialAudio,
                       UnRegisterSpatialAudio))

}  // namespace zevrin::voice
