#pragma once
#include <memory>
#include <vector>

#include "engine/media/Microphone.h"

namespace zevrin::voice {

/// This client's microphone: open only while somebody wants to hear it. Main thread only.
class VoiceInput {
 public:
  void Open(bool open);
  bool IsOpen() const { return stream_ != nullptr; }

  /// What has been recorded since the last call.
  std::vector<float> Take();

  /// In percent.
  int volume = 100;

 private:
  bool wanted_ = false;
  std::unique_ptr<engine::MicrophoneStream> stream_;
};

}  // namespace zevrin::voice
