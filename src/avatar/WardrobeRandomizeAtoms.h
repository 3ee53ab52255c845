#pragma once
#include <vector>

#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// What may be drawn for a choice: a number below `value`, with a chance from 0 to 1 that the
/// choice changes at all.
struct ValueChance {
  int value = 0;
  float chance = 0;
};
BOOST_DESCRIBE_STRUCT(ValueChance, (), (value, chance))

/// Dresses the avatar at random.
class WardrobeRandomizeAtoms : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SharedInt>> atomsList;
  std::vector<ValueChance> randomMaxValues;  // in the same order; without one, nothing is drawn

  void RandomizeValues();
};
BOOST_DESCRIBE_STRUCT(WardrobeRandomizeAtoms, (), (atomsList, randomMaxValues, RandomizeValues))

}  // namespace zevrin::avatar
