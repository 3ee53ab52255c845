/*
 * Adds up the voices of the others for the sound output. Receive hands pieces from the network to
 * a voice, while Mix, called as a filter of the strip, takes samples from a block that MixBlock
 * refills from those voices whenever it is used up. The map of voices and the list of observers
 * have a lock each, so that slow observers don't hold up the network.
 */
#include "voice/rtc/VoicePlayback.h"

#include "engine/media/AudioOutput.h"
#include "engine/media/MixerStrip.h"
#include "engine/media/PcmEncoder.h"

namespace zevrin::voice::rtc {

VoicePlayback::VoicePlayback() : strip_(std::make_shared<engine::MixerStrip>()) {
  filter_ = strip_->AddFilter([this](std::span<float> samples, int) { Mix(samples); });
  engine::AudioOutput::Add(strip_);
}

VoicePlayback::~VoicePlayback() {
  engine::AudioOutput::Remove(*strip_);
  strip_->RemoveFilter(filter_);
}

std::shared_ptr<RemoteVoice> VoicePlayback::Add(const RtcConnection& speaker) {
  auto voice = std::make_shared<RemoteVoice>();
  const std::lock_guard lock(mutex_);
  // A second Add for the same speaker puts a new voice in the place of the old one.
  return voices_[speaker] = std::move(voice);
}

void VoicePlayback::Remove(const RtcConnection& speaker) {
  const std::lock_guard lock(mutex_);
  voices_.erase(speaker);
}

void VoicePlayback::Receive(const RtcConnection& speaker, std::uint32_t number, std::string opus) {
  const std::lock_guard lock(mutex_);
  const auto voice = voices_.find(speaker);
  if (voice != voices_.end()) voice->second->Receive(number, std::move(opus));
}

void VoicePlayback::AddObserver(IAudioFrameObserver* observer) {
  const std::lock_guard lock(observing_);
  observers_.push_back(observer);
}

void VoicePlayback::RemoveObserver(IAudioFrameObserver* observer) {
  const std::lock_guard lock(observing_);
  std::erase(observers_, observer);
}

// Left and right in turn.
void VoicePlayback::Mix(std::span<float> samples) {
  for (std::size_t i = 0; i < samples.size(); i += 2) {
    // The position starts at the block's end, so the very first sample already mixes a block.
    if (at_ == block_.size()) MixBlock();
    samples[i] += block_[at_];
    samples[i + 1] += block_[at_];
    ++at_;
  }
}

void VoicePlayback::MixBlock() {
  std::unique_lock lock(mutex_);
  // The copy shares ownership: a voice removed meanwhile lives until this block is done, and
  // Receive need not wait for the mixing.
  const auto voices = voices_;
  lock.unlock();
  // Held while observers are called, which is what makes RemoveObserver wait. An observer that
  // adds or removes one from inside its call would block itself.
  const std::lock_guard observing(observing_);
  block_.fill(0);
  at_ = 0;
  for (const auto& [speaker, voice] : voices) {
    const auto heard = voice->Next();
    const float volume = static_cast<float>(voice->volume) / 100;
    for (std::size_t i = 0; i < heard.size(); ++i) block_[i] += heard[i] * volume;
    if (observers_.empty()) continue;
    const AudioFrame frame{.samplesPerChannel = static_cast<int>(heard.size()),
                           .RawBuffer = engine::PcmEncoder::Encode(heard),
                           .isSpoken = voice->IsSpoken()};
    for (auto* observer : observers_) {
      observer->OnPlaybackAudioFrameBeforeMixing(speaker.channelId, speaker.localUid, frame);
    }
  }
}

}  // namespace zevrin::voice::rtc
