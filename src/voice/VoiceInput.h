#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/media/AudioClip.h"
#include "voice/RtcTypes.h"

namespace zevrin::voice {

/// This client's microphone: open only while somebody wants to hear it. Main thread only.
class VoiceInput {
 public:
  ~VoiceInput() { Open(false); }

  void Open(bool open);
  bool IsOpen() const { return static_cast<bool>(clip_); }

  /// What has been recorded since the last call.
  std::vector<float> Take();

  /// In percent.
  int volume = 100;

 private:
  bool wanted_ = false;
  std::string device_;
  engine::Ref<engine::AudioClip> clip_;  // is written round and round
  std::size_t position_ = 0;             // of the clip, up to which it has been taken
};

}  // namespace zevrin::voice
