#pragma once
#include <array>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "voice/rtc/RemoteVoice.h"
#include "voice/rtc/RtcTypes.h"

namespace engine {
class MixerStrip;
}

namespace zevrin::voice::rtc {

/// Lets the others be heard: brings their voices into the program's sound.
class VoicePlayback {
 public:
  VoicePlayback();
  /// Waits for a running call of an observer.
  ~VoicePlayback();

  /// Who speaks, and where. His connection is the channel and his own id.
  std::shared_ptr<RemoteVoice> Add(const RtcConnection& speaker);
  void Remove(const RtcConnection& speaker);

  /// From the network. Nothing happens for somebody who was not added.
  void Receive(const RtcConnection& speaker, std::uint32_t number, std::string opus);

  void AddObserver(IAudioFrameObserver* observer);
  /// Waits for its running call.
  void RemoveObserver(IAudioFrameObserver* observer);

 private:
  void Mix(std::span<float> samples);
  void MixBlock();

  std::mutex mutex_;
  std::map<RtcConnection, std::shared_ptr<RemoteVoice>> voices_;
  std::mutex observing_;
  std::vector<IAudioFrameObserver*> observers_;

  // For the thread that mixes.
  std::array<float, RemoteVoice::kBlock> block_{};
  std::size_t at_ = RemoteVoice::kBlock;

  std::shared_ptr<engine::MixerStrip> strip_;
  int filter_;
};

}  // namespace zevrin::voice::rtc
