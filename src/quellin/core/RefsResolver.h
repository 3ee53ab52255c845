#pragma once
#include <vector>

#include "quellin/core/EntityMap.h"
#include "quellin/core/IEntityRegistry.h"
#include "quellin/foundation/EntityUpdates.h"

namespace quellin::core {

/// Decides which of the updates that wait can be applied now: those that refer only to entities
/// that are known, or that come in the same batch and can be applied themselves.
///
/// Each pass: Clear(), Add() every update of every channel, Resolve().
class RefsResolver {
 public:
  void Clear();
  void Add(const IncomingEntityUpdate& update);
  void Resolve(const IEntityRegistry& knownEntities);

  /// False also for entities that are not in the batch.
  bool IsResolvable(const Entity& entity) const {
    return batch_.Contains(entity) && !heldBack_.Contains(entity);
  }

 private:
  struct Reference {
    Entity to, from;
  };

  EntitySet batch_;
  std::vector<Reference> references_;
  EntitySet heldBack_;
  std::vector<Entity> refs_;  // scratch
};

/// Adds the entities that the changed components refer to; invalid ones may be among them.
void GetEntityRefs(const DeltaComponents& components, std::vector<Entity>& refs);

}  // namespace quellin::core
