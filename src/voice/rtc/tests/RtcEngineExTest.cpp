#include <gmock/gmock.h>

#include "engine/media/AudioOutput.h"
#include "engine/scene/Asset.h"
#include "voice/rtc/tests/Speech.h"
#include "voice/rtc/tests/Voices.h"

namespace zevrin::voice::rtc {
namespace {

using testing::ElementsAre, testing::Contains, testing::IsEmpty;

TEST_F(Voices, WhatOneSaysTheOtherHearsAlmostAtOnce) {
  Client speaker(7, *relay), listener(8, *relay);
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  Live(0.2);
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("joined"));

  const auto file = world.platform.folder + "/heard.wav";
  // Recording starts just before the speaker joins, so the shift found below includes the time
  // that joining takes.
  engine::AudioOutput::RecordTo(file);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  EXPECT_THAT(speaker.events, IsEmpty()) << "not from inside the call";
  Live(3);
  engine::AudioOutput::StopRecording();
  EXPECT_THAT(speaker.TakeEvents(), ElementsAre("joined", "broadcaster", "audio 2", "audio 3"));
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("7 came"));
  EXPECT_NEAR(speaker.recorded / 96000.0, 3, 0.2);

  const auto heard = engine::ReadSound(engine::Assets::ReadFile(file));
  std::vector<float> left(heard.Moments());
  // The recording has left and right in turn; the left ones are at 0, 2, 4 and so on.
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
  const std::vector<Step> steps{
      {"speaker comes", [&] { join(speaker, kSpeaking); }, false},
      {"listener comes", [&] { join(listener, kListening); }, true},
      {"muted", [&] { speaks.MuteLocalAudioStream(true); }, false},
      {"no more", [&] { speaks.MuteLocalAudioStream(false); }, true},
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
    // The change gets half a second to take effect. The peak of that time is thrown away, or sound
    // from before a muting would count as heard after it.
    Live(0.5);
    listener.TakePeak();
    Live(1);
    EXPECT_EQ(listener.TakePeak() > 0.05f, step.isHeard) << step.what;
  }
  // Muting only stops the audio, while a change to listening also reports "audience" first.
  // Leaving reports nothing but "left", and the comings and goings of the listener don't appear at
  // all.
  EXPECT_THAT(speaker.TakeEvents(),
              ElementsAre("joined", "broadcaster", "audio 2", "audio 3", "audio 1", "audio 2",
                          "audio 3", "left", "joined", "broadcaster", "audio 2", "audio 3",
                          "audience", "audio 1", "broadcaster", "audio 2", "audio 3", "left"));
  EXPECT_NE(speaks.LeaveChannelEx(speaker.hall), 0) << "it is not there";
}

TEST_F(Voices, AreHeardAsSoonAsThereIsAMicrophone) {
  Client speaker(7, *relay), listener(8, *relay);
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  // The second round starts with the microphone that the first has plugged in again, so it proves
  // that the voice returns without joining anew.
  for (int plugged = 0; plugged < 2; ++plugged) {
    Live(1);
    EXPECT_EQ(speaker.microphone, LOCAL_AUDIO_STATE_RECORDING);
    EXPECT_GT(listener.TakePeak(), 0.05f);
    engine::Microphone::RemoveStandIn("Sentence");
    Live(0.5);
    listener.TakePeak();
    Live(1);
    EXPECT_EQ(speaker.microphone, LOCAL_AUDIO_STATE_FAILED);
    // Exactly zero: without a microphone there is not even faint noise.
    EXPECT_EQ(listener.TakePeak(), 0);
    engine::Microphone::AddStandIn("Sentence", Sentence());
  }
  // One error for each unplugging, however long it lasts.
  EXPECT_THAT(speaker.errors, ElementsAre(ERR_NO_MICROPHONE, ERR_NO_MICROPHONE));
  speaker.engine.MuteLocalAudioStream(true);
  Live(0.1);
  EXPECT_EQ(speaker.microphone, LOCAL_AUDIO_STATE_STOPPED);
}

TEST_F(Voices, TellHowLoudEverybodyIs) {
  Client speaker(7, *relay), listener(8, *relay);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  speaker.engine.EnableAudioVolumeIndicationEx(200, 3, true, speaker.hall);
  listener.engine.EnableAudioVolumeIndicationEx(200, 3, true, listener.hall);
  Live(0.6);
  // The listener doesn't speak in the hall, so the speaker's list holds nobody but himself.
  ASSERT_EQ(speaker.volumes.size(), 1);
  // One's own entry comes first and has 0 in place of the id; the others, as 7 below, have their
  // real ones.
  EXPECT_EQ(speaker.volumes[0].uid, 0);
  EXPECT_GT(speaker.volumes[0].volume, 20);
  ASSERT_EQ(listener.volumes.size(), 2);
  EXPECT_EQ(listener.volumes[0].volume, 0) << "he says nothing himself";
  EXPECT_EQ(listener.volumes[1].uid, 7);
  EXPECT_GT(listener.volumes[1].volume, 20);
  speaker.engine.AdjustRecordingSignalVolume(0);
  Live(0.6);
  // Whoever is turned down to nothing stays in the list, with a volume of 0.
  EXPECT_EQ(listener.volumes[1].volume, 0);

  Client next(9, *relay);
  next.engine.JoinChannelEx("", next.hall, kSpeaking);
  Live(2);
  // 7 is still silent when 9 begins to speak, so the loudest changes once and each is told a
  // single time.
  EXPECT_THAT(listener.loudest, ElementsAre(7, 9));
}

TEST_F(Voices, GoOnWhenTheRelayIsBack) {
  Client speaker(7, *relay), listener(8, *relay);
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  listener.engine.JoinChannelEx("", listener.hall, kListening);
  Live(0.5);
  // Has to be read while the relay exists: the clients know this port, and the new relay must get
  // the same one.
  const auto port = relay->Port();
  // Made while there is a relay to refer to, but it joins after that is gone. So both a lost
  // connection and one that never came about are tried.
  Client late(9, *relay);
  relay.reset();
  // Or another program could get the port.
  std::optional<engine::DatagramSocket> kept(
      std::in_place, [](const auto&, auto) {}, port);
  late.engine.JoinChannelEx("", late.hall, kListening);
  // Long enough for the clients to give up waiting and for 7 to be taken as gone.
  Live(5);
  EXPECT_THAT(listener.errors, ElementsAre(ERR_TIMEDOUT));
  EXPECT_THAT(late.errors, ElementsAre(ERR_TIMEDOUT));
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("joined", "7 came", "7 went"));
  EXPECT_EQ(listener.engine.GetConnectionStateEx(listener.hall), CONNECTION_STATE_RECONNECTING);
  // The port must be free before the new relay can take it.
  kept.reset();
  relay.emplace(port);
  Live(1);
  // Nobody has called JoinChannelEx again: the engine finds its way back by itself.
  EXPECT_THAT(listener.TakeEvents(), ElementsAre("rejoined", "7 came"));
  listener.TakePeak();
  Live(1);
  EXPECT_GT(listener.TakePeak(), 0.05f);
}

TEST_F(Voices, AreHeardInTheirApplicationOnlyAndAsGoodAsWanted) {
  // They share the relay and the name of the hall, so the application id is all that keeps the
  // stranger apart.
  Client speaker(7, *relay, "ours"), friendly(8, *relay, "ours"), stranger(9, *relay, "another");
  speaker.engine.JoinChannelEx("", speaker.hall, kSpeaking);
  friendly.engine.JoinChannelEx("", friendly.hall, kListening);
  stranger.engine.JoinChannelEx("", stranger.hall, kListening);
  speaker.engine.SetAudioProfile(AUDIO_PROFILE_MUSIC_HIGH_QUALITY);
  Live(5);
  EXPECT_THAT(friendly.events, ElementsAre("joined", "7 came"));
  EXPECT_THAT(stranger.events, ElementsAre("joined"));

  // Kept aside, because the value is replaced while the next profile runs.
  const int much = speaker.sent;
  speaker.engine.SetAudioProfile(AUDIO_PROFILE_SPEECH_STANDARD);
  Live(5);
  // Better sound must cost at least half as much again, while the lower limit below makes sure
  // that speech is still being sent.
  EXPECT_GT(much, 1.5 * speaker.sent);
  EXPECT_GT(speaker.sent, 5000);
  // The number of profiles is not itself a profile, so it has to be refused.
  EXPECT_NE(speaker.engine.SetAudioProfile(AUDIO_PROFILE_NUM), 0);
}

}  // namespace
}  // namespace zevrin::voice::rtc
