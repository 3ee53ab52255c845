#pragma once
#include <optional>
#include <vector>

#include "commerce/coins/CoinCollect.h"
#include "engine/core/Console.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"

// What the managers of coins do alike.

namespace zevrin::commerce::coins {

using CoinList = std::vector<engine::Ref<CoinCollect>>;

/// So many different ones, as they were drawn. None, with an error line, when there are too few.
template <class T>
std::optional<std::vector<T>> SelectRandomElements(std::vector<T> pool, int count) {
  if (std::ssize(pool) < count) {
    engine::LogError("N is larger than the number of elements in the list.");
    return std::nullopt;
  }
  std::vector<T> drawn;
  while (std::ssize(drawn) < count) {
    const auto next = pool.begin() + engine::Random::Range(0, static_cast<int>(pool.size()));
    drawn.push_back(std::move(*next));
    pool.erase(next);
  }
  return drawn;
}

void HideCoins(const CoinList& coins);
/// Hides all but so many; when there aren't as many, all, and complains in that name.
void ShowRandomCoins(const CoinList& coins, int count, const std::string& name);

/// Has `listener` told once of each coin that is collected, however often this is called.
template <class Listener>
void ListenToCoins(const CoinList& coins, Listener& listener, const engine::Component& manager) {
  for (const auto& coin : coins) {
    if (!coin) {
      engine::LogError("[CollectableCoins] null coin in the list of " + manager.Owner().name,
                       &manager);
      continue;
    }
    coin->onCollected.Remove(&listener, &Listener::OnCoinCollected);
    coin->onCollected.Add(&listener, &Listener::OnCoinCollected);
  }
}

}  // namespace zevrin::commerce::coins
