#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/media/Microphone.h"
#include "voice/rtc/CustomAudioTrack.h"

namespace zevrin::voice::rtc {

/// What this machine plays, for those who see its screen: recorded only while that is wanted. Main
/// thread only.
class ScreenSound {
 public:
  void Open(bool open);

  /// What is due next; silence where the system lets nobody record its output.
  std::vector<float> Take(std::size_t count);

 private:
  bool wanted_ = false;
  bool hasWarned_ = false;
  std::unique_ptr<engine::MicrophoneStream> stream_;
  std::optional<CustomAudioTrack> waiting_;  // the device has a clock of its own
};

}  // namespace zevrin::voice::rtc
