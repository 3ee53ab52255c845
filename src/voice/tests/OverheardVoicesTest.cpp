#include <gmock/gmock.h>

#include "engine/ui/UiTypes.h"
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
    // Channel and user are joined into one string: channel "7" and user 7 give "77".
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
  // Only the latest waveform is kept, unlike the samples, which pile up.
  void See(std::vector<float> waveform) { shape = std::move(waveform); }

  std::vector<float> said;
  std::vector<float> shape;
  std::size_t silence = 0;
};

class OverheardVoices : public SpatialVoices {
 protected:
  const std::vector<float> sentence = Sentence(24000).samples;
  // One second at 24000 samples a second. The span points into sentence, which must therefore be
  // declared before it and stay unchanged.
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
  // He is in the channel as a speaker but doesn't publish his microphone, so whatever arrives for
  // him has to be marked as silence.
  muted.publishMicrophoneTrack = false;
  other.engine.JoinChannelEx("", {"7", 7}, muted);
  Live(2);
  EXPECT_TRUE(listener.said.empty());
  EXPECT_GT(listener.silence, 24000);
  ASSERT_TRUE(ZevAgoraRemoteClient::Find("7", 7));

  auto& aside = engine::SceneObject::Make("Aside");
  // Channel, user and wiring are set while the object is inactive, so that its components become
  // active with everything in place.
  aside.SetActive(false);
  auto& teller = aside.Add<ZevAgoraRemoteClientListener>();
  teller.SetChannelID("7");
  teller.SetUID(7);
  teller.onWaveformUpdated.Add(&listener, &Listener::See);
  auto& display = aside.Add<WaveformVisualizer>();
  display.SetChannelID("7");
  display.SetUserID("7");
  display.waveformLength = 48;
  auto& surface = aside.Add<engine::MeshRenderer>();
  display.graphMaterialRenderer = &surface;
  aside.SetActive(true);
  Live(0.1);
  EXPECT_EQ(std::ranges::max(listener.shape), 0);

  other.engine.UpdateChannelMediaOptionsEx(kSpeaking, {"7", 7});
  Live(1.8);
  const auto found = Find(beginning, listener.said);
  EXPECT_GT(found.correlation, 0.9);
  // 6000 samples are a quarter of a second: hardly anything may be taken for speech before the
  // sentence begins.
  EXPECT_LT(found.shift, 6000);
  EXPECT_GT(Find(beginning, wired.said).correlation, 0.9);
  EXPECT_GT(Find(beginning, played.said).correlation, 0.9);
  EXPECT_GT(std::ranges::max(listener.shape), 0.05f);
  const auto* drawn = surface.OwnMaterial().FindTexture("_WaveformTex");
  // The texture's red values must equal the listener's waveform exactly, which shows that display
  // and listener get the same one.
  for (int i = 0; i < drawn->Width(); ++i) EXPECT_EQ(drawn->GetPixel(i, 0).r, listener.shape[i]);
  other.engine.LeaveChannelEx({"7", 7});
  Live(1);
  EXPECT_FALSE(ZevAgoraRemoteClient::Find("7", 7));
}

TEST_F(OverheardVoices, AreThoseOfPeopleNotOfTheirPrograms) {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Add(&listener, &Listener::Hear);
  AddAvatar("Other", false).UID = 7;
  const auto track = other.engine.CreateCustomAudioTrack();
  auto answer = Sentence().samples;
  // Doubled to be louder than the same sentence from the microphone, and cut off at full scale:
  // 0.3 becomes 0.6, while 0.7 becomes 1.
  for (float& sample : answer) sample = std::clamp(2 * sample, -1.f, 1.f);
  const auto pieces = engine::PcmEncoder::Encode(answer);
  const auto say = [&] {
    other.engine.PushAudioFrame({.RawBuffer = pieces}, track);
    Live(2);
  };
  ChannelMediaOptions assisted{.clientRoleType = CLIENT_ROLE_BROADCASTER,
                               .publishCustomAudioTrack = true,
                               .publishCustomAudioTrackId = track};
  other.engine.JoinChannelEx("", {"7", 7}, assisted);
  Live(1);
  // A program's voice alone, though it is played twice, must reach the listener only as silence.
  for (int times = 0; times < 2; ++times) say();
  EXPECT_TRUE(listener.said.empty());
  EXPECT_GT(listener.silence, 24000);
  Live(1);
  assisted.publishMicrophoneTrack = true;
  other.engine.UpdateChannelMediaOptionsEx(assisted, {"7", 7});
  Live(2);
  EXPECT_GT(Find(beginning, listener.said).correlation, 0.9);
  // Without this, the sentence found above would already satisfy the count below.
  listener.said.clear();
  say();
  EXPECT_GT(listener.said.size(), 24000) << "he speaks while his program does, which is louder";
}

TEST_F(OverheardVoices, OfThePlayerHimselfAreThereWhileHisMicrophoneIsOn) {
  auto& microphone = world.Add<AgoraMicrophone>();
  microphone.OnPCM16BufferReceived.Add(&listener, &Listener::HearPcm);
  AddAvatar("Me", true);
  Live(1);
  // Having an avatar isn't enough: without the audio stream, the microphone component passes
  // nothing on.
  EXPECT_TRUE(listener.said.empty());
  AgoraMainBehaviour::instance->EnableAudioStream(true);
  Live(2);
  EXPECT_GT(Find(beginning, listener.said).correlation, 0.9);
}

TEST_F(OverheardVoices, AreLedToDisplaysByWiringAlone) {
  engine::RegisterUiTypes();
  const std::string toAnalyzer = R"([{"to": ".", "call": "OnAudioFilterReadSingleChannel"}])";
  // The second string is pasted in front of the wiring, so it ends with the event's name and may
  // bring settings before it. For AgoraPlaybackFrameReceiver the result is the event
  // "OnFloat16BufferReceived" with a call to the analyzer on the same object.
  const std::pair<std::string, std::string> sources[] = {
      {"AgoraMicrophone", R"("convertToFloat": true, "OnFloat16BufferReceived")"},
      {"AgoraPlaybackFrameReceiver", R"("OnFloat16BufferReceived")"},
      {"AgoraPlaybackBehaviour", R"("channelID": "7", "onVoiceDataAvailable")"}};
  for (const auto& [type, event] : sources) {
    Build(R"([{"name": ")" + type + R"(", "components": [{"type": "RectTransform"},
      {"type": ")" +
          type + R"(", )" + event + ": " + toAnalyzer + R"(},
      {"type": "WaveformAnalyzer", "sampleRate": 24000,
       "onWaveformUpdated": [{"to": ".", "call": "UpdateWaveformTexture"}]},
      {"type": "Image", "material": "@materials/Waveform"},
      {"type": "WaveformVisualizer", "image": ".", "waveformLength": 128}]}])");
  }
  AddAvatar("Me", true);
  AgoraMainBehaviour::instance->EnableAudioStream(true);
  AddAvatar("Other", false).UID = 7;
  other.engine.JoinChannelEx("", {"7", 7}, kSpeaking);
  Live(2);
  for (const auto& [type, event] : sources) {
    const auto* drawn = On<engine::Image>(type).material->FindTexture("_WaveformTex");
    ASSERT_EQ(drawn->Width(), 128);
    float peak = 0;
    // One loud column is enough; the shape of the waveform isn't compared here.
    for (int i = 0; i < drawn->Width(); ++i) peak = std::max(peak, drawn->GetPixel(i, 0).r);
    EXPECT_GT(peak, 0.05f) << type;
  }
  // Three images name the same material, so each display has to draw on one of its own. A texture
  // in the shared asset would show up in all of them.
  EXPECT_TRUE(engine::Assets::Load<engine::Material>("materials/Waveform")->textures.empty());
}

TEST_F(OverheardVoices, OfAllInAChannelArePlayedElsewhereOnRequest) {
  Build(R"([{"name": "Horn", "components": [
    {"type": "AudioSource"}, {"type": "StreamingAudioSource"},
    {"type": "AgoraPlaybackBehaviour", "channelID": "hall", "streamingAudioSource": "."}]}])");
  auto& hall = *AgoraMainBehaviour::instance->JoinChannelByName("hall", false);
  Client third{8, *relay, AppId()};
  for (Client* client : {&other, &third}) {
    client->engine.JoinChannelEx("", client->hall, kSpeaking);
    // Both voices are turned down to nothing for the player, so whatever he hears later can only
    // come from the horn.
    Call(hall, "AdjustUserPlaybackSignalVolume", client->hall.localUid, 0);
  }
  EXPECT_EQ(Loudness(), 0);
  auto& playback = On<AgoraPlaybackBehaviour>("Horn");
  Call(playback, "subscribeToAgoraAudioFrame", true);
  EXPECT_GT(Loudness(), 0.1f);
  // Two people bring two seconds of sound in each second. Queued one after the other they would
  // fill the buffer further and further; mixed, they keep it short.
  EXPECT_LT(playback.streamingAudioSource->BufferedSeconds(), 0.2) << "together, not in turn";
  // The subscription isn't ended; changing the channel alone must silence the horn.
  playback.SetChannelID("elsewhere");
  EXPECT_EQ(Loudness(), 0);
}

TEST_F(OverheardVoices, HaveTheSpeakerOfTheirObjectWhileTheyAreThere) {
  Build(R"([{"name": "Guest", "components": [
    {"type": "ZevAgoraRemoteClient"}, {"type": "AgoraSpatialSpeaker"}]}])");
  world.Frames(2);
  On<ZevAgoraRemoteClient>("Guest").SetClientUID(7);
  world.Frames();
  const auto& chat = *AgoraSpatialAudioChat::instance;
  EXPECT_EQ(chat.GetSpeakerByUID(7), &On<AgoraSpatialSpeaker>("Guest"));
  // Only the client component is destroyed. The speaker stays on the object, yet it must no longer
  // be found under this user id.
  engine::DestroyNow(&On<ZevAgoraRemoteClient>("Guest"));
  EXPECT_EQ(chat.GetSpeakerByUID(7), nullptr);
}

}  // namespace
}  // namespace zevrin::voice
