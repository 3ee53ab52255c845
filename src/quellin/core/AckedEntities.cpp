/*
 * Applies what has arrived at the server to the record of known entities and of the component
 * types sent for them, then raises the signal; the query also says yes for entities that the
 * server itself told of.
 */
#include "quellin/core/AckedEntities.h"

#include <algorithm>

namespace quellin::core {

void AckedEntities::Acknowledge(const Entity& entity, const OutgoingEntityUpdate& update) {
  if (update.IsCreate()) entities_.Add(entity);
  if (update.IsDestroy()) entities_.Remove(entity);
  // Looked up after both flags are handled, so a destroyed entity has no list left to change.
  if (Known* known = entities_.Find(entity)) {
    auto& components = known->components;
    for (const ComponentChange& change : update.components.Updates().SortedValues()) {
      const std::uint32_t type = change.data->GetComponentType();
      if (std::ranges::find(components, type) == components.end()) components.push_back(type);
    }
    for (const std::uint32_t type : update.components.Destroys()) std::erase(components, type);
  }
  OnEntityAcked.Raise(entity);
}

bool AckedEntities::MayHaveComponent(const Entity& entity, std::uint32_t componentType) const {
  const Known* known = entities_.Find(entity);
  return known && (known->isReceived ||
                   std::ranges::find(known->components, componentType) != known->components.end());
}

}  // namespace quellin::core
