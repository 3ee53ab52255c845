/*
 * Opens the microphone stream on demand and hands out its samples, cleaned if that is wanted and
 * scaled by the volume.
 */
#include "voice/rtc/VoiceInput.h"

#include "voice/rtc/VoiceEncoder.h"

namespace zevrin::voice::rtc {

void VoiceInput::Open(bool open) {
  if (!open) {
    stream_.reset();
    if (cleaner_) cleaner_->Rest();
    return;
  }
  if (!stream_) stream_ = engine::Microphone::Listen(device_, kVoiceRate);
}

void VoiceInput::SetDevice(std::string id) {
  device_ = std::move(id);
  Open(false);  // the next frame opens it again
  cleaner_.reset();
}

std::vector<float> VoiceInput::Take() {
  if (!stream_) return {};
  auto samples = stream_->Take();
  // A cleaner goes as soon as a take does without it, so a later one starts with nothing left over
  // from before the gap.
  if (!isCleaned || !stream_->HearsRoom()) {
    cleaner_.reset();
  } else {
    if (!cleaner_) cleaner_ = std::make_unique<VoiceCleaner>();
    samples = cleaner_->Clean(samples);
  }
  for (float& sample : samples) sample *= static_cast<float>(volume) / 100;
  return samples;
}

}  // namespace zevrin::voice::rtc
