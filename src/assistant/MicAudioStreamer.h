#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/media/AudioClip.h"
#include "engine/scene/Component.h"

namespace zevrin::assistant {

/// While it is switched on, records the standard microphone and hands that on in small blocks of
/// 16-bit PCM, one channel. It knows nothing of the voice chat and of who is muted there.
class MicAudioStreamer : public engine::Component {
 public:
  engine::Event<std::string> OnPCM16BufferReceived;
  engine::Event<> OnMicrophoneEnabled, OnMicrophoneDisabled;

  float chunkDurationSeconds = 0.1f;
  int microphoneBufferDuration = 10;  // seconds that the recording keeps
  int sampleRate = 24000;

  void EnableMicrophone(bool enable) { SetEnabled(enable); }
  /// Waits some seconds for a device. Nothing happens while it does so already, or records.
  void StartMicrophoneAsync();
  void StopMicrophone();
  bool IsRecording() const { return isRecording_; }

  /// What is said meanwhile is never handed on.
  void SetMicrophoneMuted(bool muted);
  bool MicrophoneMuted() const { return microphoneMuted_; }

 protected:
  void WhenEnabled() override { StartMicrophoneAsync(); }
  void EachFrame() override;
  void WhenDisabled() override { StopMicrophone(); }

 private:
  engine::Routine OpenOnceThere();
  void Open(const std::vector<std::string>& devices);

  engine::RunningRoutine starting_;
  engine::Ref<engine::AudioClip> micClip_;  // a ring
  int readPosition_ = 0;
  double nextRead_ = 0;  // unscaled time
  bool isRecording_ = false, microphoneMuted_ = false;
};
BOOST_DESCRIBE_STRUCT(MicAudioStreamer, (),
                      (OnPCM16BufferReceived, OnMicrophoneEnabled, OnMicrophoneDisabled,
                       chunkDurationSeconds, microphoneBufferDuration, sampleRate, EnableMicrophone,
                       StartMicrophoneAsync, StopMicrophone, SetMicrophoneMuted))

}  // namespace zevrin::assistant
