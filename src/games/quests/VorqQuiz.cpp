/*
 * Turns the answers to the quiz's requests into what the player sees. The handlers are hooked up
 * while the manager is enabled. A question fills the answer buttons and leaves its index for the
 * answer request; the verdict then marks the chosen button, blocks further answers and starts a
 * routine that fetches the second question or opens a pop-up. The answers about keys are all
 * reduced to a count, which decides between events, marks and the chest. The hover component works
 * apart from this, on the looks of the same kind of button.
 */
#include "games/quests/VorqQuiz.h"

#include "engine/text/Format.h"
#include "engine/text/Pattern.h"
#include "engine/ui/CanvasGroup.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::games::quests {

using namespace engine;

namespace {

constexpr std::size_t kAllKeys = 5;
constexpr double kVerdictSeconds = 2;
// Doubles as state: ShowVerdict() compares the label with it, and any other text there counts as
// the first question.
constexpr std::string_view kSecondQuestion = "Question 2 of 2";

// The requests, as the log calls them.
constexpr std::string_view kQuestion = "question request";
constexpr std::string_view kAnswer = "answer request";
constexpr std::string_view kKeys = "question open get keys";
constexpr std::string_view kKeyCount = "question open get ui keys";
constexpr std::string_view kChest = "question open chest";
constexpr std::string_view kTasks = "question open get tasks";

template <class... T>
void Log(std::string_view format, const T&... values) {
  LogInfo("[VorqRequestsManager] " + Format(format, values...));
}

// Each run of digits is one number: "1, 2;15" gives 1, 2 and 15. A run that ParseNumber() can't
// turn into an int is left out.
std::vector<int> ExtractNumbersFromString(const std::string& text) {
  std::vector<int> numbers;
  for (const auto& match : Pattern(R"(\d+)").Each(text)) {
    if (const auto number = ParseNumber<int>(match[0])) numbers.push_back(*number);
  }
  return numbers;
}

/// How many keys the backend lists, which is logged. None if it says that there aren't any yet.
std::optional<std::size_t> CountKeys(const Vorq& answer, std::string_view reader,
                                     std::string_view ifNone = "") {
  // Only this message gives nullopt. An empty list under another message gives 0, which callers
  // can tell apart from it.
  if (answer.message == "no keys collected") {
    Log("{0} /api/v1/vorq-quest/open success with message: {1}{2}", reader, answer.message, ifNone);
    return std::nullopt;
  }
  Log("{0} /api/v1/vorq-quest/open success with keys: {1}", reader, answer.keys);
  // Repeated numbers count each time: "3, 3" makes two.
  return ExtractNumbersFromString(answer.keys).size();
}

void SetAlpha(const Ref<SceneObject>& object, float alpha) {
  Ref(object->Get<CanvasGroup>())->alpha = alpha;
}

}  // namespace

// The name is a template argument, so each request gets a handler of its own that still fits the
// event's signature and can be named again for removal.
template <const std::string_view& what>
void VorqRequestsManager::LogFailed(WebResult result, const std::string& error) {
  Log("On Error VORQ {0} with result{1} and error {2}", what, ToText(result), error);
}

void VorqRequestsManager::WhenEnabled() {
  Listen(true);
  if (!_answersParent) return;
  const auto labels = _answersParent->Owner().GetAllDownwards<Label>(Seen::All);
  // The order found here is the slot number: label 0 shows answers._1 and belongs to
  // right_answer_index 1. A second label inside a button would shift the slots after it. Assigning
  // replaces the list, so enabling again doesn't lengthen it.
  answerLabels_.assign(labels.begin(), labels.end());
}

// Adding and removing share this one list, so that a handler hooked up on enabling can't be
// forgotten on disabling.
void VorqRequestsManager::Listen(bool listens) {
  using Self = VorqRequestsManager;
  const auto listen = [&](auto& event, auto method) {
    listens ? event.Add(this, method) : event.Remove(this, method);
  };
  const auto follow = [&](const auto& request, auto onSuccess, auto onError) {
    if (!request) return;
    listen(request->onSuccess, onSuccess);
    listen(request->onError, onError);
  };
  // This request spells its events with a capital letter, so follow() can't take it.
  if (_getQuestionVorqQuestApiRequest) {
    listen(_getQuestionVorqQuestApiRequest->OnSuccess, &Self::ShowQuestion);
    listen(_getQuestionVorqQuestApiRequest->OnError, &Self::LogFailed<kQuestion>);
  }
  follow(_postAnswerVorqQuestApiRequest, &Self::ShowVerdict, &Self::LogFailed<kAnswer>);
  follow(_postOpenVorqQuestApiRequestForQuestionsGettingKeysQuantity, &Self::DecideOnQuestions,
         &Self::LogFailed<kKeys>);
  if (const auto window = Window()) {
    follow(window->PostOpenVorqQuestApiRequestForGettingKeysQuantity, &Self::ShowKeyCount,
           &Self::LogFailed<kKeyCount>);
  }
  follow(_postOpenVorqQuestApiRequestForChest, &Self::OpenChest, &Self::LogFailed<kChest>);
  follow(_postOpenVorqQuestApiRequestForTasksList, &Self::ShowTasks, &Self::LogFailed<kTasks>);
}

Ref<VorqMarkersAndObjectsHolder> VorqRequestsManager::Window() const {
  return _vorqUiHolderWeb ? _vorqUiHolderWeb : _vorqUiHolderApp;
}

void VorqRequestsManager::SendCorrectPostOpenVorqQuestApiRequestForGettingKeysQuantity() {
  Window()->PostOpenVorqQuestApiRequestForGettingKeysQuantity->Send();
}

// Has to run after the question has come, as the index is that of the last one shown, and 0 before
// that.
void VorqRequestsManager::SetUpAnswerParametrs() {
  _postAnswerVorqQuestApiRequest->SetQuestionIndex(questionIndex_);
  _postAnswerVorqQuestApiRequest->SetRavenId(_ravenId);
}

void VorqRequestsManager::DecideOnQuestions(const VorqResponse& response) {
  StopRoutines();  // what still comes of the last pass would spoil the next one
  // A routine that was just stopped can no longer enable the request at its end, so it is done
  // here.
  _postAnswerVorqQuestApiRequest->SetEnabled(true);
  auto& request = *_postOpenVorqQuestApiRequestForQuestionsGettingKeysQuantity;
  const auto keys =
      CountKeys(response.data, "OnSuccessOpenKeysResponse", " OnNoKeysCollected Invoke");
  if (!keys) return request.OnNoKeysCollected.Raise();
  // An exact match: any other count, 0 included, goes on to OnReadyToAskQuestions.
  if (keys == kAllKeys) {
    Log("OnSuccessOpenKeysResponse AllKeysCollected Invoke");
    return request.AllKeysCollected.Raise();
  }
  Log("OnSuccessOpenKeysResponse OnReadyToAskQuestions Invoke");
  request.OnReadyToAskQuestions.Raise();
}

void VorqRequestsManager::ShowKeyCount(const VorqResponse& response) {
  const std::size_t keys = CountKeys(response.data, "OnSuccessOpenUIKeysResponse").value_or(0);
  const auto window = Window();
  window->KeysAmountText->SetText(ToText(keys));
  // Below five keys both objects stay as they are; nothing here switches back from the chest to
  // the raven.
  if (keys != kAllKeys) return;
  window->TaskRavenUiObject->SetActive(false);
  window->TaskChestUiObject->SetActive(true);
}

void VorqRequestsManager::OpenChest(const VorqResponse& response) {
  // The chest opens whatever the count is, which only decides the event that follows.
  _chestAnimator->SetTrigger("ToOpen");
  auto& request = *_postOpenVorqQuestApiRequestForChest;
  const auto keys =
      CountKeys(response.data, "OnSuccessOpenChestResponse", " OnNoKeysCollected Invoke");
  if (!keys) return request.OnNoKeysCollected.Raise();
  if (keys == kAllKeys) {
    LogInfo("[VorqRequestsManager]OnSuccessOpenChestResponse AllKeysCollected Invoke");
    return request.AllKeysCollected.Raise();
  }
  Log("OnSuccessOpenChestResponse OnReadyToAskQuestions Invoke");
  request.OnReadyToAskQuestions.Raise();
  const auto& marks = _needAllKeysObject->DoneMark;
  // Marks go by count and not by the keys' own numbers: "2, 5" switches on marks 0 and 1. The
  // smaller size is the limit, as the scene may list fewer marks than there are keys.
  for (std::size_t i = 0; i < std::min(*keys, marks.size()); ++i) {
    Log("i = {0} DoneMark[i].name {1}", i, marks[i]->name);
    marks[i]->SetActive(true);
  }
}

void VorqRequestsManager::ShowTasks(const VorqResponse& response) {
  const std::size_t keys = CountKeys(response.data, "OnSuccessOpenTasksResponse").value_or(0);
  // A count above five is ignored as a whole, since the loop needs a mark and a task for each key,
  // and at() throws where the scene lists too few.
  if (keys > kAllKeys) return;
  for (std::size_t i = 0; i < keys; ++i) {
    _tasksObject->DoneMark.at(i)->SetActive(true);
    SetAlpha(_tasksObject->Tasks.at(i), 0.5f);
  }
  if (keys == kAllKeys) SetAlpha(_tasksObject->ChestTask, 1);
}

void VorqRequestsManager::ShowQuestion(const VorqResponseForAnswers& response) {
  // AskSecondQuestion() compares this count from before and after its request to learn whether a
  // question came.
  ++questionsShown_;
  _postAnswerVorqQuestApiRequest->SetEnabled(true);
  // The request doesn't raise OnSuccess for an empty list, so there is a first entry.
  const auto& [index, question, answers] = response.data.at(0);
  Log("/api/v1/vorq-quest success with question_index: {0}", index);
  questionIndex_ = index;
  _textQuestion->text = question;

  const std::array texts{answers._1, answers._2, answers._3, answers._4};
  for (std::size_t slot = 0; slot < texts.size(); ++slot) Log("_{0} {1}", slot + 1, texts[slot]);
  for (std::size_t slot = 0; slot < texts.size(); ++slot) {
    // With two answers, slots 2 and 3 are hidden, button and all. Their labels keep the old text
    // until a later question fills them.
    AnswerButton(slot).SetActive(!texts[slot].empty());
    if (texts[slot].empty()) {
      const char* tag = slot < 2 ? "GetQuestionVorqQuestApiRequest" : "VorqRequestsManager";
      LogInfo(Format("[{0}] answers._{1} is null", tag, slot + 1));
    } else {
      answerLabels_[slot]->text = texts[slot];
    }
  }
}

void VorqRequestsManager::ShowVerdict(const VorqResponse& response) {
  const auto& [result, message, keys] = response.data;
  const bool isRight = message != "wrong answer";
  // "error" with "wrong answer" is a verdict, "error" with any other message is a failure. Without
  // "error", only an answer with both texts empty fails; "success" with no message counts as
  // right. A failure returns before the request is disabled, so the player can answer again.
  if (result == "error" ? isRight : (result + message).empty()) {  // that is no verdict
    session::Outcome outcome;
    if (result == "error") outcome.Overrule(session::Outcome::Refused, message);
    return session::ShowFailedChange(outcome, ui::AppConstants::Error);
  }
  const int chosen = _postAnswerVorqQuestApiRequest->right_answer_index;
  Log("/api/v1/vorq-quest/answer success with message: {0} _questionIndex = {1}, _ravenId = {2}, "
      "right_answer_index = {3}",
      message, questionIndex_, _ravenId, chosen);
  // The index counts from 1 and slots from 0: answer 3 is slot 2. An index of 0 would wrap around
  // and make at() throw.
  const SceneObject& button = AnswerButton(chosen - 1);
  const Ref marks = button.Get<VorqMarkersAndObjectsHolder>();
  const Ref image = button.Get<Image>();

  (isRight ? OnRightAnswer : OnWrongAnswer).Raise();
  (isRight ? marks->CorrectMarker : marks->IncorrectMarker)->SetActive(true);
  // This colour and the marker stay until ReturnImageToDefaultState() takes them off.
  image->color = isRight ? _correctColor : _wrongColor;
  Log(isRight ? "OnRightAnswer invoke" : "OnWrongAnswer invoke");

  _postAnswerVorqQuestApiRequest->SetEnabled(false);  // no answer counts until the next question
  // Only a right first answer leads on. A wrong one ends the pass at either question, and a right
  // second one earns the key.
  if (isRight && _numberQuestionText->text != kSecondQuestion) {
    StartRoutine(AskSecondQuestion());
  } else {
    StartRoutine(ShowPopUp(isRight ? _collectKeyObject : _errorObject));
  }
}

// The list holds labels, so the button is reached as the label's parent.
SceneObject& VorqRequestsManager::AnswerButton(std::size_t slot) const {
  return Ref(answerLabels_.at(slot)->GetTransform().Parent())->Owner();
}

Routine VorqRequestsManager::AskSecondQuestion() {
  co_await Delay(kVerdictSeconds);
  // The scene gives the buttons their first looks whenever they come.
  _answersParent->Owner().SetActive(false);
  _answersParent->Owner().SetActive(true);
  // Taken before sending, so that the answer raises the count above it however soon it comes.
  const int shown = questionsShown_;
  _getQuestionVorqQuestApiRequest->Send();
  while (_getQuestionVorqQuestApiRequest->IsBusy()) co_await NextFrame();
  // If it hasn't come, the first one still stands there, and can be answered again.
  if (questionsShown_ > shown) _numberQuestionText->text = kSecondQuestion;
  // ShowQuestion() has done this if a question came. Without one, the player could otherwise send
  // no answer any more.
  _postAnswerVorqQuestApiRequest->SetEnabled(true);
}

// The pop-up is taken by value because the routine runs on after its caller has returned.
Routine VorqRequestsManager::ShowPopUp(Ref<SceneObject> popUp) {
  co_await Delay(kVerdictSeconds);
  popUp->SetActive(true);
  _rootObject->SetActive(false);
  _postAnswerVorqQuestApiRequest->SetEnabled(true);
}

// Looks at direct children only and appends, so a second call would list them twice. A child may
// be in one list and not in the other, so positions in the two needn't match.
void HoverAnswerPoint::GetAllChildren() {
  for (const Transform* child : _answerParentObject->Children()) {
    if (auto* image = child->Owner().Get<Image>()) _imageList.emplace_back(image);
    if (auto* button = child->Owner().Get<Button>()) _buttonList.emplace_back(button);
  }
}

void HoverAnswerPoint::SetUpAllListeners() {
  for (const auto& button : _buttonList) {
    // The method is named by a string, so renaming it means changing this text too. The button's
    // own object is passed along as the item to change.
    button->OnClick.Wired().push_back({this, "ChangeImageToHoverState", Ref(&button->Owner())});
  }
}

void HoverAnswerPoint::ChangeImageToHoverState(Ref<SceneObject> item) {
  Ref(item->Get<Image>())->sprite = _hoverSprite;
}

void HoverAnswerPoint::ReturnImageToDefaultState() {
  // Walks a copy, so the loop holds even if switching a marker leads to a change of the list. Each
  // image needs a holder with both markers beside it.
  for (const auto& image : std::vector(_imageList)) {
    image->sprite = _defaultSprite;
    image->color = _normalColor;
    const Ref marks = image->Owner().Get<VorqMarkersAndObjectsHolder>();
    marks->CorrectMarker->SetActive(false);
    marks->IncorrectMarker->SetActive(false);
  }
}

}  // namespace zevrin::games::quests
