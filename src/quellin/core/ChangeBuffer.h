#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "quellin/core/EntityMap.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/wire/MessageSerializer.h"

namespace quellin::core {

/// One batch of outgoing changes: an update for each entity, and commands and inputs in their
/// order. Owns them all. What waits to be sent is such a batch, and what one packet carried.
class ChangeBuffer {
 public:
  using Updates = EntityMap<Rented<OutgoingEntityUpdate>>;

  Updates updates;
  std::vector<wire::SerializedEntityMessage> commands;
  std::vector<wire::SerializedEntityMessage> inputs;

  bool HasMessages() const { return !commands.empty() || !inputs.empty(); }
  void ReprioritizeChanges(int priority);

  bool HasChangesForEntity(const Entity& entity) const { return updates.Contains(entity); }
  void ClearAllChangesForEntity(const Entity& entity) { updates.Remove(entity); }

  /// Whether the component is changed or removed.
  bool HasComponentChangesForEntity(const Entity& entity, std::uint32_t componentType) const;
  /// Forgets changes of the component; it stays removed if it was.
  void ClearComponentChangesForEntity(const Entity& entity, std::uint32_t componentType);

  /// Puts clones of the entity's changes into the target, as long as there are some among them that
  /// must arrive in order and have not been acknowledged.
  void MergeIfOrderedComponents(const Entity& entity, DeltaComponents& target,
                                const IComponentInfo& componentInfo) const;

  void Clear();
  std::string ToString() const;
};

}  // namespace quellin::core
