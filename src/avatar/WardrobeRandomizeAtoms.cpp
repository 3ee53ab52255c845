/*
 * Rolls for each choice whether it changes and, if so, draws its new number; the shorter list
 * limits how many are handled.
 */
#include "avatar/WardrobeRandomizeAtoms.h"

#include "engine/core/Console.h"
#include "engine/math/Random.h"

namespace zevrin::avatar {

using namespace engine;

void WardrobeRandomizeAtoms::RandomizeValues() {
  const std::size_t count = std::min(atomsList.size(), randomMaxValues.size());
  for (std::size_t i = 0; i < count; ++i) {
    const float drawn = Random::Value();
    LogInfo("Randomize " + ToText(i) + " : " + ToText(drawn), this);
    const auto& [most, chance] = randomMaxValues[i];
    // With a chance of 0.25, a roll of 0.6 keeps the choice and 0.1 changes it.
    if (drawn > chance) continue;
    SharedInt& atom = *atomsList[i];
    const int value = Random::Range(0, std::max(most, 0));
    LogInfo(atom.name + " set to : " + ToText(value), this);
    atom.Set(value);
  }
}

}  // namespace zevrin::avatar
