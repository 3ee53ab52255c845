#pragma once
#include <boost/describe/class.hpp>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice {

/// Hands out the sound itself: the player's own on the main thread, that of others at once. Sits
/// beside the AgoraMainBehaviour, which makes it known to the voice engine.
class AgoraAudioFrameObserver : public engine::Component, public rtc::IAudioFrameObserver {
 public:
  /// What the player's microphone recorded, one channel.
  inline static engine::Event<rtc::AudioFrame> OnRecordedAudioFrameReceived;

  /// Called on the thread that mixes, every 10 ms; must neither wait nor touch objects of the scene
  /// nor register others.
  using PlaybackHandler =
      std::function<void(const std::string& channel, std::uint32_t uid, const rtc::AudioFrame&)>;

  /// For one user in one channel, "Lobby_7", or for all with an empty text. Returns a number that
  /// ends it.
  int RegisterAudioFramePlaybackHandler(std::string sourceID, PlaybackHandler handler);
  /// Waits for its running call.
  void UnregisterAudioFramePlaybackHandler(int handler);

  static std::string SourceID(const std::string& channel, std::uint32_t uid) {
    return channel + "_" + std::to_string(uid);
  }

  bool OnRecordAudioFrame(const std::string& channelId, const rtc::AudioFrame& frame) override;
  bool OnPlaybackAudioFrameBeforeMixing(const std::string& channelId, std::uint32_t uid,
                                        const rtc::AudioFrame& frame) override;

 protected:
  void EachFrame() override;
  void WhenDestroyed() override;

 private:
  struct Handler {
    int number;
    std::string sourceID;
    PlaybackHandler call;
  };

  std::mutex recordedMutex_;
  std::vector<rtc::AudioFrame> recorded_;

  std::mutex handlersMutex_;
  std::vector<Handler> handlers_;
  int lastHandler_ = 0;
};
BOOST_DESCRIBE_STRUCT(AgoraAudioFrameObserver, (), ())

/// A playback handler with the observer beside the owner of the voice engine. Main thread only.
class PlaybackListening {
 public:
  /// Ends the one before. Nothing begins while there is no observer.
  void Begin(std::string sourceID, AgoraAudioFrameObserver::PlaybackHandler handler);
  void End();
  bool IsOn() const { return observer_ != nullptr; }

 private:
  engine::Ref<AgoraAudioFrameObserver> observer_;
  int handler_ = 0;
};

/// The player's microphone as 16-bit PCM of one channel, for the assistant and the like.
class AgoraMicrophone : public engine::Component {
 public:
  int outputSampleRate = 24000;
  bool convertToFloat = false;
  engine::Event<std::string> OnPCM16BufferReceived;
  engine::Event<std::vector<float>> OnFloat16BufferReceived;  // the same as numbers, if wanted

  void ProcessAudioFrame(rtc::AudioFrame frame);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(AgoraMicrophone, (),
                      (outputSampleRate, convertToFloat, OnPCM16BufferReceived,
                       OnFloat16BufferReceived))

}  // namespace zevrin::voice
