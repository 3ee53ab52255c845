#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/media/Microphone.h"
#include "voice/rtc/VoiceCleaner.h"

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
  /// Else all is kept that is heard in the room, as music wants it.
  bool isCleaned = true;

 private:
  std::string device_;
  std::unique_ptr<engine::MicrophoneStream> stream_;
  std::unique_ptr<VoiceCleaner> cleaner_;  // knows the room that this device hears
};

}  // namespace zevrin::voice::rtc
