/*
 * Does the same random operations on an EntityMap and a std::map and compares each answer, then
 * walks the whole map at the end. The fixed seed makes a failure repeatable.
 */
#include "quellin/core/EntityMap.h"

#include <gmock/gmock.h>

#include <map>
#include <random>

namespace quellin::core {
namespace {

TEST(EntityMap, HoldsWhatAStandardMapHolds) {
  std::mt19937 random(7);
  EntityMap<int> map;
  std::map<Entity, int> expected;
  for (int i = 0; i < 200000; ++i) {
    // Indices are 1, 65, 129 and so on up to 31937, alike in their low six bits. With two versions
    // each there are at most 1000 keys, so hits and misses both happen often.
    const auto index = static_cast<std::uint32_t>(random() % 500 * 64 + 1);
    const Entity entity{index, static_cast<std::uint8_t>(random() % 2)};
    const int* const found = map.Find(entity);
    // -1 can stand for "not found" because stored values are loop counters and never negative.
    ASSERT_EQ(found ? *found : -1, expected.contains(entity) ? expected[entity] : -1);
    switch (random() % 8) {
      case 0:
      case 1:
      case 2:
        ASSERT_EQ(map.Add(entity, i), expected.emplace(entity, i).second);
        break;
      case 3:
        map[entity] = expected[entity] = i;
        break;
      default:
        ASSERT_EQ(map.Remove(entity), expected.erase(entity) == 1);
    }
    if (i % 10000 == 0) {
      // Values tell the round in which they were stored, so this drops what is older than a random
      // age below 1000 rounds.
      const int limit = i - static_cast<int>(random() % 1000);
      map.RemoveIf([&](const auto& entry) { return entry.value < limit; });
      std::erase_if(expected, [&](const auto& entry) { return entry.second < limit; });
    }
    if (i % 50000 == 0) {
      map.Clear();
      expected.clear();
    }
  }
  std::map<Entity, int> walked;
  for (const auto& [entity, value] : map) walked[entity] = value;
  EXPECT_EQ(walked, expected);
}

}  // namespace
}  // namespace quellin::core
