/*
 * Collects the changes to one entity's components as updated fields and a list of destroyed types.
 * UpdateComponent and RemoveComponent each clear the type from the other side, so that the latest
 * call wins. Merge replays a newer delta through them, while Subtract takes out whatever a newer
 * delta covers.
 */
#include "quellin/foundation/DeltaComponents.h"

#include <algorithm>

namespace quellin {

DeltaComponents::DeltaComponents(std::size_t capacity) {
  updates_.Reserve(capacity);
  // Just a first guess that can grow: a capacity of 8 reserves room for 2 destroyed types, and one
  // below 4 for none.
  destroys_.reserve(capacity / 4);
}

void DeltaComponents::UpdateComponent(const ComponentChange& change) {
  std::erase(destroys_, change.data->GetComponentType());
  updates_.Update(change);
}

void DeltaComponents::UpdateComponents(const ComponentUpdates& updates) {
  for (const auto& change : updates.SortedValues()) UpdateComponent(change);
  // The origin belongs to the world position. Taking it from a delta without one would give the
  // position already held here a wrong base.
  if (updates.ContainsWorldPositionComponent()) updates_.floatingOrigin = updates.floatingOrigin;
}

void DeltaComponents::RemoveComponent(std::uint32_t componentType) {
  // Keeps each type in the list once, however often its removal is reported.
  if (std::ranges::find(destroys_, componentType) == destroys_.end()) {
    destroys_.push_back(componentType);
  }
  updates_.Remove(componentType);
}

void DeltaComponents::RemoveComponents(std::span<const std::uint32_t> componentTypes) {
  for (const auto type : componentTypes) RemoveComponent(type);
}

void DeltaComponents::Merge(const DeltaComponents& newer) {
  // If an update of type 7 is held and the newer delta destroys 7, only the destroy remains; the
  // other way round, only the update does.
  RemoveComponents(newer.destroys_);
  UpdateComponents(newer.updates_);
  orderedUpdateTime = std::max(orderedUpdateTime, newer.orderedUpdateTime);  // none is earliest
}

void DeltaComponents::Subtract(const DeltaComponents& newer) {
  for (const auto type : newer.destroys_) {
    updates_.Remove(type);
    std::erase(destroys_, type);
  }
  for (const auto& change : newer.updates_.SortedValues()) {
    // Goes by fields, not values: with 0b0111 held and 0b0001 in the newer delta, 0b0110 stays,
    // whatever the values are.
    updates_.ClearMask(*change.data);
    // A newer update also makes an older destroy of that type obsolete.
    std::erase(destroys_, change.data->GetComponentType());
  }
}

void DeltaComponents::CloneFrom(const DeltaComponents& other) {
  // Inserting the change itself would share its record, and later merges here would then alter the
  // other delta too.
  for (const auto& change : other.updates_.SortedValues()) updates_.Update(change.Clone());
  for (const auto type : other.destroys_) {
    if (std::ranges::find(destroys_, type) == destroys_.end()) destroys_.push_back(type);
  }
  orderedUpdateTime = std::max(orderedUpdateTime, other.orderedUpdateTime);
}

void DeltaComponents::Reset() {
  updates_.Reset();
  destroys_.clear();
  orderedUpdateTime.reset();
}

bool DeltaComponents::ContainsOrderedComponent(const IComponentInfo& componentInfo) const {
  return updates_.ContainsOrderedComponent() ||
         std::ranges::any_of(destroys_, [&](std::uint32_t type) {
           // A destroyed component has no record left here to ask, so its type is looked up
           // instead.
           return componentInfo.IsSendOrderedComponent(type);
         });
}

std::string DeltaComponents::ToString() const {
  std::string text = Count() == 0 ? "Empty" : "";
  if (updates_.Count() > 0) text += TextOf("Updates: ", updates_);
  if (updates_.Count() > 0 && !destroys_.empty()) text += ", ";
  if (!destroys_.empty()) text += TextOf("Destroys: ", JoinText(destroys_, ", "));
  if (orderedUpdateTime) text += TextOf(" OrderedUpdateTime: ", orderedUpdateTime);
  return text;
}

}  // namespace quellin
