#pragma once
#include <vector>

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/Collider2D.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

namespace zevrin::games::quests {

/// A game on a canvas: trash and fish sink, and the player moves a net below them, by buttons or
/// keys. Trash in the net is a point, a fish costs one. Net and pieces have a Collider2D.
class CleanOceanGameManager : public engine::Component {
 public:
  engine::Ref<engine::Button> gameStartButton, endGameButton, restartGameButton;
  engine::Ref<engine::Slider> timeSlider;
  engine::Ref<engine::Label> catchCounterText, catchCounterTextInWorld;
  engine::Ref<engine::Label> messageText;
  engine::Ref<engine::Animator> timeAnimator;
  engine::Ref<engine::Button> leftButton, rightButton, leftButtonMobile, rightButtonMobile;  // held
  std::vector<engine::Ref<engine::SceneObject>> trashObjects, fishObjects;
  engine::Ref<engine::SceneObject> gameInterface;  // goes when a game ends or starts over
  engine::Ref<engine::RectTransform> spawnArea, fishingNet;
  engine::Ref<engine::Animator> catchAnimator, gameEndAnimator, buttonAnimator;
  float gameTime = 30;       // seconds
  float netMoveSpeed = 200;  // units of the canvas a second
  float netLimitLeft = -5, netLimitRight = 5;
  float initialSpeed = 50, maxSpeed = 200;  // of sinking, a second
  float speedIncreaseFactor = 1.5f;         // what it gains each second of the last third
  /// The time is up: in each frame, until the scene ends the game.
  engine::Event<> OnGameFinish;

  void StartGame();
  void EndGame();
  /// The pieces keep the speed that they have gained.
  void RestartGame();

  void SetMoveLeft(bool moves);
  void SetMoveRight(bool moves);
  /// To anywhere in the spawn area.
  void ResetObjectPosition(engine::Ref<engine::SceneObject> piece);
  /// For two seconds.
  void ShowMessage(const std::string& text);
  void ClearMessage() { SetMessage(""); }

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  struct Kind;

  template <void (CleanOceanGameManager::*setMove)(bool)>
  void MoveWhileHeld(const engine::Ref<engine::Button>& button);
  template <void (CleanOceanGameManager::*setMove)(bool), bool moves>
  void SetMove() {
    (this->*setMove)(moves);
  }

  std::vector<engine::Ref<engine::SceneObject>> Pieces() const;
  void BeginRound();
  engine::Routine ReleasePieces();
  void CountDown(float seconds);
  void ReadKeys();
  void MoveNet(float seconds);
  void Sink(const engine::Ref<engine::SceneObject>& piece, const Kind& kind, float seconds);
  void Catch(engine::SceneObject& piece, const Kind& kind);
  engine::Routine BringBack(engine::Ref<engine::SceneObject> piece);
  void SetScore(int score);
  void SetMessage(const std::string& text);

  int score_ = 0;
  float elapsedTime_ = 0;
  float speed_ = 0;  // of all pieces
  bool isGameActive_ = false;
  bool isMovingLeft_ = false, isMovingRight_ = false;
};
BOOST_DESCRIBE_STRUCT(CleanOceanGameManager, (),
                      (gameStartButton, endGameButton, restartGameButton, timeSlider,
                       catchCounterText, catchCounterTextInWorld, messageText, timeAnimator,
                       leftButton, rightButton, leftButtonMobile, rightButtonMobile, trashObjects,
                       fishObjects, gameInterface, spawnArea, fishingNet, catchAnimator,
                       gameEndAnimator, buttonAnimator, gameTime, netMoveSpeed, netLimitLeft,
                       netLimitRight, initialSpeed, maxSpeed, speedIncreaseFactor, OnGameFinish,
                       StartGame, EndGame, RestartGame, SetMoveLeft, SetMoveRight,
                       ResetObjectPosition, ShowMessage, ClearMessage))

/// The bottom of the sea, beside a trigger: sends what is tagged "Trash" or "Fish" up again.
class BottomTriggerHandler : public engine::Component, public engine::Trigger2DListener {
 public:
  void WhenTriggerEntered(engine::Ref<engine::Collider2D> other) override;
};

}  // namespace zevrin::games::quests
