/*
 * Keeps the score in one manager, the first: a later one switches its object off, lends its signs
 * where the first has none left, and passes points on to it.
 */
#include "world/props/GameManager.h"

#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;

constexpr int kGoal = 10;

void GameManager::WhenCreated() {
  if (!Instance) return OneForTheRun::WhenCreated();
  Owner().SetActive(false);
  const auto lend = [](const auto& sign, auto& first) {
    if (!first) first = sign;
  };
  lend(textScore, Instance->textScore);
  lend(barScore, Instance->barScore);
  lend(endScreen, Instance->endScreen);
  if (Instance->textScore && Instance->barScore) Instance->Show();
}

void GameManager::SetGlobalScore(int score) {
  if (&First() != this) return First().SetGlobalScore(score);
  globalScore_ = score;
  Show();
  // Only at exactly 10, so higher scores don't activate it again.
  if (score == kGoal) endScreen->SetActive(true);
}

void GameManager::Show() const {
  textScore->text = std::to_string(globalScore_);
  // A score of 3 fills the bar to 0.3.
  Tween::Value<float>(*barScore, barScore->FillAmount(), static_cast<float>(globalScore_) / kGoal,
                      1, [bar = barScore](float share) { bar->SetFillAmount(share); });
}

}  // namespace zevrin::world::props
