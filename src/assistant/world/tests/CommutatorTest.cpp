/*
 * Tests who is heard directly, who is transcribed and how silence moves the focus. Two scripted
 * services stand behind the sessions: "assistant" receives what the focused speaker says and the
 * texts of others, "scribe" the audio of whoever has the single lent session. Voices are raised
 * straight on the static event of the voice client, and transcripts are handed to the lent session
 * as service messages.
 */
#include <gmock/gmock.h>

#include "assistant/AssistantServer.h"
#include "assistant/tests/ScriptedService.h"
#include "assistant/world/ZevAIAgoraCommutator.h"

namespace zevrin::assistant::world {
namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr;

/// An assistant with one session to lend, and people in the channel "hall".
struct CommutatorTest : testing::Test {
  CommutatorTest() {
    AssistantServer::Current() = {.realtimeAddress = scribe.Address(), .realtimeKey = "key"};
    auto& session = world.Add<ZevAIBehaviour>("Assistant");
    session.ConnectToBackend(assistant.Address() + "/talk");
    assistant.Until([&] { return session.backendWs()->State() == engine::WebSocketState::Open; });
    bridge = &session.Owner().Add<ZevAIAgoraCommutator>();
    bridge->transcriptionAPIs = {&world.Add<OpenAIRealtimeAPI>("Scribe")};
    scribe.Say(R"({"type":"session.created","session":{}})");
    // Takes what the session sends at its start, so that the tests count from their own audio on.
    scribe.Heard(1);
  }

  // A frame has a single sample, 0.5 for voice and 0 for silence, so the messages sent show which
  // of the two it was.
  static void Sound(std::uint32_t uid, bool isVoice, int rate = 24000) {
    voice::ZevAgoraRemoteClient::OnClientVADFrameReceived.Raise(
        "hall", uid, {isVoice, rate, 1, {isVoice ? 0.5f : 0.0f}});
  }
  void Transcribe(const std::string& words) {
    bridge->transcriptionAPIs[0]->HandleMessage(
        R"({"type":"conversation.item.input_audio_transcription.completed","transcript":")" +
        words + "\"}");
  }

  engine::TestWorld world;
  ScriptedService assistant{world, "/talk"}, scribe{world, "/v1/realtime"};
  engine::Ref<ZevAIAgoraCommutator> bridge;
};

TEST_F(CommutatorTest, TheFirstSpeakerIsHeardAndTheSecondOverheard) {
  Sound(1, true);
  // Dropped because of its rate: the assistant's messages below hold one voiced sample of hall_1
  // and then the silent one, with nothing between.
  Sound(1, true, 48000);
  Sound(1, false);
  // hall_1 has the focus, so hall_2 gets the only session. hall_3 then finds none left, which
  // leaves the warning checked below.
  Sound(2, true);
  Sound(3, true);
  Sound(2, false);
  Sound(2, false);
  EXPECT_THAT(scribe.Heard(2), ElementsAre(HasSubstr("AEA="), HasSubstr("commit")));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("for source 'hall_3' out of 1 APIs")));
  Transcribe("Hello");
  EXPECT_THAT(assistant.Heard(3),
              ElementsAre(HasSubstr("AEA="), HasSubstr("AAA="), HasSubstr("'hall_2']: Hello")));

  // The focus ends the loan of hall_2, so the next transcript has no listener. The session is free
  // again, and the voice of hall_3 takes it; from then on its words are his.
  bridge->SelectVoiceStream("hall_2");
  Transcribe("Nobody's");
  Sound(3, true);
  Transcribe("Me too");
  EXPECT_THAT(assistant.Heard(1), ElementsAre(HasSubstr("'hall_3']: Me too")));
}

TEST_F(CommutatorTest, SilencePassesTheFocusOnAndAtLastEndsIt) {
  Sound(2, true);
  world.Seconds(1);
  Sound(3, true);
  world.Seconds(1);
  Sound(1, true);
  // Now 9.9 seconds have passed since hall_2 spoke, just under the timeout of 10. With 0.2 more he
  // is over it, and hall_1, who spoke last at 2 seconds, follows him.
  world.Seconds(7.9);
  EXPECT_EQ(bridge->focusedStreamIdString(), "hall_2");
  world.Seconds(0.2);
  EXPECT_EQ(bridge->focusedStreamIdString(), "hall_1");
  // At 19.8 seconds hall_3, last heard at 1, is long gone. hall_1 keeps the focus although he
  // spoke at 2, because getting it at about 10 renewed his time; it ends shortly after 20.
  world.Seconds(9.7);
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Source 'hall_3' timed out")));
  EXPECT_EQ(bridge->focusedStreamIdString(), "hall_1");
  world.Seconds(0.4);
  EXPECT_EQ(bridge->focusedStreamIdString(), "");
  EXPECT_THAT(assistant.Heard(4),
              ElementsAre(HasSubstr("AEA="), HasSubstr("input_audio_buffer.append"),
                          HasSubstr("unanswered questions"), HasSubstr("response.create")))
      << "behind what was said comes silence";
}

TEST_F(CommutatorTest, AnIdThatIsNoneLeavesTheFocusAlone) {
  bridge->SelectVoiceStream("123_456");
  // In turn: three parts, no number, a sign, and one more than 32 bits can hold.
  for (const std::string id : {"a_b_4", "a", "a_-1", "a_4294967296"}) {
    EXPECT_THROW(bridge->SelectVoiceStream(id), std::invalid_argument) << id;
  }
  EXPECT_EQ(bridge->focusedStream()->uid, 456u);
  bridge->SelectVoiceStream("");
  bridge->SetEnabled(false);
  // The focus is free and would go to this voice, but a disabled commutator no longer listens to
  // the event.
  Sound(1, true);
  EXPECT_FALSE(bridge->focusedStream());
}

}  // namespace
}  // namespace zevrin::assistant::world
