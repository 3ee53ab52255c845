#pragma once
#include <mutex>
#include <span>
#include <vector>

#include "engine/media/RingBuffer.h"

namespace zevrin::voice::rtc {

/// Sound that a client sends beside, or in place of, his microphone's. It arrives in pieces and
/// leaves at its own speed. From any thread.
class CustomAudioTrack {
 public:
  /// False when there is no room for it.
  bool Push(std::span<const float> samples);

  /// What is due next, silence where nothing has been pushed.
  std::vector<float> Take(std::size_t count);

 private:
  static constexpr std::size_t kCapacity = 480'000;  // 10 s
  static constexpr std::size_t kAhead = 4'800;       // so much waits for the next piece

  std::mutex mutex_;
  engine::RingBuffer<float> samples_{kCapacity};
  bool playing_ = false;
  std::size_t held_ = 0;  // how long the first piece has waited
};

}  // namespace zevrin::voice::rtc
