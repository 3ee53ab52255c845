/*
 * Runs a catching game in timed rounds: trash and fish sink down the screen, and a net moved by
 * keys or buttons catches them for or against the score. BeginRound resets the round and starts a
 * routine that releases the pieces one after another; EachFrame then counts time, reads input,
 * moves the net and sinks the pieces. A caught piece is hidden and brought back by a second
 * routine. Both routines belong to the manager, so stopping its routines at the start or end of a
 * round keeps old ones from interfering.
 */
#include "games/quests/CleanOcean.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/platform/Screen.h"
#include "engine/scene/FindInScenes.h"
#include "engine/text/Format.h"
#include "engine/ui/EventTrigger.h"

namespace zevrin::games::quests {

using namespace engine;
using Game = CleanOceanGameManager;

// What a catch brings, so that trash and fish can share Sink and Catch; negative points take from
// the score.
struct CleanOceanGameManager::Kind {
  int points;
  const char* message;
  NameHash caughtState;
};

namespace {

constexpr float kWarningSeconds = 5;

void SetBool(const Ref<Animator>& animator, NameHash name, bool value) {
  if (animator) animator->SetBool(name, value);
}

/// Whether one of two keys has gone down or up in this frame; none if neither.
std::optional<bool> Stroke(const Keyboard& keys, Key one, Key other) {
  // When one key goes down in the frame the other comes up, the press wins.
  if (keys.WasPressed(one) || keys.WasPressed(other)) return true;
  if (keys.WasReleased(one) || keys.WasReleased(other)) return false;
  return std::nullopt;
}

}  // namespace

template <void (Game::*setMove)(bool)>
void CleanOceanGameManager::MoveWhileHeld(const Ref<Button>& button) {
  if (!button) return;
  auto* trigger = button->Owner().Get<EventTrigger>();
  if (!trigger) trigger = &button->Owner().Add<EventTrigger>();
  trigger->OnDown.Add(this, &Game::SetMove<setMove, true>);
  trigger->OnUp.Add(this, &Game::SetMove<setMove, false>);
}

void CleanOceanGameManager::WhenStarted() {
  // These three are only reported when missing, as later uses check them. The start, end and
  // restart buttons are used unchecked and have to be assigned.
  if (!gameEndAnimator) LogError("gameEndAnimator ist nicht zugewiesen!", this);
  if (!buttonAnimator) LogError("buttonAnimator ist nicht zugewiesen!", this);
  if (!gameInterface) LogError("gameInterface ist nicht zugewiesen!", this);
  gameStartButton->OnClick.Add(this, &Game::StartGame);
  endGameButton->OnClick.Add(this, &Game::EndGame);
  restartGameButton->OnClick.Add(this, &Game::RestartGame);
  for (const auto& button : {leftButton, leftButtonMobile})
    MoveWhileHeld<&Game::SetMoveLeft>(button);
  for (const auto& button : {rightButton, rightButtonMobile})
    MoveWhileHeld<&Game::SetMoveRight>(button);
  speed_ = initialSpeed;
  for (const auto& piece : Pieces()) ResetObjectPosition(piece);
}

std::vector<Ref<SceneObject>> CleanOceanGameManager::Pieces() const {
  // A new list, trash before fish, which is also the order of release.
  auto pieces = trashObjects;
  pieces.insert(pieces.end(), fishObjects.begin(), fishObjects.end());
  return pieces;
}

void CleanOceanGameManager::StartGame() {
  timeSlider->maxValue = gameTime;
  speed_ = initialSpeed;
  BeginRound();
}

void CleanOceanGameManager::RestartGame() {
  if (buttonAnimator) {
    LogInfo("Aktiviere Trigger 'EndGame'");
    buttonAnimator->SetTrigger("EndGame");
  }
  BeginRound();
  restartGameButton->Owner().SetActive(true);
  // The closing message of EndGame has no timer of its own, so it has to be cleared here.
  ClearMessage();
  if (gameInterface) gameInterface->SetActive(false);
}

void CleanOceanGameManager::BeginRound() {
  isGameActive_ = true;
  elapsedTime_ = 0;
  SetScore(0);
  gameStartButton->Owner().SetActive(false);
  endGameButton->Owner().SetActive(true);
  timeSlider->SetValue(gameTime);
  SetBool(gameEndAnimator, "isGameEnding", false);
  SetBool(timeAnimator, "TimeRunningOut", false);
  // A release still running from the last round would otherwise go on beside the new one.
  StopRoutines();
  StartRoutine(ReleasePieces());
}

void CleanOceanGameManager::EndGame() {
  // A second call, or one before any round, does nothing.
  if (!std::exchange(isGameActive_, false)) return;
  StopRoutines();                          // they would bring pieces back
  isMovingLeft_ = isMovingRight_ = false;  // nobody hears a key come up from now on
  if (gameEndAnimator) {
    LogInfo("Setze Bool 'isGameEnding' auf true");
    gameEndAnimator->SetBool("isGameEnding", true);
  }
  SetMessage("Spiel beendet!");
  endGameButton->Owner().SetActive(true);
  restartGameButton->Owner().SetActive(true);
  timeSlider->SetValue(0);
  SetBool(timeAnimator, "TimeRunningOut", false);
  for (const auto& piece : Pieces()) {
    if (piece) piece->SetActive(false);
  }
  if (gameInterface) gameInterface->SetActive(false);
}

Routine CleanOceanGameManager::ReleasePieces() {
  // The routine runs over many frames, so it works through its own copy of the list. With 0.5 to 2
  // s after each piece, ten pieces take 5 to 20 s.
  const auto pieces = Pieces();
  for (const auto& piece : pieces) {
    if (piece) piece->SetActive(true);
    ResetObjectPosition(piece);
    co_await Delay(Random::Range(0.5f, 2.0f));
  }
}

void CleanOceanGameManager::EachFrame() {
  if (!isGameActive_) return;
  const auto seconds = static_cast<float>(Clock::Delta());
  CountDown(seconds);
  ReadKeys();
  MoveNet(seconds);
  // Once time is up the pieces no longer sink, so nothing can be caught in that frame.
  if (elapsedTime_ >= gameTime) return OnGameFinish.Raise();

  static constexpr Kind kTrash{1, "Trash collected!", "TrashCaught"};
  static constexpr Kind kFish{-1, "Oh no, it`s a fish!", "FishCaught"};
  for (const auto& piece : trashObjects) Sink(piece, kTrash, seconds);
  for (const auto& piece : fishObjects) Sink(piece, kFish, seconds);
}

void CleanOceanGameManager::CountDown(float seconds) {
  elapsedTime_ += seconds;
  timeSlider->SetValue(gameTime - elapsedTime_);
  // In a round of 60 s the pieces speed up from 40 s on, until maxSpeed is reached.
  if (elapsedTime_ >= gameTime * 2 / 3) {
    speed_ = std::min(speed_ + speedIncreaseFactor * seconds, maxSpeed);
  }
  if (gameTime - elapsedTime_ > kWarningSeconds) return;
  SetBool(timeAnimator, "TimeRunningOut", true);
  // Called in every frame of the last seconds, which keeps putting off the clearing, so the
  // warning stays.
  ShowMessage("Zeit läuft ab!");
}

void CleanOceanGameManager::ReadKeys() {
  const auto* keys = Input::Current<Keyboard>();
  // Without a keyboard the buttons on the screen still work.
  if (!keys) return;
  if (const auto down = Stroke(*keys, Key::LeftArrow, Key::A)) SetMoveLeft(*down);
  if (const auto down = Stroke(*keys, Key::RightArrow, Key::D)) SetMoveRight(*down);
}

void CleanOceanGameManager::SetMoveLeft(bool moves) {
  isMovingLeft_ = moves;
  LogInfo("SetMoveLeft: " + ToText(moves));
}

void CleanOceanGameManager::SetMoveRight(bool moves) {
  isMovingRight_ = moves;
  LogInfo("SetMoveRight: " + ToText(moves));
}

void CleanOceanGameManager::MoveNet(float seconds) {
  // Both directions held cancel each other out, just like neither.
  if (isMovingLeft_ == isMovingRight_) return;
  const float way = (isMovingLeft_ ? -netMoveSpeed : netMoveSpeed) * seconds;
  Vector2 place = fishingNet->AnchoredPosition();
  // Stops exactly at a limit: with the right one at 300, a net at 298 that would move 5 ends at
  // 300.
  place.x = std::max(netLimitLeft, std::min(place.x + way, netLimitRight));
  fishingNet->SetAnchoredPosition(place);
}

void CleanOceanGameManager::Sink(const Ref<SceneObject>& piece, const Kind& kind, float seconds) {
  if (!piece) return;
  Transform& place = piece->GetTransform();
  place.Move(place.Up() * (-speed_ * seconds));
  // The lower edge is half the screen height below zero: at a height of 1080, a piece below -540
  // starts again at the top.
  if (place.Position().y < static_cast<float>(-Screen::Height() / 2)) ResetObjectPosition(piece);

  const auto* body = piece->Get<Collider2D>();
  const auto* net = fishingNet->Owner().Get<Collider2D>();
  if (body && net && body->IsTouching(*net)) Catch(*piece, kind);
}

void CleanOceanGameManager::Catch(SceneObject& piece, const Kind& kind) {
  ShowMessage(kind.message);
  if (auto* animator = piece.Get<Animator>()) animator->Play(kind.caughtState);
  SetScore(score_ + kind.points);
  if (catchAnimator) catchAnimator->SetTrigger("CatchNet");
  piece.SetActive(false);
  // Started on the manager, since the piece itself has just been deactivated.
  StartRoutine(BringBack(&piece));
}

// Holds its own reference, because it outlives the call to Catch; the piece may be gone after the
// wait and is checked again.
Routine CleanOceanGameManager::BringBack(Ref<SceneObject> piece) {
  co_await Delay(0.5);
  // Moved before it is shown, so that it does not reappear in the net and get caught again.
  ResetObjectPosition(piece);
  if (piece) piece->SetActive(true);
}

void CleanOceanGameManager::ResetObjectPosition(Ref<SceneObject> piece) {
  if (!piece || !spawnArea) return;
  const auto [lowerLeft, upperLeft, upperRight, lowerRight] = spawnArea->WorldCorners();
  Vector3 place = piece->GetTransform().Position();
  // Opposite corners give the ranges: left to right for x, bottom to top for y. The depth stays as
  // it was.
  place.x = Random::Range(lowerLeft.x, upperRight.x);
  place.y = Random::Range(lowerRight.y, upperLeft.y);
  piece->GetTransform().SetPosition(place);
  LogInfo(Format("{0} gespawned bei X: {1}, Y: {2}", piece->name, place.x, place.y));
}

void CleanOceanGameManager::SetScore(int score) {
  // Can fall below zero: a fish caught first makes it -1.
  score_ = score;
  for (const auto& counter : {catchCounterText, catchCounterTextInWorld}) {
    if (counter) counter->text = "Points collected: " + ToText(score);
  }
}

void CleanOceanGameManager::ShowMessage(const std::string& text) {
  SetMessage(text);
  // Clears two seconds after the latest message. SetMessage has cancelled the earlier call, so a
  // text shown at 0 s and replaced at 1.5 s leaves the new one until 3.5 s.
  CallLater(&Game::ClearMessage, 2);
}

void CleanOceanGameManager::SetMessage(const std::string& text) {
  CancelCalls(&Game::ClearMessage);
  messageText->text = text;
}

void BottomTriggerHandler::WhenTriggerEntered(Ref<Collider2D> other) {
  SceneObject& piece = other->Owner();
  if (piece.tag != "Trash" && piece.tag != "Fish") return;
  if (auto* game = FindInScenes<Game>()) game->ResetObjectPosition(&piece);
}

}  // namespace zevrin::games::quests
