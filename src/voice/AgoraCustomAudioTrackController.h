#pragma once
#include <atomic>
#include <boost/describe/class.hpp>
#include <condition_variable>
#include <limits>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "engine/media/RingBuffer.h"
#include "engine/scene/Component.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice {

/// Lets others hear sound of the program's own, above all the assistant's voice. Sits beside the
/// AgoraMainBehaviour. Up to a second of it waits here and is handed on, 50 ms at a time: by a
/// thread as soon as it is there, or by the frame.
class AgoraCustomAudioTrackController : public engine::Component {
 public:
  rtc::AUDIO_TRACK_TYPE customAudioTrackType = rtc::AUDIO_TRACK_MIXABLE;
  bool debugLog = false;                      // a line for each second that is handed on
  engine::Event<float> onByteBalanceChanged;  // samples that wait, each frame

  ~AgoraCustomAudioTrackController() override { Stop(); }

  std::uint32_t CreateCustomAudioTrack();
  void DestroyCustomAudioTrack();
  /// 0 while it is switched off.
  std::uint32_t GetCustomAudioTrackId() const { return runs_ ? trackId_.load() : 0; }
  rtc::AUDIO_TRACK_TYPE audioTrackType() const { return customAudioTrackType; }

  /// 4 to 384 kHz and up to 8 channels; so for what is sent, too.
  void SetAudioParams(int sampleRate, int channels);
  bool PushingInMainThread() const { return pushingInMainThread_; }
  void SetPushingInMainThread(bool inMainThread);

  /// Adds interleaved 16-bit PCM, little-endian. What finds no room is left out. From any thread.
  void SendPcmAudio(const std::string& pcmData, int dataSampleRate, int dataChannels);
  /// The same with samples from -1 to 1.
  void SendSamples(std::vector<float> samples, int dataSampleRate, int dataChannels);

  /// How much waits here.
  std::size_t WaitingOctets();

  /// Whoever sends asks each time whether he may. Only one does: who has begun, until he has been
  /// silent for a moment. What belongs to the space goes before what belongs to the player, and is
  /// heard though a moderator mutes him. From any thread.
  bool RegisterAsSender(const engine::Ref<engine::Object>& sender, bool isOfSpace = false);

 protected:
  void WhenEnabled() override { Start(); }
  void WhenStarted() override;
  void EachFrame() override;
  void WhenDisabled() override { Stop(); }
  void WhenDestroyed() override { DestroyCustomAudioTrack(); }

 private:
  void Start();
  void Stop();
  template <class Change>
  void Restart(Change change);
  rtc::AudioFrame MakeFrame() const;
  void PushFrames();
  /// Fills the frame if so much waits.
  bool TakeInto(rtc::AudioFrame& frame);
  void Push(const rtc::AudioFrame& frame);
  void CountPushed(const rtc::AudioFrame& frame, int tracks);
  void WatchSender();

  std::atomic<bool> runs_ = false;
  std::atomic<std::uint32_t> trackId_ = 0;
  bool pushingInMainThread_ = false;
  std::thread thread_;
  std::atomic<bool> logs_ = false;  // debugLog, for whoever pushes
  int bytesPushed_ = 0;             // his, too: of this second

  std::mutex mutex_;  // for all below
  std::condition_variable written_;
  int sampleRate_ = 48000;
  int channels_ = 1;
  std::optional<engine::RingBuffer<char>> waiting_;
  engine::ObjectId sender_{};
  bool isSenderOfSpace_ = false;
  double sinceHeard_ = std::numeric_limits<double>::infinity();  // seconds of silence
  bool isPlayerMuted_ = false;
};
BOOST_DESCRIBE_STRUCT(AgoraCustomAudioTrackController, (),
                      (customAudioTrackType, debugLog, onByteBalanceChanged, CreateCustomAudioTrack,
                       DestroyCustomAudioTrack, SetAudioParams, SendPcmAudio))

}  // namespace zevrin::voice
