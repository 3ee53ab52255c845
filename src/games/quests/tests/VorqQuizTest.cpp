#include "games/quests/VorqQuiz.h"

#include "engine/ui/CanvasGroup.h"
#include "games/quests/QuestsTypes.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::games::quests {
namespace {

using namespace engine;
using Holder = VorqMarkersAndObjectsHolder;
using Open = PostOpenVorqQuestApiRequest;
using testing::Contains, testing::HasSubstr;

// Begins both inactive and with alpha 0, so an alpha of 0.5 or 1 found later must have been set by
// the quiz.
SceneObject* Hidden() {
  auto& object = SceneObject::Make("Hidden");
  object.Add<CanvasGroup>().alpha = 0;
  object.SetActive(false);
  return &object;
}

struct Outcomes : Component {
  std::string heard;
  void None() { heard += "none "; }
  void Some() { heard += "some "; }
  void All() { heard += "all "; }
};

struct VorqQuiz : session::SessionTest {
  VorqQuiz() {
    RegisterQuestsTypes();
    session::ZevConfig::ZevAuthorizationToken = "token";
    // The manager is off while its fields are filled, so that it is switched on only when all it
    // refers to is there.
    quiz.SetEnabled(false);
    quiz._getQuestionVorqQuestApiRequest = &question;
    quiz._postAnswerVorqQuestApiRequest = &answer;
    quiz._postOpenVorqQuestApiRequestForQuestionsGettingKeysQuantity = Followed();
    quiz._postOpenVorqQuestApiRequestForChest = Followed();
    quiz._postOpenVorqQuestApiRequestForTasksList = Followed();
    quiz._vorqUiHolderApp = Window();
    quiz._needAllKeysObject = Window();
    quiz._tasksObject = Window();
    quiz._rootObject = &SceneObject::Make("Question");
    quiz._errorObject = Hidden();
    quiz._collectKeyObject = Hidden();
    quiz._chestAnimator = &world.Add<Animator>();
    quiz._numberQuestionText = &world.Add<Label>();
    quiz._textQuestion = &world.Add<Label>();
    quiz._answersParent = &SceneObject::Make("Answers").GetTransform();
    quiz._ravenId = 3;
    for (int i = 0; i < 4; ++i) AddButton();
    quiz.SetEnabled(true);
  }

  // Each flow gets a request of its own, but all of them report to the one Outcomes, where their
  // words add up in a single string.
  Open* Followed() {
    auto& request = world.Add<Open>();
    request.OnNoKeysCollected.Add(&outcomes, &Outcomes::None);
    request.OnReadyToAskQuestions.Add(&outcomes, &Outcomes::Some);
    request.AllKeysCollected.Add(&outcomes, &Outcomes::All);
    return &request;
  }

  Holder* Window() {
    auto& window = world.Add<Holder>();
    for (int i = 0; i < 5; ++i) {
      window.DoneMark.emplace_back(Hidden());
      window.Tasks.emplace_back(Hidden());
    }
    window.ChestTask = Hidden();
    window.KeysAmountText = &world.Add<InputField>();
    window.TaskRavenUiObject = &SceneObject::Make("Ravens");
    window.TaskChestUiObject = Hidden();
    window.PostOpenVorqQuestApiRequestForGettingKeysQuantity = Followed();
    return &window;
  }

  // The first button answers to number 1, so the answer with key "2" is shown on buttons[1].
  void AddButton() {
    auto& button = SceneObject::Make("Button", quiz._answersParent.Get());
    button.Add<Image>();
    button.Add<Button>();
    auto& marks = button.Add<Holder>();
    marks.CorrectMarker = Hidden();
    marks.IncorrectMarker = Hidden();
    SceneObject::Make("Text", &button.GetTransform()).Add<Label>();
    buttons.push_back(&button);
  }

  void Ask(const std::string& questions) {
    web.Answer("GET /api/v1/vorq-quest", R"({"data": [)" + questions + "]}");
    question.Send();
    world.Frames(3);
  }
  void Choose(int number, const std::string& verdict) {
    web.Answer("POST /api/v1/vorq-quest/answer", R"({"data": {"message": ")" + verdict + "\"}}");
    // The number and the quiz's parameters are set before Send, as the body is made of them: for
    // number 2 it is right_answer_index=2&question_index=7&raven_id=3.
    answer.SetRightAnswerIndex(number);
    quiz.SetUpAnswerParametrs();
    answer.Send();
    world.Frames(3);
  }
  /// What the scene hears when each flow is told this.
  std::string OpenAll(const std::string& data) {
    web.Answer("POST /api/v1/vorq-quest/open", R"({"data": )" + data + '}');
    quiz._postOpenVorqQuestApiRequestForQuestionsGettingKeysQuantity->Send();
    quiz._postOpenVorqQuestApiRequestForChest->Send();
    quiz._postOpenVorqQuestApiRequestForTasksList->Send();
    quiz.SendCorrectPostOpenVorqQuestApiRequestForGettingKeysQuantity();
    world.Frames(3);
    // Takes the words out and leaves an empty string, so that the next call returns only its own.
    return std::exchange(outcomes.heard, "");
  }
  static auto Done(const Ref<Holder>& window) {
    return std::ranges::count_if(window->DoneMark, [](auto& mark) { return mark->IsActive(); });
  }

  const std::string kQuestion =
      R"({"question_index": 7, "question": "Who answers?", "answers": {"1": "I", "2": "You"}})";
  // These are initialised before the constructor's body runs, which already uses them through
  // Followed and AddButton.
  Outcomes& outcomes = world.Add<Outcomes>();
  GetQuestionVorqQuestApiRequest& question = world.Add<GetQuestionVorqQuestApiRequest>();
  PostAnswerVorqQuestApiRequest& answer = world.Add<PostAnswerVorqQuestApiRequest>();
  VorqRequestsManager& quiz = world.Add<VorqRequestsManager>();
  std::vector<SceneObject*> buttons;
};

TEST_F(VorqQuiz, TwoRightAnswersLeadToTheKey) {
  Ask(kQuestion);
  EXPECT_EQ(web.Requests()[0].headers.Get("Authorization"), "Bearer token");
  EXPECT_EQ(quiz._textQuestion->text, "Who answers?");
  EXPECT_EQ(buttons[1]->GetDownwards<Label>()->text, "You");
  EXPECT_FALSE(buttons[2]->IsActive() || buttons[3]->IsActive());

  Choose(2, "ok");
  EXPECT_EQ(web.Requests().back().body, "right_answer_index=2&question_index=7&raven_id=3");
  EXPECT_TRUE(buttons[1]->Get<Holder>()->CorrectMarker->IsActive());
  EXPECT_EQ(buttons[1]->Get<Image>()->color, quiz._correctColor);

  // This question has only an answer "3" and no text, yet it counts as one, and the button shown
  // is the third.
  web.Answer("GET /api/v1/vorq-quest", R"({"data": [{"answers": {"3": "Three"}}]})");
  world.Seconds(2.2);
  EXPECT_EQ(quiz._numberQuestionText->text, "Question 2 of 2");
  EXPECT_TRUE(buttons[2]->IsActive());
  Choose(3, "ok");
  // The verdict is in but the key is not shown yet: the marked answer stays in view first, and the
  // key follows within 2.1 seconds.
  EXPECT_FALSE(quiz._collectKeyObject->IsActive());
  world.Seconds(2.1);
  EXPECT_TRUE(quiz._collectKeyObject->IsActive());
  EXPECT_FALSE(quiz._rootObject->IsActive());
}

TEST_F(VorqQuiz, AVerdictMarksTheAnswerThatWasSent) {
  Ask(kQuestion);
  // While the web is paused the first answer stays under way. The second Choose changes the chosen
  // number, but its Send is refused, so the verdict belongs to number 2.
  web.paused = true;
  Choose(2, "ok");
  Choose(1, "ok");
  web.paused = false;
  world.Frames(3);
  EXPECT_EQ(Asked("/answer"), 1);
  EXPECT_TRUE(buttons[1]->Get<Holder>()->CorrectMarker->IsActive());
  EXPECT_FALSE(buttons[0]->Get<Holder>()->CorrectMarker->IsActive());
}

TEST_F(VorqQuiz, OnlyTheSecondQuestionLeadsToTheKey) {
  quiz._numberQuestionText->text = "Question 1 of 2";
  Ask(kQuestion);
  // The first question still loads, but the request for the second will fail, so the count must
  // stay at "Question 1 of 2" and the first question can be answered again.
  web.Answer("GET /api/v1/vorq-quest", 500);
  Choose(2, "ok");
  Choose(2, "ok");
  EXPECT_EQ(Asked("/answer"), 1) << "pressed twice";
  world.Seconds(2.2);
  EXPECT_EQ(quiz._numberQuestionText->text, "Question 1 of 2") << "the second hasn't come";

  web.Answer("GET /api/v1/vorq-quest", R"({"data": [)" + kQuestion + "]}");
  Choose(2, "ok");
  world.Seconds(2.2);
  // Two answers were right by now, but both to the first question. The key takes a right answer
  // after the second has come, not merely two good verdicts.
  EXPECT_FALSE(quiz._collectKeyObject->IsActive());
  EXPECT_EQ(quiz._numberQuestionText->text, "Question 2 of 2");

  Choose(1, "wrong answer");
  // A new pass begins within the pause after the wrong answer, so the error window of the old pass
  // must no longer open.
  OpenAll(R"({"keys": "1"})");  // he asks another raven at once
  world.Seconds(2.2);
  EXPECT_FALSE(quiz._errorObject->IsActive());
}

TEST_F(VorqQuiz, AWrongAnswerEndsThePassAndTheButtonsCanBeReset) {
  auto& looks = world.Add<HoverAnswerPoint>();
  looks._answerParentObject = quiz._answersParent;
  looks._hoverSprite = &Assets::Make<Texture>("Hover");
  looks.GetAllChildren();
  looks.SetUpAllListeners();
  Ask(kQuestion);
  buttons[0]->Get<Button>()->OnClick.Raise();
  EXPECT_EQ(buttons[0]->Get<Image>()->sprite, looks._hoverSprite);
  EXPECT_FALSE(buttons[1]->Get<Image>()->sprite);

  Choose(1, "wrong answer");
  EXPECT_TRUE(buttons[0]->Get<Holder>()->IncorrectMarker->IsActive());
  world.Seconds(2.1);
  EXPECT_TRUE(quiz._errorObject->IsActive());
  // Asked goes by the end of the path, so "/vorq-quest/answer" isn't counted here: no second
  // question was requested after the wrong answer.
  EXPECT_EQ(Asked("/vorq-quest"), 1);

  struct Adder : Component {  // as a scene can wire it
    HoverAnswerPoint* to = nullptr;
    void WhenDisabled() override { to->GetAllChildren(); }
  };
  // Switching this marker off calls GetAllChildren while ReturnImageToDefaultState is still at
  // work, so that method has to bear its list being gathered anew in the middle of its run.
  buttons[0]->Get<Holder>()->IncorrectMarker->Add<Adder>().to = &looks;
  looks.ReturnImageToDefaultState();
  EXPECT_FALSE(buttons[0]->Get<Holder>()->IncorrectMarker->IsActive());
  EXPECT_FALSE(buttons[0]->Get<Image>()->sprite);
  EXPECT_EQ(buttons[0]->Get<Image>()->color, looks._normalColor);
}

TEST_F(VorqQuiz, WithoutAQuestionTheWindowStaysAndCanAskAgain) {
  quiz._textQuestion->text = "Before";
  // Four ways to get no question: an empty list, a question without answers, broken JSON and a
  // server error. None may touch the text that is shown.
  Ask("");
  Ask(R"({"question": "No choice"})");
  Ask("{");
  web.Answer("GET /api/v1/vorq-quest", 500);
  question.Send();
  question.Send();
  world.Frames(3);
  // Three calls of Ask and one Send make four; the last Send came while another was under way and
  // only left a log line.
  EXPECT_EQ(Asked("/vorq-quest"), 4);
  EXPECT_EQ(quiz._textQuestion->text, "Before");
  EXPECT_THAT(world.lines.Texts(), Contains("PostDate already in progress!"));
  EXPECT_THAT(world.lines.Texts(),
              Contains(HasSubstr("question request with resultProtocolError")));
}

TEST_F(VorqQuiz, AServerThatAnswersOddlyIsNotToldOfAsOutOfReach) {
  auto& heard = world.Add<session::Heard>();
  TellToasts(heard);
  // The list holds a number where a question should be, which gives the first "toast error". The
  // good question after it gives none.
  Ask("[7]");
  Ask(kQuestion);
  // An empty verdict is neither right nor wrong and is told as "toast noanswer", while a result of
  // "error" in an otherwise good answer is a plain error.
  Choose(1, "");
  web.Answer("POST /api/v1/vorq-quest/answer",
             R"({"data": {"result": "error", "message": "The festival is over"}})");
  answer.Send();
  world.Frames(3);
  EXPECT_THAT(heard.lines, testing::ElementsAre("toast error", "toast noanswer", "toast error"));
}

TEST_F(VorqQuiz, EachWindowFollowsTheNumberOfKeys) {
  const auto window = quiz._vorqUiHolderApp;
  // Four flows send, but the scene hears the outcome from two of them, so the word appears twice.
  EXPECT_EQ(OpenAll(R"({"message": "no keys collected"})"), "none none ");
  EXPECT_EQ(window->KeysAmountText->Text(), "0");

  // The keys come as text with or without brackets and with uneven spaces. The last number is too
  // large for an int and isn't counted, which leaves 3.
  EXPECT_EQ(OpenAll(R"({"keys": "[1, 3,4, 99999999999]"})"), "some some ");
  EXPECT_EQ(window->KeysAmountText->Text(), "3");
  EXPECT_EQ(Done(quiz._needAllKeysObject), 3);
  EXPECT_EQ(Done(quiz._tasksObject), 3);
  EXPECT_EQ(quiz._tasksObject->Tasks[2]->Get<CanvasGroup>()->alpha, 0.5f);
  EXPECT_FALSE(window->TaskChestUiObject->IsActive());

  // With all five keys the chest takes the place of the ravens in the window.
  EXPECT_EQ(OpenAll(R"({"keys": "1 2 3 4 5"})"), "all all ");
  EXPECT_TRUE(window->TaskChestUiObject->IsActive());
  EXPECT_FALSE(window->TaskRavenUiObject->IsActive());
  EXPECT_EQ(quiz._tasksObject->ChestTask->Get<CanvasGroup>()->alpha, 1);

  // Once the manager is off, answers still arrive but the scene hears nothing of them.
  quiz.SetEnabled(false);
  EXPECT_EQ(OpenAll(R"({"keys": "1"})"), "");
}

}  // namespace
}  // namespace zevrin::games::quests
