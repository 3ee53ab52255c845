#include "voice/rtc/VoiceInput.h"

#include "engine/core/Console.h"
#include "voice/rtc/VoiceEncoder.h"

namespace zevrin::voice::rtc {

bool VoiceInput::Open(bool open) {
  if (open == wanted_) return true;
  wanted_ = open;
  stream_ = open ? engine::Microphone::Listen(device_, kVoiceRate) : nullptr;
  if (!open || stream_) return true;
  engine::LogWarning("There is no microphone to speak into");
  return false;
}

void VoiceInput::SetDevice(std::string id) {
  device_ = std::move(id);
  Open(false);  // the next frame opens it again
}

std::vector<float> VoiceInput::Take() {
  if (!stream_) return {};
  auto samples = stream_->Take();
  for (float& sample : samples) sample *= static_cast<float>(volume) / 100;
  return samples;
}

}  // namespace zevrin::voice::rtc
