/*
 * Lets a session talk with the assistant of the local world over a real connection. Text or sound
 * goes out through the session; the answer comes back as words in its log and as sound in the
 * streaming source. Sentences may make the assistant call tools, which run here on the painter,
 * the guide or the arithmetic tool, and whose results shape the answer. The fixture returns from
 * its constructor with the connection open, so tests can speak at once.
 */
#include "assistant/AssistantServer.h"
#include "assistant/MathTool.h"
#include "assistant/ZevAIController.h"
#include "assistant/tests/AssistantTest.h"
#include "engine/media/PcmEncoder.h"
#include "local/assistant/Assistant.h"

namespace zevrin::assistant {
namespace {

using testing::Each, testing::HasSubstr, testing::Not;

// Tools whose answers ask for another call first. FollowPlayerByName gives way once
// FindObjectsAround has run, while InteractWithObject repeats its request for ever, so the
// assistant must also know when to give up.
class Guide : public engine::Component {
 public:
  std::string FollowPlayerByName(const std::string& name) {
    return hasLooked ? "After " + name : "Nobody is there. Call FindObjectsAround() first.";
  }
  void FindObjectsAround() { hasLooked = true; }
  bool hasLooked = false;
  std::string InteractWithObject(const std::string&) {
    return "It is not there. Call FindObjectsAround() first to detect it.";
  }
  // One destination a line, with a decimal comma in the distance; the assistant has to take the
  // bare names out of this.
  std::string GetAvailableDestinations() {
    return "Bar (distance: 2,5 meters)\nСцена (distance: 4,5 meters)\n";
  }
  // Takes exact names, so "the bar" or an inflected form works just when the assistant has turned
  // it into the offered name.
  bool GoToDestination(const std::string& name) { return name == "Bar" || name == "Сцена"; }
  bool Build(const std::string& name) { return name == "Crate"; }
};

/// Beside the assistant of the local world.
struct LocalAssistantTest : AssistantTest {
  LocalAssistantTest() {
    engine::Types::Add<Guide>()
        .Method<&Guide::FollowPlayerByName>("FollowPlayerByName", {"name"})
        .Method<&Guide::FindObjectsAround>("FindObjectsAround")
        .Method<&Guide::InteractWithObject>("InteractWithObject", {"name"})
        .Method<&Guide::GetAvailableDestinations>("GetAvailableDestinations")
        .Method<&Guide::GoToDestination>("GoToDestination", {"name"})
        .Method<&Guide::Build>("Build", {"name"});
    AssistantServer::Current() = {assistant.Address(), "guide", "s3cret"};
    session.streamingSource = &source;
    session.toolInfos = {{{&painter, "Paint"}, "Paints the wall"}, {{&painter, "Rest"}, ""}};
    session.toolInfos.push_back({{&world.Add<MathTool>(), "Evaluate"}, ""});
    // Switched off while the controller is added, so that it has its proxy before it wakes.
    // Settings and tools are in place by then too, as the connection begins with the activation.
    session.Owner().SetActive(false);
    session.Owner().Add<ZevAIController>().aIRealtimeProxy = &session;
    session.Owner().SetActive(true);
    EXPECT_TRUE(Until([&] { return IsOpen(); }));
  }
  void TearDown() override {
    EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("s3cret")))) << "the key was logged";
  }

  bool IsOpen() const { return session.backendWs()->State() == engine::WebSocketState::Open; }

  /// Speaks into the microphone, or is silent.
  void Speak(double seconds, float loudness) {
    // A tenth of a second at 24,000 samples a second.
    std::vector<float> piece(2400);
    for (std::size_t i = 0; i < piece.size(); ++i) {
      piece[i] = loudness * std::sin(static_cast<float>(i) * 0.05f);
    }
    // The pieces go out in one go, without living frames: 0.7 seconds are seven pieces sent at
    // once.
    for (double said = 0; said < seconds; said += 0.1) {
      session.SendAudioMessage(engine::PcmEncoder::Encode(piece));
    }
  }
  /// Until the assistant has noticed it. On a full machine a short word would have ended by then.
  bool SpeaksUntilHeard() {
    // The condition itself sends another tenth of a second whenever it is tried, so the speech
    // lasts as long as it must.
    return Until([&] {
      Speak(0.1, 0.5f);
      return session.isPlayerSpeaking();
    });
  }
  // Waits for the words, then for sound that is ready to play. The whole log is searched, so the
  // words must not occur in anything said earlier in the test.
  bool Hears(const std::string& words) {
    return Until([&] { return session.logText().find(words) != std::string::npos; }) &&
           Until([&] { return session.isAISpeaking() && source.BufferedSeconds() > 0; });
  }

  local::Assistant assistant;
  Guide& guide = world.Add<Guide>("Guide");
  engine::StreamingAudioSource& source =
      world.Add<engine::AudioSource>("Voice").Owner().Add<engine::StreamingAudioSource>();
};

TEST_F(LocalAssistantTest, AnswersInWordsAndSound) {
  session.SendTextMessage("Hello there!");
  EXPECT_TRUE(Hears("\n [YOU (TEXT)] \n Hello there! \n\n [AI] \nHello! I am"));
  EXPECT_TRUE(world.Until([&] { return !session.isAISpeaking(); }, 30));
}

TEST_F(LocalAssistantTest, UsesAToolAndTellsWhatCameOfIt) {
  // The layer isn't mentioned, so the 7 in the answer is the default with which Paint was
  // registered.
  session.SendTextMessage(
      "Please paint it: coats 3, size 1.5, glossy true, colour red, brush Fine");
  EXPECT_TRUE(Hears("3 of 1.5, True, red, Fine, 7"));
  session.SendTextMessage("Now take a rest.");
  // Rest returns nothing that could be told, hence the plain confirmation.
  EXPECT_TRUE(Hears("Done."));
  EXPECT_TRUE(painter.hasRested);
  session.SendTextMessage("Please evaluate (2 + 3) * 4.5!");
  EXPECT_TRUE(Hears("22.5"));
}

TEST_F(LocalAssistantTest, TakesTheWordsThatItOffersAndSaysWhatTheToolHasAnswered) {
  session.toolInfos = {
      {{&guide, "FollowPlayerByName"}, ""},       {{&guide, "GoToDestination"}, ""},
      {{&guide, "FindObjectsAround"}, ""},        {{&guide, "InteractWithObject"}, ""},
      {{&guide, "GetAvailableDestinations"}, ""}, {{&guide, "Build"}, ""}};
  // The connection was opened with the fixture's tools, so the new ones have to be declared by
  // hand.
  session.SendTools(session.toolInfos);
  session.SendTextMessage("Hello");
  EXPECT_TRUE(Hears("Try: Who is here? What is there"));
  // The order matters: the first case makes the guide look around, and hasLooked stays set for the
  // second. "Bart" contains "Bar" but is another word, so it gets the introduction instead of a
  // walk. "сцене" is an inflected form that has to find "Сцена".
  const std::pair<const char*, const char*> cases[] = {
      {"Follow player Ann", "After @Ann"},
      {"Follow player by name @Ben", "After @Ben"},
      {"Go to destination Lootboxes", "That didn't work."},
      {"Build a crate", "Done."},
      {"Interact with object sofa", "I can't find that here."},
      {"Take me to the bar, please", "Follow me to Bar!"},
      {"Gibt es einen Bart?", "Ich bin der kleine Assistent"},
      {"Was gibt es zu sehen?", "Bar (2,5 m)"},
      {"Dann geh zur Bar!", "Komm mit zu Bar!"},
      {"Иди к сцене", "Идите за мной: Сцена!"},
  };
  for (const auto& [sentence, answer] : cases) {
    // Hears() is content with any voice that is playing, so the previous answer has to end first.
    ASSERT_TRUE(world.Until([&] { return !session.isAISpeaking(); }, 30));
    session.SendTextMessage(sentence);
    EXPECT_TRUE(Hears(answer)) << sentence;
  }
}

TEST_F(LocalAssistantTest, FallsSilentAtOnceWhenTheUserSpeaks) {
  constexpr auto kDelta = R"({"type":"response.audio.delta","delta":"AAEAAQAB"})";
  session.SendTextMessage("Hello");
  ASSERT_TRUE(Hears("Hello! I am"));
  ASSERT_TRUE(SpeaksUntilHeard());
  EXPECT_EQ(source.BufferedSeconds(), 0);
  // Sound of the old answer that arrives late, while the user speaks, must not set the assistant
  // talking again.
  assistant.Send(kDelta);
  EXPECT_TRUE(world.Until([&] { return !session.isAISpeaking(); }, 0.5));
  // Silence that ends the user's sentence; after it the assistant answers.
  Speak(0.7, 0);
  EXPECT_TRUE(Hears("I hear your voice"));
  EXPECT_FALSE(session.isPlayerSpeaking());
}

TEST_F(LocalAssistantTest, ComesBackWhenTheConnectionIsLost) {
  session.SendTextMessage("Hello");
  ASSERT_TRUE(Hears("Hello! I am"));
  const std::string answer = session.logText();
  // The connection is cut in the middle of the user's speech, so no message about its end ever
  // arrives.
  ASSERT_TRUE(SpeaksUntilHeard());
  assistant.CloseConnections(engine::WebSocketCode::ServerError);
  ASSERT_TRUE(Until([&] { return !IsOpen(); }));
  ASSERT_TRUE(Until([&] { return IsOpen(); }));
  EXPECT_EQ(session.logText(), answer) << "he may still be reading it";
  session.SendTextMessage("thanks");
  EXPECT_TRUE(Hears("You are welcome."))
      << "though nobody said that the user had ended his sentence";

  // Unlike a lost connection, switching off ends the talk: the socket goes, and the log is empty
  // after the return.
  session.Owner().SetActive(false);
  EXPECT_TRUE(Until([&] { return !session.backendWs(); }));
  session.Owner().SetActive(true);
  EXPECT_TRUE(Until([&] { return IsOpen(); }));
  EXPECT_EQ(session.logText(), "") << "he has begun another talk";
  world.Seconds(0.3);
  EXPECT_FALSE(session.isAISpeaking()) << "nobody waits for the rest of the old answer";
}

TEST_F(LocalAssistantTest, IsNotDisturbedByNonsense) {
  // Broken JSON, JSON that isn't an object, fields of the wrong type, and sound that isn't valid
  // base64. The proof is that an ordinary greeting is still answered afterwards.
  for (const char* message :
       {"", "{", "null", "5", "[[]]", "{}", R"({"type":7,"message":{}})",
        R"({"type":"response.audio.delta","delta":"%%%"})",
        R"({"type":"response.audio.delta","delta":"AAE"})",
        R"({"type":"response.audio_transcript.delta","delta":[1]})",
        R"({"type":"conversation.item.created","item":{"content":{"text":1}}})",
        R"({"type":"frontend.tool_call","tool_name":"Paint","arguments":"all"})",
        R"({"type":"backend.tools_result","message":"[{]"})", R"({"type":"error","error":null})"}) {
    assistant.Send(message);
  }
  session.SendTextMessage("Hello");
  EXPECT_TRUE(Hears("Hello! I am"));
}

TEST_F(LocalAssistantTest, HearsOnlyTheBeginningOfAnEndlessSentence) {
  // Were the end read as well, "thanks" could bring the answer "You are welcome." instead of the
  // greeting.
  session.SendTextMessage("Hello" + std::string(60'000, ' ') + "thanks");
  EXPECT_TRUE(Hears("Hello! I am"));
}

}  // namespace
}  // namespace zevrin::assistant
