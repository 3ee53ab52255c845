/*
 * Checks that a Values list may be changed while it is looped over. Loops run from the newest
 * value to the oldest, leave out values removed before their turn and do not visit those added
 * meanwhile. A table of changes drives one test; the others nest loops and remove by key.
 */
#include <gmock/gmock.h>

#include "quellin/foundation/Values.h"

namespace quellin {
namespace {

using testing::ElementsAre;

struct Case {
  const char* name;
  // In the case Nothing, 0 matches no value, so its empty change is not called, which would throw.
  int when;  // the change comes while this value is the current one
  std::function<void(Values<int>&)> change;
  std::vector<int> seen;
};

class ValuesTest : public testing::TestWithParam<Case> {};

TEST_P(ValuesTest, LoopsBearChanges) {
  Values<int> values(3);
  for (const int value : {1, 2, 3}) values.Add(value);
  std::vector<int> seen;
  for (const int value : values) {
    seen.push_back(value);
    if (value == GetParam().when) GetParam().change(values);
  }
  EXPECT_EQ(seen, GetParam().seen);
}

INSTANTIATE_TEST_SUITE_P(
    All, ValuesTest,
    testing::Values(Case{"Nothing", 0, {}, {3, 2, 1}},
                    Case{"RemoveCurrent", 3, [](auto& values) { values.Remove(3); }, {3, 2, 1}},
                    Case{"RemoveNext", 3, [](auto& values) { values.Remove(2); }, {3, 1}},
                    Case{"RemoveLastOne", 3, [](auto& values) { values.Remove(1); }, {3, 2}},
                    Case{"RemoveSeen", 2, [](auto& values) { values.Remove(3); }, {3, 2, 1}},
                    Case{"Clear", 3, [](auto& values) { values.Clear(); }, {3}},
                    Case{"AddManyAndRemove",
                         3,
                         [](auto& values) {
                           // Adds 96 values in the middle of the loop. None of them is visited,
                           // and the removal after them still counts.
                           for (int value = 4; value < 100; ++value) values.Add(value);
                           values.Remove(2);
                         },
                         {3, 1}}),
    [](const auto& info) { return info.param.name; });

TEST(Values, LoopsMayNest) {
  Values<int> values;
  for (const int value : {1, 2, 3}) values.Add(value);
  std::vector<int> seen;
  for (const int outer : values) {
    for (const int inner : values) {
      seen.push_back(10 * outer + inner);
      // Comes right after 32, with the inner loop standing on the value that goes. The inner loop
      // goes on to 31, the outer one skips 2, and the last round gives 13 and 11.
      if (seen.size() == 2) values.Remove(2);
    }
  }
  EXPECT_THAT(seen, ElementsAre(33, 32, 31, 13, 11));
}

TEST(KeyedValues, RemovesTheFirstWithAKey) {
  KeyedValues<int, char> values(2);
  values.Add(1, 'a');
  values.Add(2, 'b');
  values.Add(1, 'c');
  // Takes 'a', the earlier of the two values with key 1, and leaves 'c'. The unknown key 5 changes
  // nothing, and the loop from the newest gives "cb".
  values.Remove(1);
  values.Remove(5);
  std::string seen;
  for (const auto& [key, value] : values) seen += value;
  EXPECT_EQ(seen, "cb");
}

}  // namespace
}  // namespace quellin
