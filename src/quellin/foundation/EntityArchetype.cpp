/*
 * Looks up which level of detail applies at a distance and what that level leaves out or replaces.
 */
#include "quellin/foundation/EntityArchetype.h"

#include <algorithm>
#include <ranges>

namespace quellin {

bool EntityArchetypeLOD::IsExcludedComponentType(std::uint32_t componentType) const {
  return std::ranges::find(componentsExcluded, componentType) != componentsExcluded.end();
}

std::optional<std::uint32_t> EntityArchetypeLOD::SpecializedComponentType(
    std::uint32_t baseComponentType) const {
  const auto found = componentReplacement.find(baseComponentType);
  if (found == componentReplacement.end()) return {};
  return found->second;
}

const EntityArchetypeLOD* EntityArchetype::LODForDistance(double distance) const {
  // Goes from the farthest level inward and takes the first that has begun: with levels from 0, 20
  // and 50, a distance of 30 gives the one from 20. This relies on lods being sorted. The pointer
  // leads into lods and is valid until that vector changes.
  for (const auto& lod : std::views::reverse(lods)) {
    if (lod.distance <= distance) return &lod;
  }
  return nullptr;
}

}  // namespace quellin
