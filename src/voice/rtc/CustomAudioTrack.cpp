/*
 * Buffers pushed samples until they are taken, and starts only with some in reserve.
 */
#include "voice/rtc/CustomAudioTrack.h"

namespace zevrin::voice::rtc {

bool CustomAudioTrack::Push(std::span<const float> samples) {
  const std::lock_guard lock(mutex_);
  // A piece goes in whole or not at all.
  if (samples.size() > samples_.Free()) return false;
  samples_.Write(samples);
  return true;
}

std::vector<float> CustomAudioTrack::Take(std::size_t count) {
  std::vector<float> taken(count);
  const std::lock_guard lock(mutex_);
  if (samples_.Size() == 0) playing_ = false;
  if (!playing_) {
    held_ = samples_.Size() == 0 ? 0 : held_ + count;
    // A short sound must not wait forever: with 480 taken at a time, the tenth call plays it.
    if (samples_.Size() < kAhead && held_ < kAhead) return taken;
    playing_ = true;
    held_ = 0;
  }
  samples_.Take(taken);
  return taken;
}

}  // namespace zevrin::voice::rtc
