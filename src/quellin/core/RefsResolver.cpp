/*
 * Finds the updates that must wait because something they refer to, directly or through others, is
 * neither known nor in the batch. Add() collects entities and references; Resolve() marks the
 * direct referrers and then spreads the mark from each held back entity to those that refer to it.
 */
#include "quellin/core/RefsResolver.h"

namespace quellin::core {

void GetEntityRefs(const DeltaComponents& components, std::vector<Entity>& refs) {
  for (const ComponentChange& change : components.Updates().SortedValues()) {
    if (change.data->HasRefFields()) change.data->GetEntityRefs(refs);
  }
}

void RefsResolver::Clear() {
  batch_.Clear();
  references_.clear();
  heldBack_.Clear();
}

void RefsResolver::Add(const IncomingEntityUpdate& update) {
  batch_.Add(update.GetEntity());
  refs_.clear();
  GetEntityRefs(update.components, refs_);
  for (const Entity& ref : refs_) {
    if (ref.IsValid()) references_.push_back({ref, update.GetEntity()});
  }
}

void RefsResolver::Resolve(const IEntityRegistry& knownEntities) {
  if (references_.empty()) return;
  std::ranges::sort(references_, {}, &Reference::to);
  for (const auto& [to, from] : references_) {
    if (!batch_.Contains(to) && !knownEntities.EntityExists(to)) heldBack_.Add(from);
  }
  // Who refers to one that is held back and not yet known must wait with it.
  for (std::size_t i = 0; i < heldBack_.Count(); ++i) {
    // The set grows while the loop walks it, hence the index and the copy. If C refers to
    // something unknown, B to C and A to B, it starts with C, gains B, then A.
    const Entity entity = heldBack_.begin()[i].entity;
    if (knownEntities.EntityExists(entity)) continue;
    const auto referrers = std::ranges::equal_range(references_, entity, {}, &Reference::to);
    for (const auto& reference : referrers) heldBack_.Add(reference.from);
  }
}

}  // namespace quellin::core
