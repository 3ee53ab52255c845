#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/PointerEvent.h"
#include "world/OneForTheRun.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

/// One move of a chess puzzle. Each switches off the one before it and activates the next.
class ChessController : public engine::Component {
 public:
  engine::Ref<engine::Transform> figure;
  engine::Ref<engine::Transform> Xfigure;  // that it takes, if any
  engine::Ref<engine::Transform> endPoint;
  engine::Ref<engine::SceneObject> nextTrigger, stepToTrigger;
  engine::Event<> onEnd;

  void Move();
  void ScaleFigureBigger();
  void ScaleFigureReturn();
  void DisableCollider();
};
BOOST_DESCRIBE_STRUCT(ChessController, (),
                      (figure, Xfigure, endPoint, nextTrigger, stepToTrigger, onEnd, Move,
                       ScaleFigureBigger, ScaleFigureReturn, DisableCollider))

/// The end of the puzzle: its children, the pieces, fly into a heap and make way for a platform.
class ChessCollapse : public engine::Component {
 public:
  engine::Ref<engine::Transform> center, platform, platformPawn;
  engine::Ref<engine::SceneObject> quadBoard, letters;

  void Collapse() { StartRoutine(Fly()); }

 private:
  engine::Routine Fly();
  void RaisePlatform();
};
BOOST_DESCRIBE_STRUCT(ChessCollapse, (),
                      (center, platform, platformPawn, quadBoard, letters, Collapse))

/// Where a burger is put together from six ingredients, once in a visit.
class CookingPoint : public CloseUp {
 public:
  static constexpr int kIngredients = 6;

  CookingPoint() : CloseUp("Character Models") {}

  int CurrentIngredientNumber = 0;
  engine::Event<> OnExitCookingGame;
  engine::Ref<engine::SceneObject> cylinderBarrel;  // goes at the end

  void EnterCookingGame();
  void ExitCookingGame();
  void AddNumber() { ++CurrentIngredientNumber; }
  void CheckExitGame();
};
BOOST_DESCRIBE_STRUCT(CookingPoint, (CloseUp),
                      (OnExitCookingGame, cylinderBarrel, EnterCookingGame, ExitCookingGame,
                       AddNumber, CheckExitGame))

/// Jumps onto the burger when it is clicked in its turn.
class BurgerIngredient : public engine::Component, public engine::ClickHandler {
 public:
  engine::Ref<engine::SceneObject> Ref;  // its place there
  engine::Ref<CookingPoint> cookingPoint;
  int IngredientNumber = 0;

  void OnPointerClick(const engine::PointerEvent&) override;
  void MoveToDefault();

 private:
  void CompletePosition();

  bool isJumping_ = false;
};
BOOST_DESCRIBE_STRUCT(BurgerIngredient, (), (Ref, cookingPoint, IngredientNumber, MoveToDefault))

/// Counts points across scenes, and shows an end screen at the tenth.
class GameManager : public OneForTheRun<GameManager> {
 public:
  engine::Ref<engine::Label> textScore;
  engine::Ref<engine::Image> barScore;
  engine::Ref<engine::SceneObject> endScreen;

  int GlobalScore() const { return globalScore_; }
  void SetGlobalScore(int score);
  void AddScore() { SetGlobalScore(globalScore_ + 1); }

 private:
  int globalScore_ = 0;
};
BOOST_DESCRIBE_STRUCT(GameManager, (), (textScore, barScore, endScreen, AddScore))

}  // namespace zevrin::world::props
