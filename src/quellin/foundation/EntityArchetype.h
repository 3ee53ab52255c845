#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <vector>

namespace quellin {

/// What an entity sends to those who see it from a distance.
struct EntityArchetypeLOD {
  std::uint32_t level = 0;
  float distance = 0;                                           // from which it holds
  std::map<std::uint32_t, std::uint32_t> componentReplacement;  // coarser types for component types
  std::vector<std::uint32_t> componentsExcluded;

  bool IsExcludedComponentType(std::uint32_t componentType) const;
  std::optional<std::uint32_t> SpecializedComponentType(std::uint32_t baseComponentType) const;
};

struct EntityArchetype {
  std::vector<EntityArchetypeLOD> lods;  // nearest first

  /// None when even the nearest level begins farther away.
  const EntityArchetypeLOD* LODForDistance(double distance) const;
};

}  // namespace quellin
