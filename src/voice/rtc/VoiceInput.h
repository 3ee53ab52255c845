#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/media/Microphone.h"

namespace zevrin::voice::rtc {

/// This client's microphone: open only while somebody wants to hear it. Main thread only.
class VoiceInput {
 public:
  void Open(bool open);
  /// An empty id means the standard one.
  void SetDevice(std::string id);
  /// False while it is closed, and while there is none.
  bool Records() const { return stream_ && stream_->Records(); }

  /// What has been recorded since the last call.
  std::vector<float> Take();

  /// In percent.
  int volume = 100;

 private:
  std::string device_;
  std::unique_ptr<engine::MicrophoneStream> stream_;
};

}  // namespace zevrin::voice::rtc
