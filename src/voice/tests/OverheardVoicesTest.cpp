#include <gmock/gmock.h>

#include "voice/AgoraPlaybackFrameReceiver.h"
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

  std::vector<float> said;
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
  AddAvatar("Other", false).UID = 7;
  ChannelMediaOptions muted = kSpeaking;
  muted.publishMicrophoneTrack = false;
  other.engine.JoinChannelEx("", {"7", 7}, muted);
  Live(2);
  EXPECT_TRUE(listener.said.empty());
  EXPECT_GT(listener.silence, 24000);
  ASSERT_TRUE(ZevAgoraRemoteClient::Find("7", 7));

  other.engine.UpdateChannelMediaOptionsEx(kSpeaking, {"7", 7});
  Live(1.8);
  const auto found = Find(beginning, listener.said);
  EXPECT_GT(found.correlation, 0.9);
  EXPECT_LT(found.shift, 6000);
  EXPECT_GT(Find(beginning, wired.said).correlation, 0.9);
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
