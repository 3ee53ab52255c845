/*
 * Records the microphone into a ring and hands on what is new in it as PCM blocks. Enabling starts
 * a routine that looks for a device once a frame and then calls Open; from there EachFrame reads
 * from readPosition_ up to where the recording stands. readPosition_ and nextRead_ count only
 * while isRecording_ is true. Disabling ends both the search and the recording.
 */
#include "assistant/MicAudioStreamer.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/Microphone.h"
#include "engine/media/PcmEncoder.h"
#include "engine/platform/Device.h"
#include "engine/text/Format.h"

namespace zevrin::assistant {

using namespace engine;

constexpr const char* kStandard = "";  // whichever microphone the system takes for it

void MicAudioStreamer::StartMicrophoneAsync() {
  if (isRecording_ || starting_.IsRunning()) return;
  if (!Device::HasPermission("android.permission.RECORD_AUDIO")) {
    return LogWarning("[OpenAIAudioStreamer] Microphone permission not granted.");
  }
  starting_ = StartRoutine(OpenOnceThere());
}

Routine MicAudioStreamer::OpenOnceThere() {
  constexpr double kPatience = 5;  // seconds
  // Unscaled time, so that the wait also ends while scaled time stands still.
  for (double waited = 0; waited < kPatience; waited += Clock::UnscaledDelta()) {
    if (const auto devices = Microphone::Devices(); !devices.empty()) co_return Open(devices);
    LogInfo(Format("[OpenAIAudioStreamer] Waiting for microphone devices... {0:F1}/5s", waited));
    co_await NextFrame();
  }
  LogError("[OpenAIAudioStreamer] No microphone devices found.");
}

void MicAudioStreamer::Open(const std::vector<std::string>& devices) {
  LogInfo(
      Format("[OpenAIAudioStreamer] Microphone devices found: {0}, Using microphone: {1} with "
             "sampleRate: {2}",
             devices.size(), devices.front(), sampleRate));
  micClip_ = Microphone::Start(kStandard, microphoneBufferDuration, sampleRate);
  if (!micClip_) return LogError("[OpenAIAudioStreamer] Failed to start microphone.");
  LogInfo(
      Format("[OpenAIAudioStreamer] Microphone recording started from {0} with buffer "
             "duration: {1}s and sample rate: {2}",
             devices.front(), microphoneBufferDuration, sampleRate));
  isRecording_ = true;
  readPosition_ = 0;
  nextRead_ = Clock::UnscaledNow() + chunkDurationSeconds;
  LogInfo("[OpenAIAudioStreamer] Starting audio streaming...");
  OnMicrophoneEnabled.Raise();
}

void MicAudioStreamer::StopMicrophone() {
  // Comes first: a routine still waiting for a device would otherwise open the microphone after
  // the stop.
  starting_.Stop();
  // Thus OnMicrophoneDisabled is raised only after a start that succeeded, and once for it.
  if (!std::exchange(isRecording_, false)) return;
  Microphone::End(kStandard);
  Assets::Release(micClip_.Get());
  LogInfo("[OpenAIAudioStreamer] Audio streaming stopped.");
  OnMicrophoneDisabled.Raise();
}

void MicAudioStreamer::SetMicrophoneMuted(bool muted) {
  // Unmuting skips what the ring took in meanwhile. Position may be negative, which is no place to
  // read from.
  if (std::exchange(microphoneMuted_, muted) && isRecording_) {
    readPosition_ = std::max(0, Microphone::Position(kStandard));
  }
  LogInfo("[OpenAIAudioStreamer] Microphone muted: " + ToText(muted));
}

void MicAudioStreamer::EachFrame() {
  if (!isRecording_ || microphoneMuted_ || Clock::UnscaledNow() < nextRead_) return;
  const int position = Microphone::Position(kStandard);
  if (position < 0) return;
  nextRead_ = Clock::UnscaledNow() + chunkDurationSeconds;
  if (position == readPosition_) return;
  const std::size_t from = std::exchange(readPosition_, position), ring = micClip_->Moments();
  // Adding ring keeps the difference from going below zero once the recording has wrapped: in a
  // ring of 240000, from 239000 to 1400 makes 2400.
  const std::size_t count = (position + ring - from) % ring;
  OnPCM16BufferReceived.Raise(PcmEncoder::Encode(micClip_->Read(from, count)));
}

}  // namespace zevrin::assistant
