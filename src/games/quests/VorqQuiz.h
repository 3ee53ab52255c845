#pragma once
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "games/quests/VorqRequests.h"

// A quest: ravens ask two questions each and give a key for the right answers. Five keys open the
// chest.

namespace zevrin::games::quests {

/// Names what the quiz switches on one answer button or in one window. Each uses a few of these.
class VorqMarkersAndObjectsHolder : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> CorrectMarker, IncorrectMarker;
  std::vector<engine::Ref<engine::SceneObject>> DoneMark;  // one for each key
  std::vector<engine::Ref<engine::SceneObject>> Tasks;     // likewise, with a canvas group
  engine::Ref<engine::SceneObject> ChestTask;              // with a canvas group
  engine::Ref<engine::InputField> KeysAmountText;
  engine::Ref<engine::SceneObject> TaskRavenUiObject, TaskChestUiObject;
  engine::Ref<PostOpenVorqQuestApiRequest> PostOpenVorqQuestApiRequestForGettingKeysQuantity;
};
BOOST_DESCRIBE_STRUCT(VorqMarkersAndObjectsHolder, (),
                      (CorrectMarker, IncorrectMarker, DoneMark, Tasks, ChestTask, KeysAmountText,
                       TaskRavenUiObject, TaskChestUiObject,
                       PostOpenVorqQuestApiRequestForGettingKeysQuantity))

/// Shows what the quiz's requests bring; the scene sends them. An answer button has an image and a
/// holder, and its label as a child. It calls SetRightAnswerIndex() of the answer request, then
/// SetUpAnswerParametrs(), then the request's Send().
class VorqRequestsManager : public engine::Component {
 public:
  engine::Ref<GetQuestionVorqQuestApiRequest> _getQuestionVorqQuestApiRequest;
  engine::Ref<PostAnswerVorqQuestApiRequest> _postAnswerVorqQuestApiRequest;
  engine::Ref<PostOpenVorqQuestApiRequest>
      _postOpenVorqQuestApiRequestForQuestionsGettingKeysQuantity;
  engine::Ref<PostOpenVorqQuestApiRequest> _postOpenVorqQuestApiRequestForChest;
  engine::Ref<PostOpenVorqQuestApiRequest> _postOpenVorqQuestApiRequestForTasksList;
  /// The window that counts the keys: the first of the two that is set.
  engine::Ref<VorqMarkersAndObjectsHolder> _vorqUiHolderWeb, _vorqUiHolderApp;
  engine::Ref<engine::SceneObject> _rootObject;        // the window with the question
  engine::Ref<engine::SceneObject> _errorObject;       // takes its place after a wrong answer
  engine::Ref<engine::SceneObject> _collectKeyObject;  // and after the second right one
  engine::Ref<VorqMarkersAndObjectsHolder> _needAllKeysObject;  // at the chest
  engine::Ref<VorqMarkersAndObjectsHolder> _tasksObject;
  engine::Ref<engine::Animator> _chestAnimator;
  /// Also tells which question it is: the scene sets it back for a new pass.
  engine::Ref<engine::Label> _numberQuestionText;
  engine::Ref<engine::Label> _textQuestion;
  engine::Ref<engine::Transform> _answersParent;  // of the four buttons
  int _ravenId = 0;
  engine::Color _correctColor{0.359f, 0.737f, 0.196f, 1};
  engine::Color _wrongColor{0.972f, 0.379f, 0.196f, 1};
  engine::Event<> OnRightAnswer, OnWrongAnswer;

  void SendCorrectPostOpenVorqQuestApiRequestForGettingKeysQuantity();
  void SetUpAnswerParametrs();
  void CloseChest() { _chestAnimator->SetTrigger("ToClose"); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { Listen(false); }

 private:
  void Listen(bool listens);
  template <const std::string_view& what>
  void LogFailed(engine::WebResult result, const std::string& error);
  engine::Ref<VorqMarkersAndObjectsHolder> Window() const;

  void DecideOnQuestions(const VorqResponse& response);
  void ShowKeyCount(const VorqResponse& response);
  void OpenChest(const VorqResponse& response);
  void ShowTasks(const VorqResponse& response);

  void ShowQuestion(const VorqResponseForAnswers& response);
  void ShowVerdict(const VorqResponse& response);
  engine::SceneObject& AnswerButton(std::size_t slot) const;
  engine::Routine AskSecondQuestion();
  engine::Routine ShowPopUp(engine::Ref<engine::SceneObject> popUp);

  std::vector<engine::Ref<engine::Label>> answerLabels_;
  int questionIndex_ = 0;
  int questionsShown_ = 0;
};
BOOST_DESCRIBE_STRUCT(VorqRequestsManager, (),
                      (_getQuestionVorqQuestApiRequest, _postAnswerVorqQuestApiRequest,
                       _postOpenVorqQuestApiRequestForQuestionsGettingKeysQuantity,
                       _postOpenVorqQuestApiRequestForChest,
                       _postOpenVorqQuestApiRequestForTasksList, _vorqUiHolderWeb, _vorqUiHolderApp,
                       _rootObject, _errorObject, _collectKeyObject, _needAllKeysObject,
                       _tasksObject, _chestAnimator, _numberQuestionText, _textQuestion,
                       _answersParent, _ravenId, _correctColor, _wrongColor, OnRightAnswer,
                       OnWrongAnswer, SendCorrectPostOpenVorqQuestApiRequestForGettingKeysQuantity,
                       SetUpAnswerParametrs, CloseChest))

/// The looks of the answer buttons: the one that is clicked stands out.
class HoverAnswerPoint : public engine::Component {
 public:
  engine::Ref<engine::Transform> _answerParentObject;
  std::vector<engine::Ref<engine::Image>> _imageList;
  std::vector<engine::Ref<engine::Button>> _buttonList;
  engine::Ref<engine::Texture> _defaultSprite, _hoverSprite;
  engine::Color _normalColor{0.22f, 0.22f, 0.455f, 1};

  /// Adds the parent's children to the two lists.
  void GetAllChildren();
  void SetUpAllListeners();
  void ChangeImageToHoverState(engine::Ref<engine::SceneObject> item);
  /// Takes the marks for right and wrong away, too.
  void ReturnImageToDefaultState();
};
BOOST_DESCRIBE_STRUCT(HoverAnswerPoint, (),
                      (_answerParentObject, _imageList, _buttonList, _defaultSprite, _hoverSprite,
                       _normalColor, GetAllChildren, SetUpAllListeners, ChangeImageToHoverState,
                       ReturnImageToDefaultState))

}  // namespace zevrin::games::quests
