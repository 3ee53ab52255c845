/*
 * Runs the burger game: a click sends an ingredient to its place if its number is up, and the
 * landing, not the click, moves the count on and checks for the end.
 */
#include "world/props/Burger.h"

#include "engine/core/Console.h"
#include "player/interaction/InteractiveObject.h"
#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;
using player::interaction::InteractiveObject;

void CookingPoint::EnterCookingGame() {
  SetClose(true);
  if (playerModel) playerModel->SetActive(false);
}

void CookingPoint::ExitCookingGame() {
  SetClose(false);
  Ref(Owner().Get<InteractiveObject>())->SetCanBeUsed(false);
  cylinderBarrel->SetActive(false);
  if (playerModel) playerModel->SetActive(true);
  OnExitCookingGame.Raise();
}

void CookingPoint::CheckExitGame() {
  // The count starts at 0, so the ingredients are 0 to 5 and the sixth landing makes it 6.
  if (CurrentIngredientNumber == kIngredients) ExitCookingGame();
}

void BurgerIngredient::OnPointerClick(const PointerEvent&) {
  LogInfo(Owner().name + " Game Object Clicked!");
  MoveToDefault();
}

void BurgerIngredient::MoveToDefault() {
  const Transform& place = Ref->GetTransform();
  if (isJumping_ || Same(GetTransform().Position(), place.Position())) return;
  if (IngredientNumber != cookingPoint->CurrentIngredientNumber) return;
  // The count stays the same during the jump, so without this flag a second call would start the
  // jump again.
  isJumping_ = true;
  if (auto* collider = Owner().Get<Collider>()) collider->SetEnabled(false);
  // The ingredient may be gone before it lands.
  const auto land = [self = engine::Ref(this)] {
    if (self) self->CompletePosition();
  };
  TurnTo(GetTransform(), place.Rotation(), 1);
  Tween::Jump(GetTransform(), place.Position(), 0.3f, 1, {.whenDone = land});
}

void BurgerIngredient::CompletePosition() {
  isJumping_ = false;
  cookingPoint->AddNumber();
  cookingPoint->CheckExitGame();
}

}  // namespace zevrin::world::props
