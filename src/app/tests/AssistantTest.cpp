/*
 * Talks to the assistant in the rooftop space as a person would, through the panel's buttons and
 * its text field, and reads the replies from the label that holds the conversation. Every test
 * starts with the panel open and the assistant present. AnswersTo() is the core of most checks: it
 * notes how far the conversation has got, asks, and waits for both the expected words and the end
 * of the response. What the assistant does in the space is checked on the objects themselves.
 */
#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Locales.h"
#include "engine/ui/Dropdown.h"
#include "player/SittingBehaviour.h"

namespace zevrin::app {
namespace {

using engine::Scenes, engine::Vector3;

/// Somebody on the rooftop who has opened the assistant's panel.
struct AssistantTest : ProgramTest {
  void SetUp() override {
    // Has to be set before Start(); the link names the space in which he arrives.
    engine::CommandLine::Set({"test", "--alone", "--link", "zevrin://room?Rooftop"});
    Start();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && IsSeen("AskAssistant"); }));
    Click("AskAssistant");
    ASSERT_TRUE(Until([] { return !IsSeen("Away"); }));
  }
  void TearDown() override {
    // Looked at before the base class ends the program, so messages from that ending don't count.
    EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
    EXPECT_THAT(world.lines.Texts(), testing::Each(testing::Not(testing::HasSubstr(".json: "))));
    ProgramTest::TearDown();
  }

  /// Waits for its end, too.
  template <class Ask>
  bool AnswersTo(Ask ask, const std::string& answer) {
    // A reference, not a copy, so it shows the text as it grows. The label must outlive the
    // question.
    const std::string& log = Scenes::FindObject("Conversation")->Get<engine::Label>()->text;
    const auto ended = [&] {
      return std::ranges::count_if(world.lines.Texts(), [](const std::string& line) {
        return line.find("Event: response.done") != line.npos;
      });
    };
    // Only what comes after this point counts. Russian and Bulgarian both expect "Готово.", and
    // the reply in one must not pass for the reply in the other.
    const std::size_t before = log.size();
    // Counted before asking, because a quick response could end before a later count.
    const auto endedBefore = ended();
    ask();
    // The words can appear before the response is over. Without the second wait, its end could be
    // taken for that of the next question.
    return Until([&] { return log.find(answer, before) != log.npos; }) &&
           Until([&] { return ended() > endedBefore; });
  }
  bool Answers(const std::string& sentence, const std::string& answer) {
    const auto write = [&] {
      Type("Sentence", sentence);
      devices->keyboard.Press(engine::Key::Enter);
      // The key stays down while frames run, so that the press is noticed before the release.
      world.Frames();
      devices->keyboard.Release(engine::Key::Enter);
    };
    return AnswersTo(write, answer);
  }
  static float SparkFrom(const Vector3& place) {
    return engine::Distance(Scenes::FindObject("Spark")->GetTransform().Position(), place);
  }
};

TEST_F(AssistantTest, LooksAroundShowsTheWayBuildsAndSeatsThePlayer) {
  const engine::SceneObject& body = PlayerAvatar::Current->Avatar()->Owner();
  // A copy, so that the check below can tell whether the name on the body has changed since.
  const std::string name = PlayerAvatar::Current->Avatar()->playerName;
  EXPECT_TRUE(Answers("Follow player " + name, "Following"))
      << "though it hasn't looked around yet";
  ASSERT_TRUE(Answers("Find objects around", "A sofa by the fire."));
  EXPECT_EQ(body.name, name) << "though the assistant has seen him as @" << name;
  EXPECT_TRUE(Answers("Get scene description", "A roof terrace"));
  EXPECT_TRUE(Answers("Go to destination Drinks", "Follow me to Drinks!"));
  // The place of the drinks; the spark has to arrive there itself, saying so is not enough.
  EXPECT_TRUE(world.Until([] { return SparkFrom({3.2f, 0, -2}) < 0.1f; }));
  EXPECT_TRUE(Answers("Build Ball", "Done."));
  EXPECT_TRUE(IsSeen("Ball"));
  EXPECT_TRUE(Answers("Follow player by name @" + name, "Following"));
  // Following only has to bring it near the player, hence the wider limit.
  EXPECT_TRUE(world.Until([&] { return SparkFrom(body.GetTransform().Position()) < 1.5f; }));
  EXPECT_TRUE(Answers("Interact with object Sofa", "Interacted"));
  EXPECT_TRUE(body.Get<player::SittingBehaviour>()->IsSitting());
}

TEST_F(AssistantTest, AnswersWhatItOffersToAskInThePersonsLanguage) {
  // For each language the replies to AskWho, AskAround and AskWave, in this order. at() throws for
  // a language without a row, so a new one needs its row here. What comes after the open bracket
  // isn't compared.
  const std::map<std::string, std::array<const char*, 3>> answers{
      {"en", {"Nobody else is here.", "Drinks (", "Done."}},
      {"de", {"Sonst ist niemand hier.", "Getränke (", "Erledigt."}},
      {"es", {"No hay nadie más.", "Bebidas (", "Hecho."}},
      {"ru", {"Больше здесь никого нет.", "Напитки (", "Готово."}},
      {"tr", {"Burada başka kimse yok.", "İçecekler (", "Tamam."}},
      {"bg", {"Тук няма никой друг.", "Напитки (", "Готово."}}};
  for (const auto& locale : engine::Locales::All()) {
    engine::Locales::Select(locale);
    world.Frames();
    const auto& [who, around, wave] = answers.at(locale.code);
    EXPECT_TRUE(AnswersTo([&] { Press("AskWho"); }, who)) << locale.name;
    EXPECT_TRUE(AnswersTo([&] { Press("AskAround"); }, around)) << locale.name;
    EXPECT_TRUE(AnswersTo([&] { Press("AskWave"); }, wave)) << locale.name;
  }
}

TEST_F(AssistantTest, QuestionsInQuickSuccessionAreAllAnsweredAndNothingMovesMeanwhile) {
  // One corner of each control is enough to notice a shift.
  const auto places = [] {
    std::vector<Vector3> corners;
    for (const char* name : {"AskWho", "AskAround", "AskWave", "Sentence", "OpenService"}) {
      const auto& control = Scenes::FindObject(name)->GetTransform();
      corners.push_back(dynamic_cast<const engine::RectTransform&>(control).WorldCorners()[0]);
    }
    return corners;
  };
  const std::string& log = Scenes::FindObject("Conversation")->Get<engine::Label>()->text;
  const auto before = places();
  // Pressed without waiting for replies, unlike in AnswersTo().
  for (const char* question : {"AskWho", "AskAround", "AskWave"}) Press(question);
  // Stops at the first shift or at the reply to the last question, whichever comes first; the next
  // check tells which it was.
  EXPECT_TRUE(Until([&] { return places() != before || log.find("Done.") != log.npos; }));
  EXPECT_EQ(places(), before);
  // By the time the last reply is there, the two earlier ones must be there as well.
  EXPECT_THAT(log, testing::AllOf(testing::HasSubstr("Nobody else"), testing::HasSubstr("Drinks")));
}

TEST_F(AssistantTest, ThePlayerSignsInToTheServiceAndConnectsAgain) {
  Click("OpenService");
  world.Frames();
  // The connection made in SetUp() has to go first, so that the one at the end is new.
  Click("DisconnectAssistant");
  ASSERT_TRUE(Until([] { return IsSeen("ConnectAssistant"); }));
  Type("ServiceEmail", kEmail);
  Type("ServicePassword", kPassword);
  Click("ServiceSignIn");
  ASSERT_TRUE(Until([] { return IsSeen("Bots"); }));
  EXPECT_EQ(Scenes::FindObject("Bots")->Get<engine::Dropdown>()->options.at(0), "Guide (guide...)");
  world.Frames();
  Click("ConnectAssistant");
  ASSERT_TRUE(Until([] { return IsSeen("DisconnectAssistant"); }));
  Close("Service");
  world.Frames();
  // A reply shows that the new connection carries questions, which the button alone wouldn't.
  EXPECT_TRUE(Answers("Evaluate 6 * 7", "42"));
}

}  // namespace
}  // namespace zevrin::app
