/*
 * Stamps each field of an entity's components with the revision and author of its latest change,
 * and works out from the stamps what a receiver still has to hear. Apply and ForgetReferences
 * change the values and stamp them through Mark; AddChanges reads the stamps through
 * ChangedFields. A removed component stays in the map without data, so that its removal can still
 * be told.
 */
#include "local/replication/RoomEntity.h"

#include <algorithm>
#include <ranges>
#include <stdexcept>

#include "local/replication/BuiltInRecords.h"
#include "quellin/foundation/BuiltIn.h"

namespace zevrin::local {

using namespace quellin;

namespace {

bool IsQueryComponent(std::uint32_t type) {
  return type == BuiltIn::WorldPositionQuery || type == BuiltIn::GlobalQuery ||
         type == BuiltIn::TagQuery;
}

}  // namespace

AuthorityType RoomEntity::AuthorityOf(ClientID client) const {
  const int state = stateAuthority_ == client ? static_cast<int>(AuthorityType::State) : 0;
  const int input = inputAuthority_ == client ? static_cast<int>(AuthorityType::Input) : 0;
  return static_cast<AuthorityType>(state | input);
}

// The change of authority has a revision of its own, so AddChanges reports it even when no
// component has changed.
void RoomEntity::Give(AuthorityType authority, ClientID to, Revision now) {
  if (ControlsState(authority)) stateAuthority_ = to;
  if (ControlsInput(authority)) inputAuthority_ = to;
  authorityChange_ = lastChange_ = now;
}

void RoomEntity::Apply(const DeltaComponents& changes, ClientID author, Revision now) {
  // Removals come first, so a component that is both removed and updated in one delta exists
  // afterwards.
  for (const std::uint32_t type : changes.Destroys()) Remove(type, {now, author});
  for (const ComponentChange& change : changes.Updates().SortedValues()) {
    const std::uint32_t type = change.data->GetComponentType();
    // Removed components count as well, since they keep their place in the map. With 31 in it,
    // known types can still be updated.
    if (components_.size() == MaxComponents && !components_.contains(type)) {
      throw std::length_error(TextOf("Entity ", id, " has too many components"));
    }
    Component& component = components_[type];
    // Taken from the change and not from the merged data, so only fields that came now get a new
    // stamp.
    const std::uint32_t fields = change.data->fieldsMask | change.data->stoppedMask;
    if (component.data) {
      component.data->MergeWith(*change.data);
    } else {
      component = {change.data, {}};
    }
    Mark(component, fields, {now, author});
    if (schema_.IsConnectedEntity(*component.data)) {
      parent_ = schema_.ExtractConnectedEntityID(*component.data);
    }
  }
  if (changes.Updates().ContainsWorldPositionComponent()) {
    floatingOrigin_ = changes.Updates().floatingOrigin;
  }
}

void RoomEntity::ForgetReferences(Entity gone, Revision now) {
  for (auto& component : components_ | std::views::values) {
    if (!component.data || !component.data->HasRefFields()) continue;
    // Its authority notices by itself.
    const std::uint32_t fields = component.data->ReplaceReferences(gone, Entity::InvalidAbsolute);
    // With the state authority as author, ChangedFields leaves these fields out for it and sends
    // them to the others.
    if (fields != 0) Mark(component, fields, {now, stateAuthority_});
  }
  if (parent_ == gone) parent_ = Entity::InvalidAbsolute;
}

const IQuellinComponentData* RoomEntity::Find(std::uint32_t component) const {
  const auto found = components_.find(component);
  return found == components_.end() ? nullptr : found->second.data.get();
}

bool RoomEntity::IsQuery() const {
  return !components_.empty() &&
         std::ranges::all_of(components_ | std::views::keys, IsQueryComponent);
}

bool RoomEntity::AddChanges(DeltaComponents& changes, ClientID receiver, Revision since,
                            Revision orderedSince, const Vector3d& floatingOrigin) const {
  for (const auto& [type, component] : components_) {
    if (IsQueryComponent(type)) continue;
    const bool isOrdered = schema_.IsSendOrderedComponent(type);
    const std::uint32_t fields =
        ChangedFields(component, receiver, isOrdered ? orderedSince : since);
    if (fields == 0) continue;
    if (!component.data) {
      // A receiver that starts at 0 has never heard of the component, so there is no removal to
      // tell.
      if (since > 0) changes.RemoveComponent(type);
      continue;
    }
    // The masks are narrowed for one receiver, so this works on a clone and the stored component
    // stays complete.
    ComponentData data = component.data->Clone();
    data->fieldsMask &= fields;
    data->stoppedMask &= fields;
    if (data->IsWorldPositionComponent() && !parent_.IsValid() &&
        !floatingOrigin_.Equals(floatingOrigin)) {
      // Keeps the place while the origin differs: 5 counted from 1000 is 605 counted from 400,
      // hence the offset of 600.
      data = Moved(schema_, *data, floatingOrigin_ - floatingOrigin);
    }
    changes.UpdateComponent(ComponentChange(std::move(data)));
  }
  return changes.Count() > 0 || authorityChange_ > since;
}

void RoomEntity::Mark(Component& component, std::uint32_t fields, Change change) {
  // New stamps have revision 0, which is never later than any since, so fields that nobody has set
  // are not sent. A component without fields still gets one stamp, at bit 0.
  component.changes.resize(std::max(component.data->GetFieldCount(), 1));
  if (!component.data->HasFields()) fields = 1;
  for (std::size_t field = 0; field < component.changes.size(); ++field) {
    if (fields >> field & 1) component.changes[field] = change;
  }
  lastChange_ = change.revision;
}

void RoomEntity::Remove(std::uint32_t type, Change change) {
  const auto found = components_.find(type);
  if (found == components_.end() || !found->second.data) return;
  if (schema_.IsConnectedEntity(*found->second.data)) parent_ = Entity::InvalidAbsolute;
  // The single stamp makes ChangedFields return 1, which leads AddChanges to the missing data.
  // Removing it again returns early and keeps the first revision.
  found->second = {nullptr, {change}};
  lastChange_ = change.revision;
}

std::uint32_t RoomEntity::ChangedFields(const Component& component, ClientID receiver,
                                        Revision since) const {
  std::uint32_t fields = 0;
  for (std::size_t field = 0; field < component.changes.size(); ++field) {
    const auto& [revision, author] = component.changes[field];
    // With revisions 5, 9 and 7 by others and a since of 6, bits 1 and 2 are set, which gives 6.
    // If the receiver wrote field 2 itself, only 2 remains.
    if (revision > since && author != receiver) fields |= 1u << field;
  }
  return fields;
}

}  // namespace zevrin::local
