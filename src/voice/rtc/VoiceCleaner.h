#pragma once
#include <memory>
#include <span>
#include <vector>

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

  /// Gives back whole pieces. What is left waits for the next samples.
  std::vector<float> Clean(std::span<const float> recorded);
  /// Nothing is recorded for a while. What it knows of the room stays.
  void Rest();

 private:
  class Loudspeakers;

  void Process(float* piece, std::vector<float> played);
  void RaiseWhenKnown(std::span<const float> played);

  std::unique_ptr<webrtc::AudioProcessing> processing_;
  std::unique_ptr<Loudspeakers> loudspeakers_;
  std::vector<float> waiting_;
  int heard_ = 0;  // of what was played, in pieces
};

}  // namespace zevrin::voice::rtc
