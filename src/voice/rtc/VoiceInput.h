#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/media/Microphone.h"

namespace zevrin::voice::rtc {

/// This client's microphone: open only while somebody wants to hear it. Main thread only.
class VoiceInput {
 public:
  /// False when this call has tried in vain.
  bool Open(bool open);
  /// An empty id means the first.
  void SetDevice(std::string id);
  bool IsOpen() const { return stream_ != nullptr; }

  /// What has been recorded since the last call.
  std::vector<float> Take();

  /// In percent.
  int volume = 100;

 private:
  std::string device_;
  bool wanted_ = false;
  std::unique_ptr<engine::MicrophoneStream> stream_;
};

}  // namespace zevrin::voice::rtc
