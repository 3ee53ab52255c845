/*
 * Records the microphone into a clip that is used as a ring, from which Take() reads what lies
 * between its last position and the current one. Open() starts and ends the recording.
 */
#include "voice/VoiceInput.h"

#include "engine/core/Console.h"
#include "engine/media/Microphone.h"
#include "voice/VoiceEncoder.h"

namespace zevrin::voice {

using engine::Microphone;

void VoiceInput::Open(bool open) {
  // Repeated calls don't restart the recording, so samples not yet taken stay.
  if (open == wanted_) return;
  wanted_ = open;
  if (open) {
    const auto devices = Microphone::Devices();
    device_ = devices.empty() ? "" : devices.front();
    clip_ = Microphone::Start(device_, 1, kVoiceRate);
    position_ = 0;
    if (!clip_) engine::LogWarning("There is no microphone to speak into");
  } else if (clip_) {
    Microphone::End(device_);
    engine::Assets::Release(clip_.Get());
  }
}

std::vector<float> VoiceInput::Take() {
  const int end = clip_ ? Microphone::Position(device_) : -1;
  if (end < 0) return {};
  const std::size_t size = clip_->Moments();
  // Adding the size first keeps the unsigned difference from going below zero. With a size of
  // 16000, a last position of 15900 and an end of 100, the count is 200. A full round looks like
  // none at all, so Take() has to be called more often than the clip goes round.
  const std::size_t count = (static_cast<std::size_t>(end) + size - position_) % size;
  auto samples = clip_->Read(position_, count);
  position_ = static_cast<std::size_t>(end);
  for (float& sample : samples) sample *= static_cast<float>(volume) / 100;
  return samples;
}

}  // namespace zevrin::voice
