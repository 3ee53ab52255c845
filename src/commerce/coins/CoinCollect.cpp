/*
 * Collecting switches the coin off and then raises its event; a holder that listens answers with a
 * reward of 1, shown as "+1".
 */
#include "commerce/coins/CoinCollect.h"

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::commerce::coins {

void CoinCollect::Collect() {
  if (!IsEnabled()) return;
  SetEnabled(false);
  // Set before the event, so that listeners already see the coin as collected.
  _wasCollected = true;
  onCollected.Raise(this);
}

void CoinCollect::ShowReward(int amount) {
  auto* animator = Owner().Get<engine::Animator>();
  if (!animator) return;
  animator->Play("Collect");
  if (valueText) valueText->text = '+' + std::to_string(amount);
}

void CoinHolder::OnCoinCollected(CoinCollect* coin) {
  engine::LogWarning(logTag_ + Owner().name + " OnCoinCollected.", this);
  OnReward(coin, 1);
}

}  // namespace zevrin::commerce::coins
