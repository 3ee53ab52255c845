/*
 * Records what this machine plays while that is wanted and hands it out in blocks of the asked
 * length, through a queue that is made and dropped together with the stream.
 */
#include "voice/rtc/ScreenSound.h"

#include <utility>

#include "engine/core/Console.h"
#include "voice/rtc/VoiceEncoder.h"

namespace zevrin::voice::rtc {

void ScreenSound::Open(bool open) {
  // A repeated call does nothing, so a failed start is tried again only after Open(false).
  if (std::exchange(wanted_, open) == open) return;
  stream_ = open ? engine::Microphone::ListenToOutput(kVoiceRate) : nullptr;
  waiting_.reset();
  if (stream_) {
    waiting_.emplace();
  } else if (open && !std::exchange(hasWarned_, true)) {
    engine::LogWarning("What this machine plays can't be recorded: its screen is shown silently");
  }
}

std::vector<float> ScreenSound::Take(std::size_t count) {
  if (!stream_) return std::vector<float>(count);
  waiting_->Push(stream_->Take());
  return waiting_->Take(count);
}

}  // namespace zevrin::voice::rtc
