#pragma once
#include <algorithm>
#include <atomic>
#include <boost/describe/class.hpp>
#include <mutex>
#include <span>
#include <vector>

#include "engine/media/AudioSource.h"
#include "engine/media/RingBuffer.h"
#include "engine/scene/Component.h"

namespace zevrin::voice {

/// Tells whether somebody speaks in a stream of sound, keeps what he says, his first word included,
/// and shows the shape of the last seconds. It hears the audio source of its object, or what it is
/// given.
class WaveformAnalyzer : public engine::Component {
 public:
  // In seconds. Each frame counts as 0.02.
  float minVoiceDuration = 0.2f;    // of sound, before it is a voice
  float minSilenceDuration = 0.2f;  // before he has finished
  float bufferSeconds = 2;          // how much is kept
  float vadWindowSeconds = 0.2f;    // whose loudness counts
  float vadThreshold = 0.001f;      // what is louder is sound
  int waveformLength = 256;

  engine::Event<bool> VoiceActivityDetected;
  engine::Event<float> onAverageAmplitudeChanged;  // in percent
  engine::Event<> onVoiceStarted;
  engine::Event<> onVoiceStopped;
  engine::Event<std::vector<float>> onWaveformUpdated;

  /// From any thread. Channels are interleaved.
  void OnCustomAudioFilterRead(std::span<const float> samples, int channels, int sampleRate);
  /// At the rate that it has.
  void OnAudioFilterRead(const std::vector<float>& samples, int channels);
  void OnAudioFilterReadSingleChannel(const std::vector<float>& samples) {
    OnAudioFilterRead(samples, 1);
  }

  bool VoiceDetected() const { return voiceDetected_; }
  int SampleRate() const { return sampleRate_; }
  void SetSampleRate(int rate);
  int Channels() const { return channels_; }

  /// Mean loudness of equal stretches of what is kept, oldest first.
  std::vector<float> Waveform();

  /// What he has said since this was last asked.
  std::vector<float> ConsumeVoiceBuffer();
  float VoiceBufferSeconds();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override { tap_ = {}; }

 private:
  void Decide(float loudness);
  void BeginVoice();
  void EndVoice();
  /// Mean loudness of a stretch, counted from the oldest sample.
  float Loudness(std::size_t begin, std::size_t end) const;

  engine::AudioTap tap_;
  std::atomic<bool> voiceDetected_ = false;
  std::atomic<int> sampleRate_ = 48000;
  std::atomic<int> channels_ = 1;
  float voiceDuration_ = 0;
  float silenceDuration_ = 0;

  std::mutex mutex_;
  engine::RingBuffer<float> heard_{0};
  engine::RingBuffer<float> voice_{0};
};
BOOST_DESCRIBE_STRUCT(WaveformAnalyzer, (),
                      (minVoiceDuration, minSilenceDuration, bufferSeconds, vadWindowSeconds,
                       vadThreshold, waveformLength, VoiceActivityDetected,
                       onAverageAmplitudeChanged, onVoiceStarted, onVoiceStopped, onWaveformUpdated,
                       OnAudioFilterRead, OnAudioFilterReadSingleChannel))

}  // namespace zevrin::voice
