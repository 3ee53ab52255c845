#include <gmock/gmock.h>

#include "engine/view/MeshRenderer.h"
#include "voice/AgoraPlaybackBehaviour.h"
#include "voice/AgoraPlaybackFrameReceiver.h"
#include "voice/WaveformVisualizer.h"
#include "voice/ZevAgoraRemoteClientListener.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::voice {
namespace {

/// Writes down what it is told.
class Listener : public engine::Component {
 public:
  void Hear(std::string channel, std::uint32_t uid, AgoraVADAudioFrame frame) {
    EXPECT_EQ(channel + std::to_string(uid), "77");
    if (frame.hasVoiceActivity) {
      said.insert(said.end(), frame.floatBuffer.begin(), frame.floatBuffer.end());
    } else {
      silence += frame.floatBuffer.size();
    }
  }
  void HearPcm(std::string octets) {
    const auto samples = engine::PcmEncoder::Decode(octets);
    said.insert(said.end(), samples.begin(), samples.end());
  }

  void HearSamples(std::vector<float> samples, int channels) {
    EXPECT_EQ(channels, 1);
    said.insert(said.end(), samples.begin(), samples.end());
  }
  void See(std::vector<float> waveform) { shape = std::move(waveform); }

  std::vector<float> said;
  std::vector<float> shape;
  std::size_t silence = 0;
};

class OverheardVoices : public SpatialVoices {
 protected:
  const std::vector<float> sentence = Sentence(24000).samples;
  std::span<const float> beginning = std::span(sentence).first(24000);
  Listener& listener = world.Add<Listener>();
};

TEST_F(OverheardVoices, OfOthersTellWhenTheySpeakAndMissNoFirstWord) {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Add(&listener, &Listener::Hear);
  auto& wired = world.Add<Listener>();
  world.Add<AgoraPlaybackFrameReceiver>().OnPCM16BufferReceived.Add(&wired, &Listener::HearPcm);
  auto& played = world.Add<Listener>();
  auto& playback = world.Add<AgoraPlaybackBehaviour>();
  playback.SetChannelID("7");
  playback.onVoiceDataAvailable.Add(&played, &Listener::HearSamples);
  AddAvatar("Other", false).UID = 7;
  ChannelMediaOptions muted = kSpeaking;
  muted.publishMicrophoneTrack = false;
  other.engine.JoinChannelEx("", {"7", 7}, muted);
  Live(2);
  EXPECT_TRUE(listener.said.empty());
  EXPECT_GT(listener.silence, 24000);
  ASSERT_TRUE(ZevAgoraRemoteClient::Find("7", 7));

  auto& aside = engine::SceneObject::Make("Aside");
  aside.SetActive(false);
  auto& teller = aside.Add<ZevAgoraRemoteClientListener>();
  teller.SetChannelID("7");
  teller.SetUID(7);
  teller.onWaveformUpdated.Add(&listener, &Listener::See);
  auto& display = aside.Add<WaveformVisualizer>();
  display.SetChannelID("7");
  display.SetUserID("7");
  auto& surface = aside.Add<engine::MeshRenderer>();
  display.graphMaterialRenderer = &surface;
  aside.SetActive(true);
  Live(0.1);
  EXPECT_EQ(std::ranges::max(listener.shape), 0);

  other.engine.UpdateChannelMediaOptionsEx(kSpeaking, {"7", 7});
  Live(1.8);
  const auto found = Find(beginning, listener.said);
  EXPECT_GT(found.correlation, 0.9);
  EXPECT_LT(found.shift, 6000);
  EXPECT_GT(Find(beginning, wired.said).correlation, 0.9);
  EXPECT_GT(Find(beginning, played.said).correlation, 0.9);
  EXPECT_GT(std::ranges::max(listener.shape), 0.05f);
  const auto* drawn = surface.OwnMaterial().FindTexture("_WaveformTex");
  for (int i = 0; i < drawn->Width(); ++i) EXPECT_EQ(drawn->GetPixel(i, 0).r, listener.shape[i]);
  other.engine.LeaveChannelEx({"7", 7});
  Live(1);
  EXPECT_FALSE(ZevAgoraRemoteClient::Find("7", 7));
}

TEST_F(OverheardVoices, OfThePlayerHimselfAreThereWhileHisMicrophoneIsOn) {
  auto& microphone = world.Add<AgoraMicrophone>();
  microphone.OnPCM16BufferReceived.Add(&listener, &Listener::HearPcm);
  AddAvatar("Me", true);
  Live(1);
  EXPECT_TRUE(listener.said.empty());
  AgoraMainBehaviour::instance->EnableAudioStream(true);
  Live(2);
  EXPECT_GT(Find(beginning, listener.said).correlation, 0.9);
}

}  // namespace
}  // namespace zevrin::voice
