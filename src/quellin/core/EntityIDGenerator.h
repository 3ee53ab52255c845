#pragma once
#include <deque>
#include <optional>
#include <vector>

#include "quellin/foundation/Entity.h"

namespace quellin::core {

/// Hands out the ids of new entities, from the first index to the last, and after that those that
/// were given back, with a new version. To give back what was not handed out throws.
class EntityIDGenerator {
 public:
  EntityIDGenerator(std::uint32_t startID, std::uint32_t endID, bool isAbsolute);

  /// None when all are in use.
  std::optional<Entity> GetEntity();
  void ReleaseEntity(const Entity& entity);

  /// Forgets everything handed out.
  void Reset();

 private:
  const std::uint32_t startID_;
  const std::uint32_t endID_;
  const bool isAbsolute_;
  std::uint32_t runningID_;  // never used yet, like those above it
  std::deque<Entity> reusableIDs_;
  std::vector<bool> isReusable_;  // by index, from the first one
};

}  // namespace quellin::core
