#include "world/props/GameManager.h"

#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;

void GameManager::SetGlobalScore(int score) {
  constexpr int kGoal = 10;
  globalScore_ = score;
  textScore->text = std::to_string(score);
  Tween::Value<float>(*barScore, barScore->FillAmount(), static_cast<float>(score) / kGoal, 1,
                      [bar = barScore](float share) { bar->SetFillAmount(share); });
  if (score == kGoal) endScreen->SetActive(true);
}

}  // namespace zevrin::world::props
