#include "voice/AgoraPlaybackBehaviour.h"

#include <mutex>
#include <set>
#include <utility>

#include "engine/media/PcmEncoder.h"
#include "voice/rtc/VoiceEncoder.h"

namespace zevrin::voice {

/// Makes one stream of all who speak in a channel. They come in turn, each with the same 10 ms, on
/// the thread that mixes.
class AgoraPlaybackBehaviour::Mix {
 public:
  void Add(const std::string& channel, std::uint32_t uid, const rtc::AudioFrame& frame) {
    const std::lock_guard lock(mutex_);
    if (channel != channel_) return;
    if (!heard_.insert(uid).second) {
      ready_.Put(std::exchange(sum_, {}));
      heard_ = {uid};
    }
    const auto samples = engine::PcmEncoder::Decode(frame.RawBuffer);
    sum_.resize(samples.size());
    for (std::size_t i = 0; i < samples.size(); ++i) sum_[i] += samples[i];
  }

  /// What has come since the last call; from now on, that channel is meant.
  std::vector<float> Take(const std::string& channel) {
    const std::lock_guard lock(mutex_);
    channel_ = channel;
    return ready_.TakeAll();
  }

 private:
  std::mutex mutex_;
  std::string channel_;
  std::set<std::uint32_t> heard_;  // in the sum
  std::vector<float> sum_;
  engine::RingBuffer<float> ready_{rtc::kVoiceRate};
};

void AgoraPlaybackBehaviour::WhenEnabled() {
  if (!subscribeToVADAudioFrame) return;
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Add(this, &AgoraPlaybackBehaviour::Receive);
}

void AgoraPlaybackBehaviour::WhenDisabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Remove(this, &AgoraPlaybackBehaviour::Receive);
  listening_.End();
  mix_ = nullptr;
}

void AgoraPlaybackBehaviour::EachFrame() {
  if (!subscribeToAgoraAudioFrame || !streamingAudioSource) return listening_.End();
  if (!mix_) mix_ = std::make_shared<Mix>();
  if (!listening_.IsOn()) listening_.Begin("", std::bind_front(&Mix::Add, mix_));
  const auto samples = mix_->Take(channelID);
  if (!samples.empty())
    streamingAudioSource->PlayPcm(engine::PcmEncoder::Encode(samples), rtc::kVoiceRate);
}

// His own channel has his number as its name.
void AgoraPlaybackBehaviour::Receive(std::string channel, std::uint32_t uid,
                                     AgoraVADAudioFrame frame) {
  if (channel != channelID || std::to_string(uid) != channelID) return;
  onReceivedVADAudioFrame.Raise(channel, uid, frame);
  if (frame.floatBuffer.empty()) return;
  onVoiceDataAvailable.Raise(std::move(frame.floatBuffer), frame.channels);
}

}  // namespace zevrin::voice
