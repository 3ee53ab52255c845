#pragma once
#include <memory>
#include <span>
#include <vector>

#include "engine/loop/Task.h"
#include "voice/rtc/VoiceEncoder.h"

namespace webrtc {
class AudioProcessing;
}

namespace zevrin::voice::rtc {

/// Takes out of a recording what the microphone has heard of this machine's loudspeakers and of a
/// steady noise, and keeps the speaker's level. Main thread only.
class VoiceCleaner {
 public:
  static constexpr std::size_t kPiece = kVoiceRate / 100;

  VoiceCleaner();
  ~VoiceCleaner();
  VoiceCleaner(const VoiceCleaner&) = delete;
  VoiceCleaner& operator=(const VoiceCleaner&) = delete;

  /// Gives back whole pieces. What is left waits for the next samples. Nothing in the first tenth
  /// of a second, in which it gets ready in the background.
  std::vector<float> Clean(std::span<const float> recorded);
  /// Nothing is recorded for a while. What it knows of the room stays.
  void Rest();

 private:
  class Loudspeakers;

  void RaiseUnlessItEchoes(std::span<const float> played);

  engine::Task<std::shared_ptr<webrtc::AudioProcessing>> processing_;
  std::unique_ptr<Loudspeakers> loudspeakers_;
  std::vector<float> waiting_;
  int heard_ = 0;   // of what was played, in pieces
  int echoes_ = 0;  // for how many pieces what was played may still come back
};

}  // namespace zevrin::voice::rtc
