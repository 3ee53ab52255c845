/*
 * Decides from a stream of samples whether somebody speaks. Sound of any thread goes into heard_,
 * and into voice_ too while a voice is detected. Once a frame the newest stretch is measured, and
 * its loudness drives two timers that begin or end the voice. The mutex guards both buffers, and
 * events are raised only after it is released.
 */
#include "voice/WaveformAnalyzer.h"

#include <algorithm>
#include <cmath>

#include "engine/media/AudioOutput.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::voice {

namespace {

constexpr float kWaveformInterval = 0.02f;  // seconds that each frame counts as

// Scenes are a stranger's.
constexpr int kHighestRate = 192000, kLongestWaveform = 2048;

// Seconds are held between 0 and 60, so a scene can't ask for endless memory. 0.2 s at 48000 gives
// 9600.
std::size_t SamplesIn(float seconds, int rate) {
  constexpr float kMost = 60;
  return static_cast<std::size_t>(
      std::nearbyint(std::clamp(seconds, 0.f, kMost) * static_cast<float>(rate)));
}

}  // namespace

void WaveformAnalyzer::SetSampleRate(int rate) {
  sampleRate_ = std::clamp(rate, 1, kHighestRate);
}

void WaveformAnalyzer::WhenCreated() {
  // Both buffers get their size here, from the rate known by now: 2 s at 48000 are 96000 samples.
  const std::size_t most = SamplesIn(bufferSeconds, sampleRate_);
  const std::lock_guard lock(mutex_);
  heard_ = engine::RingBuffer<float>(most);
  voice_ = engine::RingBuffer<float>(most);
}

void WaveformAnalyzer::WhenEnabled() {
  const auto* source = Owner().Get<engine::AudioSource>();
  if (!source) return;
  tap_ = {*source, [this](std::span<float> samples, int channels) {
            OnCustomAudioFilterRead(samples, channels, engine::AudioOutput::SampleRate());
          }};
}

void WaveformAnalyzer::OnCustomAudioFilterRead(std::span<const float> samples, int channels,
                                               int sampleRate) {
  channels_ = channels;
  sampleRate_ = sampleRate;
  const std::lock_guard lock(mutex_);
  heard_.Put(samples);
  if (voiceDetected_) voice_.Put(samples);
}

void WaveformAnalyzer::OnAudioFilterRead(const std::vector<float>& samples, int channels) {
  OnCustomAudioFilterRead(samples, channels, sampleRate_);
}

std::vector<float> WaveformAnalyzer::ConsumeVoiceBuffer() {
  const std::lock_guard lock(mutex_);
  return voice_.TakeAll();
}

float WaveformAnalyzer::VoiceBufferSeconds() {
  const std::lock_guard lock(mutex_);
  return static_cast<float>(voice_.Size()) / static_cast<float>(sampleRate_);
}

void WaveformAnalyzer::EachFrame() {
  // At least one sample, so that a window of 0 still measures something.
  const std::size_t window =
      std::max<std::size_t>(SamplesIn(vadWindowSeconds, engine::AudioOutput::SampleRate()), 1);
  std::unique_lock lock(mutex_);
  const std::size_t size = heard_.Size();
  // With fewer samples than the window, min() keeps the unsigned subtraction from wrapping below
  // zero.
  const float loudness = Loudness(size - std::min(window, size), size);
  lock.unlock();

  onAverageAmplitudeChanged.Raise(loudness * 100);
  Decide(loudness);
  if (onWaveformUpdated.HasListeners()) onWaveformUpdated.Raise(Waveform());
}

// The caller must hold mutex_. An empty stretch is silent instead of a division by zero.
float WaveformAnalyzer::Loudness(std::size_t begin, std::size_t end) const {
  if (begin >= end) return 0;
  float sum = 0;
  for (std::size_t i = begin; i < end; ++i) sum += std::abs(heard_[i]);
  return sum / static_cast<float>(end - begin);
}

std::vector<float> WaveformAnalyzer::Waveform() {
  const std::lock_guard lock(mutex_);
  std::vector<float> waveform(std::clamp(waveformLength, 1, kLongestWaveform));
  const std::size_t size = heard_.Size();
  // 96000 samples in 256 values are 375 each. With fewer samples than values each takes one, and
  // the values past the end are 0.
  const std::size_t each = std::max<std::size_t>(size / waveform.size(), 1);
  for (std::size_t i = 0; i < waveform.size(); ++i) {
    waveform[i] = Loudness(i * each, std::min(size, (i + 1) * each));
  }
  return waveform;
}

void WaveformAnalyzer::Decide(float loudness) {
  if (loudness > vadThreshold) {
    silenceDuration_ = 0;
    voiceDuration_ += kWaveformInterval;
    // A quiet frame sets the timer back to zero, so 0.2 s takes about ten loud frames in a row.
    if (voiceDuration_ < minVoiceDuration) return;
    if (!voiceDetected_) BeginVoice();
  } else {
    voiceDuration_ = 0;
    silenceDuration_ += kWaveformInterval;
    if (silenceDuration_ >= minSilenceDuration && voiceDetected_) EndVoice();
  }
}

void WaveformAnalyzer::BeginVoice() {
  // He has been speaking since before it was noticed.
  std::unique_lock lock(mutex_);
  // The timer tells how far to reach back: 0.2 s at 48000 are 9600 samples. They are copied and
  // the flag is set under one lock, so no block that arrives meanwhile is lost or kept twice.
  const auto wanted = static_cast<std::size_t>(std::ceil(voiceDuration_ * sampleRate_));
  const std::size_t size = heard_.Size();
  for (std::size_t i = size - std::min(wanted, size); i < size; ++i) voice_.Put(heard_[i]);
  voiceDetected_ = true;
  // A listener may call ConsumeVoiceBuffer(), which takes the same mutex.
  lock.unlock();
  VoiceActivityDetected.Raise(true);
  onVoiceStarted.Raise();
}

void WaveformAnalyzer::EndVoice() {
  voiceDetected_ = false;
  VoiceActivityDetected.Raise(false);
  onVoiceStopped.Raise();
}

}  // namespace zevrin::voice
