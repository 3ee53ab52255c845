/*
 * Checks that an OrderedMap keeps its order through overwriting, erasing and adding during a walk,
 * and that copies are independent.
 */
#include "engine/core/OrderedMap.h"

#include <gmock/gmock.h>

#include <string>

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::Pair;

TEST(OrderedMap, KeepsTheOrderOfAddingAndBearsChangesWhileItIsWalked) {
  OrderedMap<std::string, int> map{{"c", 1}, {"a", 2}, {"b", 3}};
  map["a"] = 20;
  for (const auto& [key, value] : map) {
    // The walk stands on "a" here, so "c" may go.
    if (value == 20) map.erase("c");
    // "b" is the last entry at this point; the walk still goes on to the new "d".
    if (key == "b") map["d"] = 4;
  }
  EXPECT_THAT(map, ElementsAre(Pair("a", 20), Pair("b", 3), Pair("d", 4)));
  const auto copy = map;
  map.EraseIf([](const auto& entry) { return entry.second != 3; });
  EXPECT_THAT(map, ElementsAre(Pair("b", 3)));
  EXPECT_EQ(copy.at("d"), 4) << "a copy has entries of its own";
}

}  // namespace
}  // namespace engine
