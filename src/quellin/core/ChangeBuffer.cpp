/*
 * Looks into, merges and empties a batch of changes, with updates found by entity and messages
 * kept as lists.
 */
#include "quellin/core/ChangeBuffer.h"

#include <algorithm>

namespace quellin::core {

// Adds to each priority instead of replacing it: 3 raised by 2 gives 5.
void ChangeBuffer::ReprioritizeChanges(int priority) {
  for (auto& [entity, update] : updates) update->priority += priority;
}

bool ChangeBuffer::HasComponentChangesForEntity(const Entity& entity,
                                                std::uint32_t componentType) const {
  const auto* update = updates.Find(entity);
  if (!update) return false;
  const DeltaComponents& components = (*update)->components;
  return components.Updates().Find(componentType) ||
         std::ranges::find(components.Destroys(), componentType) != components.Destroys().end();
}

// The entity's entry stays even if no change is left in it, so HasChangesForEntity still says yes.
void ChangeBuffer::ClearComponentChangesForEntity(const Entity& entity,
                                                  std::uint32_t componentType) {
  if (auto* update = updates.Find(entity)) (*update)->components.Updates().Remove(componentType);
}

void ChangeBuffer::MergeIfOrderedComponents(const Entity& entity, DeltaComponents& target,
                                            const IComponentInfo& componentInfo) const {
  const auto* update = updates.Find(entity);
  if (!update) return;
  const DeltaComponents& components = (*update)->components;
  // One ordered component that is not acknowledged is enough to bring along all the entity's
  // changes, not just this component's.
  if (!components.HasUnackedOrderedComponents() ||
      !components.ContainsOrderedComponent(componentInfo)) {
    return;
  }
  // Removals go in before updates, so that an update has the last word on a type that is in both.
  // The updates are cloned because this batch keeps its own.
  for (const std::uint32_t type : components.Destroys()) target.RemoveComponent(type);
  for (const ComponentChange& change : components.Updates().SortedValues()) {
    target.UpdateComponent(change.Clone());
  }
  target.orderedUpdateTime = components.orderedUpdateTime;
}

void ChangeBuffer::Clear() {
  updates.Clear();
  commands.clear();
  inputs.clear();
}

std::string ChangeBuffer::ToString() const {
  std::string text = "Updates:\n";
  for (const auto& [entity, update] : updates) {
    text += TextOf("\tEntity: ", entity, " => ", update, "\n");
  }
  text += "Commands:\n";
  for (const auto& command : commands) text += TextOf("\t", command.targetEntity, "\n");
  text += "Inputs:\n";
  for (const auto& input : inputs) text += TextOf("\t", input.targetEntity, "\n");
  return text;
}

}  // namespace quellin::core
