/*
 * Creates sound clips and copies samples in and out, wrapping round at the end. Positions count in
 * moments, each holding one sample per channel, so moment 3 of a stereo clip starts at sample 6.
 */
#include "engine/media/AudioClip.h"

namespace engine {

AudioClip& AudioClip::Make(std::string name, Sound sound) {
  Assets::CheckRoom(sound.samples.size() * sizeof(float));
  auto& clip = Assets::Make<AudioClip>(std::move(name));
  *clip.sound_ = std::move(sound);
  return clip;
}

std::vector<float> AudioClip::Read(std::size_t moment, std::size_t moments) const {
  const auto& samples = sound_->samples;
  // An empty clip reads as nothing, which also keeps the loop from a modulo by 0.
  std::vector<float> read(samples.empty() ? 0 : moments * Channels());
  std::size_t at = moment * Channels();
  for (float& sample : read) sample = samples[at++ % samples.size()];
  return read;
}

void AudioClip::Write(std::size_t moment, std::span<const float> samples) {
  // Other holders keep the old samples; the writes go to a copy of its own.
  if (sound_.use_count() > 1) sound_ = std::make_shared<Sound>(*sound_);  // it is being played
  auto& own = sound_->samples;
  std::size_t at = moment * Channels();
  if (own.empty()) return;
  for (const float sample : samples) own[at++ % own.size()] = sample;
}

}  // namespace engine
