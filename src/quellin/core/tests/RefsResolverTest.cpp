#include "quellin/core/RefsResolver.h"

#include <gmock/gmock.h>

#include "quellin/core/tests/Journal.h"

namespace quellin::core {
namespace {

using testing::ElementsAre;

/// The entities of a batch, each with the one that it refers to, that can be applied.
std::vector<std::uint32_t> Resolvable(
    const std::vector<std::pair<std::uint32_t, std::uint32_t>>& batch,
    const std::vector<std::uint32_t>& known = {}) {
  Journal registry;
  for (const std::uint32_t index : known) registry.entities[{index}];
  RefsResolver resolver;
  for (const auto& [index, reference] : batch) {
    IncomingEntityUpdate update;
    update.meta.entityId = {index};
    update.components.UpdateComponent(ComponentChange(Carrier::New({reference}, 1)));
    resolver.Add(update);
  }
  resolver.Resolve(registry);
  std::vector<std::uint32_t> resolvable;
  for (const auto& [index, reference] : batch) {
    if (resolver.IsResolvable({index})) resolvable.push_back(index);
  }
  return resolvable;
}

TEST(RefsResolver, HoldsBackWhoeverReliesOnTheUnknown) {
  EXPECT_THAT(Resolvable({{5, 0}, {6, 5}, {7, 8}, {8, 7}}), ElementsAre(5, 6, 7, 8));
  EXPECT_THAT(Resolvable({{5, 6}, {6, 9}, {7, 0}}), ElementsAre(7));
  EXPECT_THAT(Resolvable({{5, 6}, {6, 9}, {7, 0}}, {9}), ElementsAre(5, 6, 7));
  // 5 must wait, but it is known: whoever refers to it need not.
  EXPECT_THAT(Resolvable({{4, 5}, {5, 6}, {6, 9}}, {5}), ElementsAre(4));
}

TEST(RefsResolver, BearsVeryLongChains) {
  std::vector<std::pair<std::uint32_t, std::uint32_t>> chain;
  for (std::uint32_t index = 1; index < 0x8000; ++index) chain.emplace_back(index, index + 1);
  EXPECT_THAT(Resolvable(chain), ElementsAre());
  chain.back().second = 0;
  EXPECT_EQ(Resolvable(chain).size(), chain.size());
}

}  // namespace
}  // namespace quellin::core
