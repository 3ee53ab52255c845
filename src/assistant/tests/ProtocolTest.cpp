/*
 * Pins down the messages that a session exchanges with a scripted service, and how it plays sound
 * and turns JSON into arguments. Tests let the service say a message or call the session, then
 * take what was sent from Heard(), which hands out messages in order and removes them. To show
 * that something sends nothing, a test lets a harmless message follow and expects that one first.
 * The tests of playback and arguments need no connection and call the session or the member
 * directly.
 */
#include "assistant/AssistantServer.h"
#include "assistant/tests/AssistantTest.h"
#include "engine/scene/Foreign.h"
#include "engine/text/Encoding.h"

namespace zevrin::assistant {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct ProtocolTest : AssistantTest {
  // Tools have to be set before this, because the session declares them when the connection opens.
  void Connect() {
    session.ConnectToBackend(service.Address() + "/talk");
    EXPECT_TRUE(
        Until([&] { return session.backendWs()->State() == engine::WebSocketState::Open; }));
  }
  std::vector<std::string> Heard(std::size_t count) { return service.Heard(count); }

  ScriptedService service{world, "/talk"};
};

TEST_F(ProtocolTest, CarriesWhatIsSaidWrittenAndDone) {
  session.toolInfos = {{{&painter, "Paint"}, "Paints the wall"}, {{&painter, "Rest"}, ""}};
  Connect();
  // Compared as text, so the order of the keys counts. An empty description is replaced by the
  // method's name, an enum is declared as a string, and "layer" is listed as required although it
  // has a default.
  EXPECT_THAT(Heard(1),
              ElementsAre(R"({"type":"client.add_tools","tools":[)"
                          R"({"name":"Paint","description":"Paints the wall",)"
                          R"("parameters":{"type":"object",)"
                          R"("properties":{"coats":{"type":"integer"},"size":{"type":"number"},)"
                          R"("glossy":{"type":"boolean"},"colour":{"type":"string"},)"
                          R"("brush":{"type":"string"},"layer":{"type":"integer"}},)"
                          R"("required":["coats","size","glossy","colour","brush","layer"]}},)"
                          R"({"name":"Rest","description":"Rest",)"
                          R"("parameters":{"type":"object","properties":{},"required":[]}}]})"));

  session.SendTextMessage("Say \"hi\"");
  // Unlike the user's text, a system message isn't followed by "response.create"; nor is the
  // overheard one below.
  session.SendSystemMessage("It rains");
  // The length is given because the sound begins with a zero byte, at which a plain literal would
  // end.
  session.SendAudioMessage(std::string("\0\1\2\xff", 4));
  session.AllowSendingAudio(false);
  // Dropped, since sending is no longer allowed: it is missing from the five messages below.
  session.SendAudioMessage("mute");
  session.SendTextMessageFromOtherPlayer("Hello", "Ann");
  EXPECT_THAT(
      Heard(5),
      ElementsAre(R"({"type":"conversation.item.create","item":{"type":"message","role":"user",)"
                  R"("content":[{"type":"input_text","text":"Say \"hi\""}]}})",
                  R"({"type":"response.create"})",
                  R"({"type":"conversation.item.create","item":{"type":"message","role":"system",)"
                  R"("content":[{"type":"input_text","text":"It rains"}]}})",
                  R"({"type":"input_audio_buffer.append","audio":"AAEC/w=="})",
                  HasSubstr("overheard a message from the background stream 'Ann']: Hello")));

  service.Say(R"({"type":"frontend.tool_call","tool_name":"Rest","call_id":"c1"})");
  // A method without a result still gets an answer: its message is null, and success is told both
  // outside and inside.
  EXPECT_THAT(Heard(1),
              ElementsAre(R"({"type":"frontend.tool_result","call_id":"c1","success":true,)"
                          R"("tool_name":"Rest","message":{"success":true,"tool_name":"Rest",)"
                          R"("message":null,"error":null},"error":""})"));
  EXPECT_TRUE(painter.hasRested);
}

TEST_F(ProtocolTest, LetsADownloadedSpaceTalkToTheWorldsOwnServiceOnly) {
  // From here on the session may connect just to the address in the world's own settings. The
  // first attempt leaves no socket at all; the second succeeds because the settings now name this
  // service.
  engine::Foreign::Mark(session.Owner());
  AssistantServer::Current().address = "wss://world.example";
  session.ConnectToBackend(service.Address() + "/talk");
  EXPECT_FALSE(session.backendWs());
  AssistantServer::Current().address = service.Address();
  Connect();
}

TEST_F(ProtocolTest, LeavesCallsUnansweredThatItCannotCarryOut) {
  session.toolInfos = {
      {{&painter, "Paint"}, ""}, {{&painter, "Rest"}, ""}, {{&painter, "Fail"}, ""}};
  Connect();
  // Takes away the declaration of the tools, so that the next message heard is an answer to a
  // call.
  Heard(1);
  // A name in the wrong case, an empty name, a method that throws, arguments that aren't an
  // object, and a value that can't be converted.
  for (const char* call : {R"("tool_name":"rest")", R"("tool_name":"")", R"("tool_name":"Fail")",
                           R"("tool_name":"Paint","arguments":[1])",
                           R"("tool_name":"Paint","arguments":{"coats":"many"})"}) {
    service.Say(std::string(R"({"type":"frontend.tool_call","call_id":"no",)") + call + "}");
  }
  service.Say(R"({"type":"frontend.tool_call","tool_name":"Rest","call_id":"yes"})");
  EXPECT_THAT(Heard(1), ElementsAre(HasSubstr("\"yes\"")));
}

TEST_F(ProtocolTest, DeclaresNoToolsWhenOneHasNoName) {
  // One entry without a method holds back the whole declaration, even that of Rest.
  session.toolInfos = {{{&painter, "Rest"}, ""}, {{}, "Nothing was chosen here"}};
  Connect();
  session.CreateResponse();
  EXPECT_THAT(Heard(1), ElementsAre(R"({"type":"response.create"})"));
}

TEST_F(ProtocolTest, SendsSilenceBehindASentenceWhenTheMicrophoneGoesOff) {
  Connect();
  session.SendAudioMessage("ab");
  session.AllowSendingAudio(false);
  Heard(1);
  // Time enough for the silence to be sent twice, if it were repeated.
  world.Seconds(3);
  session.CreateResponse();
  const auto heard = Heard(2);
  ASSERT_EQ(heard.size(), 2u) << "once";
  const auto silence = engine::FromBase64(engine::ParseJson(heard[0])["audio"].Text());
  // One second of silence: 24,000 samples with two bytes each.
  EXPECT_EQ(silence, std::string(48'000, '\0'));
}

/// Hears what others get of the assistant's voice.
class SecondsEar : public engine::Component {
 public:
  void Hear(const std::string& pcm16, int rate, int channels) {
    seconds += static_cast<double>(pcm16.size()) / 2 / rate / channels;
    // Test sound consists of the sample "ab", so a stream that has slipped by one byte shows as
    // "ba".
    for (std::size_t i = 0; i < pcm16.size(); i += 2) hasNoise |= pcm16.substr(i, 2) != "ab";
  }
  double seconds = 0;
  bool hasNoise = false;
};

TEST_F(ProtocolTest, PlaysALongAnswerInItsOwnTime) {
  auto& ear = world.Add<SecondsEar>();
  session.onAudioDataStream.Add(&ear, &SecondsEar::Hear);
  std::string answer;
  for (int i = 0; i < 5 * 24'000; ++i) answer += "ab";
  // An odd length cuts a sample in two at the end of the first piece, and the halves have to be
  // joined again.
  constexpr std::size_t kOddPiece = 4801;
  for (std::size_t at = 0; at < answer.size(); at += kOddPiece) {
    session.AppendAudioBuffer(answer.substr(at, kOddPiece));
  }
  world.Seconds(2);
  // After two seconds about 2.2 have been handed out: the sound runs a little ahead of the clock
  // but isn't passed on all at once.
  EXPECT_NEAR(ear.seconds, 2.2, 0.1);
  EXPECT_TRUE(session.isAISpeaking());
  // Makes 5.1 seconds in all, just past the end of the five-second answer.
  world.Seconds(3.1);
  EXPECT_NEAR(ear.seconds, 5, 1e-6);
  EXPECT_FALSE(ear.hasNoise) << "whatever the pieces in which it comes";
  EXPECT_FALSE(session.isAISpeaking());
}

TEST_F(ProtocolTest, KeepsStepWithAnAnswerThatIsCutWithinASampleWhileSomebodyAsksOrSpeaks) {
  auto& ear = world.Add<SecondsEar>();
  session.onAudioDataStream.Add(&ear, &SecondsEar::Hear);
  Connect();
  const auto answer = [&](const std::string& pcm16) {
    service.Say(R"({"type":"response.audio.delta","delta":")" + engine::ToBase64(pcm16) + "\"}");
  };
  std::string hundred;
  for (int i = 0; i < 100; ++i) hundred += "ab";
  // Ends with half a sample. The pieces "aba", "ba" and "b" join to "ababab", so halves must be
  // counted on even while sound is stopped or the user speaks. The last "a" before
  // "response.created" has no partner and must be forgotten, because a new answer begins there.
  session.AppendAudioBuffer("aba");
  session.StopAudioResponseStreaming();
  service.Say(R"({"type":"input_audio_buffer.speech_started"})");
  answer("ba");
  service.Say(R"({"type":"input_audio_buffer.speech_stopped"})");
  answer("b" + hundred + "a");
  service.Say(R"({"type":"response.created"})");
  answer(hundred);
  // Both hundreds have to be heard, 200 samples; the bound of 199 leaves room for rounding in the
  // sum of seconds.
  EXPECT_TRUE(Until([&] { return ear.seconds * 24'000 > 199; }));
  EXPECT_FALSE(ear.hasNoise);
}

TEST_F(ProtocolTest, IsSoonReadyToSpeakAgainHoweverLongThePieceThatWasCutShort) {
  // Ten seconds in a single piece, of which nine are still to come when it is stopped.
  session.AppendAudioBuffer(std::string(10 * 48'000, 'a'));
  world.Seconds(1);
  ASSERT_TRUE(session.isAISpeaking());
  session.StopAudioResponseStreaming();
  world.Seconds(0.4);
  EXPECT_FALSE(session.isAISpeaking());
}

TEST_F(ProtocolTest, ShowsWhatTheServiceRefusesAndForgetsTheOldestWords) {
  Connect();
  service.Say(R"({"type":"error","error":{"message":"You have no credit left"}})");
  EXPECT_TRUE(Until([&] { return session.logText().find("no credit left") != std::string::npos; }));
  // Six bytes each time, 60,000 in all. The limit of 20,000 isn't a multiple of six, so a plain
  // cut there could fall inside a character.
  for (int i = 0; i < 10'000; ++i) session.AppendLogText("aä€");
  EXPECT_LE(session.logText().size(), 20'000u);
  EXPECT_TRUE(session.logText().ends_with("aä€"));
  // In UTF-8 a byte of the form 10xxxxxx continues a character and can't begin one.
  EXPECT_NE(session.logText()[0] & 0xC0, 0x80) << "no part of a character";
}

TEST_F(ProtocolTest, MakesArgumentsIntoWhatAMethodTakes) {
  // Missing values and null give zero, empty or the default 7. Numbers are read from strings, and
  // an enum from its exact name or its number, so "1" is Fine but "fine" is refused. 3000000000
  // doesn't fit an int, whose largest value is 2147483647.
  const std::pair<const char*, const char*> cases[] = {
      {R"({})", "0 of 0, False, , Broad, 7"},
      {R"({"coats":null,"layer":null,"colour":null})", "0 of 0, False, , Broad, 7"},
      {R"({"coats":2.5,"size":3,"glossy":"TRUE","colour":"red","brush":"Fine","layer":9})",
       "2 of 3, True, red, Fine, 9"},
      {R"({"coats":"-4","size":"1.5","glossy":0.1,"colour":1.5,"brush":"1","layer":"8"})",
       "-4 of 1.5, True, 1.5, Fine, 8"},
      {R"({"colour":true,"brush":1})", "0 of 0, False, True, Fine, 7"},
      {R"({"coats":3000000000})", "refused"},
      {R"({"coats":1e300})", "refused"},
      {R"({"coats":true})", "refused"},
      {R"({"size":"wide"})", "refused"},
      {R"({"glossy":"somewhat"})", "refused"},
      {R"({"brush":"fine"})", "refused"},
  };
  for (const auto& [json, result] : cases) {
    std::string said = "refused";
    try {
      const auto arguments =
          engine::FromJson<std::map<std::string, engine::Json>>(engine::ParseJson(json));
      said = EngineMember{&painter, "Paint"}.Call(arguments).ToText();
    } catch (const std::invalid_argument&) {
    }
    EXPECT_EQ(said, result) << json;
  }
}

TEST_F(ProtocolTest, ReadsNumbersWithAPointOnAnyDevice) {
  // German writes a decimal comma, so a reader that followed the culture could take the point in
  // "1.5" for a separator of thousands.
  engine::Culture::SetCurrent("de");
  for (const char* size : {"1.5", "1,5"}) {
    EXPECT_THAT((EngineMember{&painter, "Paint"}.Call({{"size", size}}).ToText()),
                HasSubstr("of 1.5,"));
  }
}

TEST_F(ProtocolTest, GivesNamesToParametersThatHaveNone) {
  // Registered without names for its parameters, so they are numbered; the same made-up names have
  // to work in the call further down.
  const EngineMember overhear{&session, "SendTextMessageFromOtherPlayer"};
  session.toolInfos = {{overhear, ""}};
  Connect();
  EXPECT_THAT(
      Heard(1),
      ElementsAre(HasSubstr(
          R"("properties":{"arg0":{"type":"string"},"arg1":{"type":"string"}},"required":["arg0","arg1"])")));
  overhear.Call({{"arg0", "Hello"}, {"arg1", "Ann"}});
  EXPECT_THAT(Heard(1), ElementsAre(HasSubstr("'Ann']: Hello")));
}

TEST_F(ProtocolTest, IgnoresWhatMeansNothingHereWhateverItHolds) {
  session.toolInfos = {{{&painter, "Rest"}, ""}};
  Connect();
  service.Say(R"({"type":"response.function_call_arguments.done","arguments":"{}"})");
  service.Say(R"({"type":"frontend.tool_call","tool_name":"Rest","call_id":"c1"})");
  // Messages are handled in order, so once Rest has run the unknown one before it has been dealt
  // with.
  ASSERT_TRUE(Until([&] { return painter.hasRested; }));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), ElementsAre());
}

}  // namespace
}  // namespace zevrin::assistant
