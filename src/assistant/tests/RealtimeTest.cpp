/*
 * Checks the session that speaks to a realtime service directly: its opening address and key, the
 * setup it sends, and the warnings it logs. A session is made inactive, configured by the test and
 * then activated, which starts the connection. What it sends is read from the scripted service,
 * and what it complains of from the world's log.
 */
#include <gmock/gmock.h>

#include "assistant/AssistantServer.h"
#include "assistant/OpenAIRealtimeAPI.h"
#include "assistant/tests/ScriptedService.h"

namespace zevrin::assistant {
namespace {

using engine::LogLevel;
using testing::Each, testing::ElementsAre, testing::HasSubstr, testing::Not;

struct RealtimeTest : testing::Test {
  RealtimeTest() {
    AssistantServer::Current().realtimeAddress = service.Address();
    auto& object = engine::SceneObject::Make("Session");
    // Stays inactive so that a test can choose the session's type and key before the connection
    // begins.
    object.SetActive(false);
    session = &object.Add<OpenAIRealtimeAPI>();
    // With the fullest logging on, the check in TearDown() covers the detailed lines as well.
    session->debugLog = true;
  }
  void TearDown() override { EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("s3cret")))); }

  // The session's type has to be set before this call, because it decides the address that is
  // opened.
  void Open() {
    session->clientApiKey = "s3cret";
    session->Owner().SetActive(true);
    service.Say(R"({"type":"session.created","session":{"id":"s1"}})");
  }

  engine::TestWorld world;
  ScriptedService service{world, "/v1/realtime"};
  engine::Ref<OpenAIRealtimeAPI> session;
};

TEST_F(RealtimeTest, SetsUpATranscriptionAndCommitsOnlyWhatWasSaid) {
  session->sessionType = RealtimeSessionType::Transcription;
  Open();
  EXPECT_EQ(service.Opening().address, "/v1/realtime?intent=transcription");
  EXPECT_EQ(service.Opening().headers.Get("Authorization"), "Bearer s3cret");
  EXPECT_THAT(service.Heard(1),
              ElementsAre(R"({"type":"session.update","session":{"type":"transcription","audio":)"
                          R"({"input":{"format":{"type":"audio/pcm","rate":24000},)"
                          R"("transcription":{"model":"whisper-1"},"turn_detection":null}}}})"));
  EXPECT_EQ(session->sessionId(), "s1");

  // Nothing has been appended yet, so this sends nothing, and neither does the second commit after
  // the sound. Of the five calls three messages remain.
  session->SendAudioMessageCommit();
  session->SendAudioMessage("ab");
  session->SendAudioMessageCommit();
  session->SendAudioMessageCommit();
  session->SendResponseCreate(true, false);
  EXPECT_THAT(
      service.Heard(3),
      ElementsAre(R"({"type":"input_audio_buffer.append","audio":"YWI="})",
                  R"({"type":"input_audio_buffer.commit"})",
                  R"({"type":"response.create","response":{"output_modalities":["text"]}})"));
}

TEST_F(RealtimeTest, InstructsAModelAndWarnsOnlyOfWhatItDoesNotKnow) {
  Open();
  EXPECT_EQ(service.Opening().address, "/v1/realtime?model=gpt-realtime");
  EXPECT_THAT(service.Heard(1), ElementsAre(HasSubstr("You are a helpful AI assistant.")));
  // Handed over directly, without the network. The first is known and passes quietly; the other
  // four give one warning each, "session.updated" because it lacks its data.
  for (const char* message :
       {R"({"type":"rate_limits.updated"})", R"({"type":"foo"})", "{",
        R"({"type":"session.updated"})", R"({"type":"error","error":{"message":"Too fast"}})"}) {
    session->HandleMessage(message);
  }
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning),
              ElementsAre(HasSubstr("Unhandled message type: foo"), HasSubstr("Failed to parse"),
                          HasSubstr("session.updated data"), HasSubstr("Error: Too fast")));
}

TEST_F(RealtimeTest, WaitsForAKeyOnlyWhileItIsSwitchedOn) {
  session->Owner().SetActive(true);
  world.Seconds(1.5);
  // Three commits without a connection give a single warning, so a caller that keeps trying
  // doesn't fill the log.
  for (int i = 0; i < 3; ++i) session->SendAudioMessageCommit();
  session->SetEnabled(false);
  // The key arrives while the session is disabled. Two seconds must add no line to the log, and
  // the connection comes with the enabling below.
  AssistantServer::Current().realtimeKey = "s3cret";
  world.Seconds(2);
  // The missing key is reported on activation and once more within the 1.5 seconds, as the session
  // looks for it again.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("key is empty"), HasSubstr("key is empty"),
                                               HasSubstr("cannot send audio commit")));
  session->SetEnabled(true);
  EXPECT_EQ(service.Opening().headers.Get("Authorization"), "Bearer s3cret");
}

}  // namespace
}  // namespace zevrin::assistant
