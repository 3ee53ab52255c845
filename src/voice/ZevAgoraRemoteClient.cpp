/*
 * Follows the voice of one remote user. Playback sound goes through a callback into the waveform
 * analyzer, and each frame of the scene takes the waveform and a piece of speech or silence from
 * there and raises them as events; loudness comes separately, from volume reports. SetClientUID
 * registers the speaker and starts the listening, and the latter needs the channel name as well,
 * which is why that is set first.
 */
#include "voice/ZevAgoraRemoteClient.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "engine/math/Scalar.h"
#include "engine/media/PcmEncoder.h"
#include "engine/scene/SceneObject.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/WaveformVisualizer.h"

namespace zevrin::voice {

using engine::PcmEncoder;

namespace {

constexpr int kRate = 24000;        // at which voices are analysed
constexpr float kVolumeFade = 250;  // in a second

// The list is left allocated, so clients that are destroyed while the program ends can still take
// themselves out.
std::vector<ZevAgoraRemoteClient*>& Clients() {
  static auto* clients = new std::vector<ZevAgoraRemoteClient*>;
  return *clients;
}

}  // namespace

std::optional<AgoraVADAudioFrame> AgoraVADAudioFrame::Take(WaveformAnalyzer& voice, float least) {
  AgoraVADAudioFrame frame{.hasVoiceActivity = voice.VoiceDetected(),
                           .sampleRate = voice.SampleRate(),
                           .channels = voice.Channels()};
  if (!frame.hasVoiceActivity) {
    // Silence lasts as long as the frame did: 0.0167 seconds at a rate of 24000 give 400 zeros,
    // the fraction cut off.
    frame.floatBuffer.resize(static_cast<std::size_t>(engine::Clock::Delta() * frame.sampleRate));
  } else if (voice.VoiceBufferSeconds() >= least) {
    frame.floatBuffer = voice.ConsumeVoiceBuffer();
  } else {
    // Too little speech stays in the analyzer's buffer and is counted again with what the next
    // frame adds.
    return std::nullopt;
  }
  return frame;
}

ZevAgoraRemoteClient* ZevAgoraRemoteClient::Find(const std::string& channel, std::uint32_t uid) {
  const auto client = std::ranges::find_if(Clients(), [&](const auto* each) {
    return each->uid_ == uid && each->channelName_ == channel;
  });
  return client == Clients().end() ? nullptr : *client;
}

void ZevAgoraRemoteClient::WhenCreated() {
  Clients().push_back(this);
}

void ZevAgoraRemoteClient::WhenStarted() {
  onNameSet.Raise(Owner().name);
}

void ZevAgoraRemoteClient::WhenDestroyed() {
  std::erase(Clients(), this);
  UnRegisterSpatialAudio();
  // The callback uses this object, so the listening must not outlast it.
  listening_.End();
}

void ZevAgoraRemoteClient::SetClientChannelName(std::string name) {
  channelName_ = std::move(name);
  onChannelNameSet.Raise(channelName_);
}

void ZevAgoraRemoteClient::SetClientUID(std::uint32_t uid) {
  if (uid == uid_) return;
  // Must run while uid_ still has the old value: going from 7 to 9 removes 7 and then registers 9.
  UnRegisterSpatialAudio();
  uid_ = uid;
  onUIDSet.Raise(uid);
  RegisterSpatialAudio();
  Listen();
}

void ZevAgoraRemoteClient::RegisterSpatialAudio() {
  auto* chat = AgoraSpatialAudioChat::instance.Get();
  if (chat) chat->RegisterPlayerUID(uid_, Owner().Get<AgoraSpatialSpeaker>());
}

void ZevAgoraRemoteClient::UnRegisterSpatialAudio() {
  auto* chat = AgoraSpatialAudioChat::instance.Get();
  if (chat) chat->RemoveSpeaker(uid_, Owner().Get<AgoraSpatialSpeaker>());
}

void ZevAgoraRemoteClient::Listen() {
  auto* analyzer = waveformAnalyzer.Get();
  if (!analyzer) return listening_.End();
  // The source is fixed here from the current name and id; a channel name set later doesn't move
  // the listening.
  listening_.Begin(AgoraAudioFrameObserver::SourceID(channelName_, uid_),
                   [this, memory = engine::Hold(analyzer), analyzer](
                       const std::string&, std::uint32_t, const rtc::AudioFrame& frame) {
                     // Kept for EachFrame, which blanks such sound. The analyzer gets it all the
                     // same, so it still shows in the waveform.
                     isProgramHeard_ = !frame.isSpoken;
                     const auto samples =
                         PcmEncoder::Resample(PcmEncoder::Decode(frame.RawBuffer),
                                              frame.samplesPerSec, kRate, frame.channels);
                     analyzer->OnCustomAudioFilterRead(samples, frame.channels, kRate);
                   });
}

void ZevAgoraRemoteClient::OnVolumeIndication(std::uint32_t volume) {
  // Rises at once and falls slowly: 200 has faded to 150 after 0.2 seconds, and a report of 100
  // then changes nothing.
  volumeSmoothed_ = std::max(volumeSmoothed_, static_cast<float>(volume));
}

void ZevAgoraRemoteClient::ShowWaveform() {
  auto* display = WaveformVisualizer::Find(channelName_, uid_);
  if (!display && !OnClientWaveformUpdated.HasListeners()) return;
  const auto waveform = waveformAnalyzer->Waveform();
  if (display) display->UpdateWaveformTexture(waveform);
  OnClientWaveformUpdated.Raise(channelName_, uid_, waveform);
}

void ZevAgoraRemoteClient::EachFrame() {
  const double delta = engine::Clock::Delta();
  volumeSmoothed_ =
      engine::MoveTowards(volumeSmoothed_, 0, static_cast<float>(delta) * kVolumeFade);
  onVolumeChanged.Raise(volumeSmoothed_);
  if (!waveformAnalyzer) return;
  ShowWaveform();
  auto frame = AgoraVADAudioFrame::Take(*waveformAnalyzer, minVoicePacketDuration);
  if (!frame) return;
  // A program's sound becomes silence of the same length, so listeners get as many samples as
  // otherwise.
  if (isProgramHeard_) {
    frame->hasVoiceActivity = false;
    std::ranges::fill(frame->floatBuffer, 0.f);
  }
  OnClientVADFrameReceived.Raise(channelName_, uid_, std::move(*frame));
}

}  // namespace zevrin::voice
