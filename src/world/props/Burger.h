#pragma once
#include "engine/ui/PointerEvent.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::props {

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

}  // namespace zevrin::world::props
