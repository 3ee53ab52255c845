/*
 * Shows a random choice of coins by hiding them all and then switching on the drawn ones.
 */
#include "commerce/coins/CoinList.h"

#include "engine/text/Format.h"

namespace zevrin::commerce::coins {

namespace {

void SetShown(const CoinList& coins, bool shown) {
  for (const auto& coin : coins) {
    if (coin) coin->Owner().SetActive(shown);
  }
}

}  // namespace

void HideCoins(const CoinList& coins) {
  SetShown(coins, false);
}

void ShowRandomCoins(const CoinList& coins, int count, const std::string& name) {
  HideCoins(coins);
  // The draw works on a copy of the list. Asking for 5 out of 3 draws nothing and logs "5 > 3".
  if (const auto drawn = SelectRandomElements(coins, count)) return SetShown(*drawn, true);
  engine::LogError(
      engine::Format("[{0}] targetCount > CoinsList.Count! {1} > {2}", name, count, coins.size()));
}

}  // namespace zevrin::commerce::coins
