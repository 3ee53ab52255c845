#include "voice/RtcEngineEx.h"

#include <gmock/gmock.h>

#include "engine/media/AudioOutput.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/Microphone.h"
#include "engine/media/PcmEncoder.h"
#include "engine/scene/Asset.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/NetworkThread.h"
#include "local/voice/VoiceRelay.h"
#include "voice/VoiceTypes.h"
#include "voice/tests/Speech.h"

namespace zevrin::voice {
namespace {

using testing::ElementsAre, testing::Contains, testing::IsEmpty;

constexpr ChannelMediaOptions kSpeaking{.clientRoleType = CLIENT_ROLE_BROADCASTER,
                                        .publishMicrophoneTrack = true};
constexpr ChannelMediaOptions kListening{.autoSubscribeAudio = true};

/// Somebody with an engine of his own, who notes what it tells.
class Client : public IRtcEngineEventHandler, public IAudioFrameObserver {
 public:
  // The engine learns the relay's port once, here. A relay that takes the place of another must
  // therefore open the same port to be found again.
  Client(std::uint32_t uid, const local::VoiceRelay& relay) : hall{"hall", uid} {
    engine.Initialize({.port = relay.Port()});
    engine.InitEventHandler(this);
    engine.RegisterAudioFrameObserver(this);
  }

  // Hands the events over and leaves the list empty, so that each check sees just what came since
  // the one before.
  std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
  float TakePeak() { return std::exchange(peak, 0.f); }

  void OnJoinChannelSuccess(RtcConnection, int) override { events.push_back("joined"); }
  void OnRejoinChannelSuccess(RtcConnection, int) override { events.push_back("rejoined"); }
  void OnLeaveChannel(RtcConnection, int) override { events.push_back("left"); }
  void OnClientRoleChanged(RtcConnection, CLIENT_ROLE_TYPE, CLIENT_ROLE_TYPE role) override {
    events.push_back(role == CLIENT_ROLE_BROADCASTER ? "broadcaster" : "audience");
  }
  void OnUserJoined(RtcConnection, std::uint32_t uid, int) override {
    events.push_back(std::to_string(uid) + " came");
  }
  void OnUserOffline(RtcConnection, std::uint32_t uid, USER_OFFLINE_REASON_TYPE) override {
    events.push_back(std::to_string(uid) + " went");
  }
  // The state is noted as its number: "audio 2" and "audio 3" are values of the enum in the order
  // in which they were reached.
  void OnAudioPublishStateChanged(std::string, STREAM_PUBLISH_STATE, STREAM_PUBLISH_STATE now,
                                  int) override {
    events.push_back("audio " + std::to_string(now));
  }
  void OnAudioVolumeIndication(RtcConnection, std::vector<AudioVolumeInfo> speakers, int) override {
    volumes = std::move(speakers);
  }
  // Counts bytes, not samples, and is never set back.
  bool OnRecordAudioFrame(const std::string&, const AudioFrame& frame) override {
    recorded += frame.RawBuffer.size();
    return true;
  }
  // Keeps the largest absolute sample since the last TakePeak. The uid is ignored, so with several
  // remote voices the loudest decides.
  bool OnPlaybackAudioFrameBeforeMixing(const std::string&, std::uint32_t,
                                        const AudioFrame& frame) override {
    for (const float sample : engine::PcmEncoder::Decode(frame.RawBuffer)) {
      peak = std::max(peak, std::abs(sample));
    }
    return true;
  }

  const RtcConnection hall;
  std::vector<std::string> events;
  std::vector<AudioVolumeInfo> volumes;
  std::size_t recorded = 0;
  float peak = 0;
  // Declared last and so destroyed first: the engine has a pointer to this object, and the members
  // above must outlive whatever it still reports.
  RtcEngineEx engine;
};

class Voices : public testing::Test {
 protected:
  Voices() {
    engine::RegisterMediaTypes();
    RegisterVoiceTypes();
    engine::Microphone::AddStandIn("Sentence", Sentence());
  }

  /// Time is the test's, but datagrams take their own: each frame waits for those that it sent.
  void Live(double seconds) {
    // A step is a sixtieth of a second, so 0.5 s is about 30 frames.
    for (double passed = 0; passed < seconds; passed += 1.0 / 60) {
      world.Frames();
      for (int hop = 0; hop < 4; ++hop) engine::NetworkThread::Run([] {});
    }
  }

  engine::TestWorld world;
  // Optional, so that a test can take the relay down and put up another while its clients live on.
  std::optional<local::VoiceRelay> relay{std::in_place};
};

TEST_F(Voices, WhatOneSaysTheOtherHearsAlmostAtOnce) {
  Client speaker(7, *relay), listener(8, *relay);
  // The listener is there first and so is told "7 came". The speaker's list below has no "8 came":
  // somebody who only listens is not announced.
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  Live(0.2);
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("joined"));

  const auto file = world.platform.folder + "/heard.wav";
  engine::AudioOutput::RecordTo(file);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  EXPECT_THAT(speaker.events, IsEmpty()) << "not from inside the call";
  Live(3);
  engine::AudioOutput::StopRecording();
  EXPECT_THAT(speaker.TakeEvents(), ElementsAre("joined", "broadcaster", "audio 2", "audio 3"));
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("7 came"));
  // 96000 bytes make a second, as 48000 samples of two bytes do. Three seconds are 288000, and
  // 268800 to 307200 pass.
  EXPECT_NEAR(speaker.recorded / 96000.0, 3, 0.2);

  const auto heard = engine::ReadSound(engine::Assets::ReadFile(file));
  std::vector<float> left(heard.Moments());
  // The recording is interleaved stereo, so the left sample of moment i is at 2 * i: moment 3 is
  // at 6.
  for (std::size_t i = 0; i < left.size(); ++i) left[i] = heard.samples[2 * i];
  const auto found = Find(Sentence().samples, left);
  EXPECT_GT(found.correlation, 0.95);
  EXPECT_LT(found.shift / 48000.0, 0.2) << "seconds later";
}

TEST_F(Voices, MutingLeavingAndComingBackWorkInAnyOrder) {
  Client speaker(7, *relay), listener(8, *relay);
  auto& speaks = speaker.engine;
  auto& listens = listener.engine;
  struct Step {
    const char* what;
    std::function<void()> act;
    bool isHeard;
  };
  const auto join = [](Client& client, const ChannelMediaOptions& options) {
    client.engine.JoinChannelEx("", client.hall, options);
  };
  // Each step starts from the state that those before it left, so their order matters. The two
  // mutes are independent: once both are set, lifting the one for the channel is not enough, and
  // sound returns only when the general one is lifted too.
  const std::vector<Step> steps{
      {"speaker comes", [&] { join(speaker, kSpeaking); }, false},
      {"listener comes", [&] { join(listener, kListening); }, true},
      {"muted here", [&] { speaks.MuteLocalAudioStreamEx(true, speaker.hall); }, false},
      {"muted everywhere", [&] { speaks.MuteLocalAudioStream(true); }, false},
      {"no more here", [&] { speaks.MuteLocalAudioStreamEx(false, speaker.hall); }, false},
      {"nor elsewhere", [&] { speaks.MuteLocalAudioStream(false); }, true},
      {"listener goes", [&] { listens.LeaveChannelEx(listener.hall); }, false},
      {"and is back", [&] { join(listener, kListening); }, true},
      {"speaker goes and comes",
       [&] {
         speaks.LeaveChannelEx(speaker.hall);
         join(speaker, kSpeaking);
       },
       true},
      {"only listens", [&] { speaks.UpdateChannelMediaOptionsEx(kListening, speaker.hall); },
       false},
      {"speaks again", [&] { speaks.UpdateChannelMediaOptionsEx(kSpeaking, speaker.hall); }, true},
      {"has left", [&] { speaks.LeaveChannelEx(speaker.hall); }, false},
  };
  for (const auto& step : steps) {
    step.act();
    Live(0.5);
    // Sound from before the step may still have arrived in the first half second. That peak is
    // thrown away and only the second that follows is judged.
    listener.TakePeak();
    Live(1);
    EXPECT_EQ(listener.TakePeak() > 0.05f, step.isHeard) << step.what;
  }
  // The two mutes together give a single "audio 1", and lifting both a single "audio 2", "audio
  // 3". Changing to kListening gives "audience" and "audio 1" without "left", since the channel is
  // kept.
  EXPECT_THAT(speaker.TakeEvents(),
              ElementsAre("joined", "broadcaster", "audio 2", "audio 3", "audio 1", "audio 2",
                          "audio 3", "left", "joined", "broadcaster", "audio 2", "audio 3",
                          "audience", "audio 1", "broadcaster", "audio 2", "audio 3", "left"));
  EXPECT_NE(speaks.LeaveChannelEx(speaker.hall), 0) << "it is not there";
}

TEST_F(Voices, TellHowLoudEverybodyIs) {
  Client speaker(7, *relay), listener(8, *relay);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  speaker.engine.EnableAudioVolumeIndicationEx(200, 3, true, speaker.hall);
  listener.engine.EnableAudioVolumeIndicationEx(200, 3, true, listener.hall);
  Live(0.6);
  // An assertion and not an expectation, because the next lines index the list. In it uid 0 is the
  // client himself.
  ASSERT_EQ(speaker.volumes.size(), 1);
  EXPECT_EQ(speaker.volumes[0].uid, 0);
  EXPECT_GT(speaker.volumes[0].volume, 20);
  ASSERT_EQ(listener.volumes.size(), 2);
  EXPECT_EQ(listener.volumes[0].volume, 0) << "he says nothing himself";
  EXPECT_EQ(listener.volumes[1].uid, 7);
  EXPECT_GT(listener.volumes[1].volume, 20);
  speaker.engine.AdjustRecordingSignalVolume(0);
  Live(0.6);
  // The speaker at zero volume is still reported, so entry 1 remains and only its value falls.
  EXPECT_EQ(listener.volumes[1].volume, 0);
}

TEST_F(Voices, GoOnWhenTheRelayIsBack) {
  Client speaker(7, *relay), listener(8, *relay);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  Live(0.5);
  // Copied before the relay is gone, since the new one has to open the same port.
  const auto port = relay->Port();
  relay.reset();
  Live(5);
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("joined", "7 came", "7 went"));
  EXPECT_EQ(listener.engine.GetConnectionStateEx(listener.hall), CONNECTION_STATE_RECONNECTING);
  relay.emplace(port);
  Live(1);
  // Coming back is told as "rejoined" and not as a second "joined", and nobody calls JoinChannelEx
  // again.
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("rejoined", "7 came"));
  listener.TakePeak();
  Live(1);
  EXPECT_GT(listener.TakePeak(), 0.05f);
}

}  // namespace
}  // namespace zevrin::voice
