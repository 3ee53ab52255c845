/*
 * Plays the chess puzzle, the burger game and the score. Chess moves form a chain in which a
 * landing figure activates the next trigger, and the collapse clears the board at the end. Burger
 * ingredients share the counter in their CookingPoint: it says whose turn it is, and each landing
 * raises it until the game closes.
 */
#include "world/props/Puzzles.h"

#include "engine/core/Console.h"
#include "engine/math/Random.h"
#include "player/interaction/InteractiveObject.h"
#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;
using player::interaction::InteractiveObject;

void ChessController::Move() {
  constexpr double kSeconds = 4;
  if (stepToTrigger) Ref(stepToTrigger->Get<InteractiveObject>())->SetEnabled(false);
  const auto land = [self = Ref(this)] {
    // The event comes before the next trigger is activated, and self is checked again because a
    // listener may have destroyed it.
    if (self) self->onEnd.Raise();
    if (self && self->nextTrigger) self->nextTrigger->SetActive(true);
  };
  Tween::Jump(*figure, endPoint->Position(), 3, kSeconds, {.whenDone = land});
  if (!Xfigure) return;
  // The taken piece shrinks to a tenth during the same 4 seconds and is then destroyed.
  Tween::LocalScale(*Xfigure, Vector3::one * 0.1f, kSeconds,
                    {.whenDone = [taken = Xfigure] { Destroy(&taken->Owner()); }});
}

void ChessController::ScaleFigureBigger() {
  Tween::LocalScale(*figure, Vector3::one * 1.5f, 1);
}

void ChessController::ScaleFigureReturn() {
  Tween::LocalScale(*figure, Vector3::one, 1);
}

void ChessController::DisableCollider() {
  // What is switched off is the InteractiveObject, not a collider.
  Ref(Owner().Get<InteractiveObject>())->SetEnabled(false);
}

Routine ChessCollapse::Fly() {
  constexpr double kSeconds = 5;
  co_await Delay(4);
  // With no pieces left it stops here, and the board and letters stay.
  if (GetTransform().Children().empty()) co_return;
  quadBoard->SetActive(false);
  letters->SetActive(false);
  for (Transform* piece : GetTransform().Children()) {
    const Vector3 angles = Vector3{Random::Value(), Random::Value(), Random::Value()} * 360;
    Tween::LocalAngles(*piece, angles, kSeconds);
    Tween::Jump(*piece, center->Position(), 3, kSeconds);
  }
  // The wait is as long as the flight, so the platform comes up once the pieces have landed.
  Tween::Wait(*this, kSeconds, [this] { RaisePlatform(); });
}

void ChessCollapse::RaisePlatform() {
  for (const Transform* piece : GetTransform().Children()) Destroy(&piece->Owner(), 1);
  RaiseLocallyTo(*platform, 0.08f, 4);
  platformPawn->Owner().SetActive(true);
  RaiseLocallyTo(*platformPawn, 0, 4);
}

void CookingPoint::EnterCookingGame() {
  SetClose(true);
  if (playerModel) playerModel->SetActive(false);
}

void CookingPoint::ExitCookingGame() {
  SetClose(false);
  // After this the point can't be used again, which keeps the game to once.
  Ref(Owner().Get<InteractiveObject>())->SetCanBeUsed(false);
  cylinderBarrel->SetActive(false);
  if (playerModel) playerModel->SetActive(true);
  OnExitCookingGame.Raise();
}

void CookingPoint::CheckExitGame() {
  // The count starts at 0, so ingredients numbered 0 to 5 each get a turn and the sixth landing
  // makes it 6.
  if (CurrentIngredientNumber == kIngredients) ExitCookingGame();
}

void BurgerIngredient::OnPointerClick(const PointerEvent&) {
  LogInfo(Owner().name + " Game Object Clicked!");
  MoveToDefault();
}

void BurgerIngredient::MoveToDefault() {
  const Transform& place = Ref->GetTransform();
  // One that is in the air or already in its place ignores the click.
  if (isJumping_ || Same(GetTransform().Position(), place.Position())) return;
  if (IngredientNumber != cookingPoint->CurrentIngredientNumber) return;
  isJumping_ = true;
  if (auto* collider = Owner().Get<Collider>()) collider->SetEnabled(false);
  // The member named Ref hides the engine's template here, so the full name is needed.
  const auto land = [self = engine::Ref(this)] {
    if (self) self->CompletePosition();
  };
  TurnTo(GetTransform(), place.Rotation(), 1);
  Tween::Jump(GetTransform(), place.Position(), 0.3f, 1, {.whenDone = land});
}

void BurgerIngredient::CompletePosition() {
  isJumping_ = false;
  // The count goes up on landing, not on the click, so the next ingredient can't start while this
  // one is in the air.
  cookingPoint->AddNumber();
  cookingPoint->CheckExitGame();
}

void GameManager::SetGlobalScore(int score) {
  constexpr int kGoal = 10;
  globalScore_ = score;
  textScore->text = std::to_string(score);
  // The bar glides for a second from its present fill to the new share: 3 points give 0.3.
  Tween::Value<float>(*barScore, barScore->FillAmount(), static_cast<float>(score) / kGoal, 1,
                      [bar = barScore](float share) { bar->SetFillAmount(share); });
  if (score == kGoal) endScreen->SetActive(true);
}

}  // namespace zevrin::world::props
