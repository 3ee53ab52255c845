/*
 * Gives the networked children of a template ids that agree at every client, and holds the
 * children back until they may join. On being enabled the group gathers its children, switches
 * them off, names them from random octets and starts a routine that looks at them each frame.
 * Where others have authority over the root, OnReceivedIds replaces those names with the ones that
 * arrive. A child's index in children_ ties it to its octets, so the order of gathering must be
 * the same everywhere.
 */
#include "quellin/sync/TemplateSyncGroup.h"

#include <algorithm>

#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/Log.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/UniquenessManager.h"

namespace quellin::sync {
namespace {

// Four octets make eight hex digits and three dashes, eleven characters, so
// UniquenessManager::IsOfRun does not count such an id as one of the run.
constexpr std::size_t kIdLength = 4;

/// "0A-1B-2C-3D".
std::string IdText(std::string_view octets) {
  std::string text = engine::ToUpper(engine::ToHex(octets));
  // Goes from the back, at 6, 4 and 2 for eight digits, so that a dash put in does not move the
  // places still to come. The text must not be empty, or the subtraction would wrap.
  for (std::size_t at = text.size() - 2; at > 0; at -= 2) text.insert(at, 1, '-');
  return text;
}

}  // namespace

void TemplateSyncGroup::GatherChildren() {
  children_.clear();
  for (QuellinSync* child : Owner().GetAllDownwards<QuellinSync>(engine::Seen::All)) {
    // The search also yields the root's own QuellinSync, which must not be switched off or named.
    if (&child->Owner() != &Owner()) children_.push_back(child);
  }
}

void TemplateSyncGroup::WhenEnabled() {
  GatherChildren();
  const auto isIn = [](const auto& child) { return child->EntityState() != nullptr; };
  if (std::ranges::any_of(children_, isIn)) return;  // it was only off
  for (const auto& child : children_) {
    // Off before it is named, so that no child joins under the id from the template;
    // EnableChildren switches it on again.
    child->SetEnabled(false);
    child->unsyncedEntityPriority = UnsyncedNetworkEntityPriority::UniqueId;
    child->uniquenessType = UniquenessType::NoDuplicates;
  }
  const std::string octets = engine::RandomOctets(kIdLength * children_.size());
  ids.assign(octets.begin(), octets.end());
  NameChildren(ids);
  StartRoutine(EnableChildren());
}

void TemplateSyncGroup::NameChildren(const std::vector<std::uint8_t>& childIds) {
  for (std::size_t i = 0; i < childIds.size() / kIdLength; ++i) {
    // Child 2 has octets 8 to 11. A child that is gone is skipped but keeps its share, or those
    // after it would get wrong ids. There must be no more ids than children, which the callers see
    // to.
    const auto id = childIds.begin() + i * kIdLength;
    if (children_[i]) children_[i]->quellinUUID = IdText(std::string(id, id + kIdLength));
  }
}

bool TemplateSyncGroup::IsChildFromSyncGroup(const QuellinSync& sync) {
  if (children_.empty()) GatherChildren();  // a child may be created before the group is enabled
  return std::ranges::any_of(children_, [&](const auto& child) { return child == &sync; });
}

engine::Routine TemplateSyncGroup::EnableChildren() {
  bool isAnyWaiting = true;
  while (isAnyWaiting) {
    // The wait stays outside the walk over children_, since GatherChildren may refill that list
    // between frames.
    co_await engine::NextFrame();
    isAnyWaiting = false;
    for (const auto& child : children_) {
      if (!child || child->IsEnabled()) continue;
      // Asked before CanJoin, which says yes to any child under state authority and would let in a
      // second object with the same id.
      if (IsElsewhere(*child)) {
        engine::Destroy(&child->Owner());
      } else if (CanJoin(*child)) {
        child->SetEnabled(true);
      } else {
        isAnyWaiting = true;
      }
    }
  }
}

/// Somebody has taken it out before this copy of the group was made.
bool TemplateSyncGroup::IsElsewhere(const QuellinSync& child) const {
  const IQuellinBridge* bridge = engine::Ref(Owner().Get<QuellinSync>())->QuellinBridge();
  const QuellinSync* known =
      bridge ? bridge->uniquenessManager()->Find(child.quellinUUID) : nullptr;
  return known && known != &child;
}

/// The others' children join when their entities are there.
bool TemplateSyncGroup::CanJoin(const QuellinSync& child) const {
  const QuellinSync& root = *engine::Ref(Owner().Get<QuellinSync>());
  if (root.HasStateAuthority()) return true;
  const IQuellinBridge* bridge = root.QuellinBridge();
  return bridge && bridge->entitiesManager()->HasUnsyncedEntity(child.quellinUUID);
}

void TemplateSyncGroup::OnReceivedIds(const std::vector<std::uint8_t>&,
                                      const std::vector<std::uint8_t>& newIds) {
  const std::size_t count = newIds.size() / kIdLength;
  // Too many ids mean that the templates differ, and then no child is renamed: 12 octets for two
  // children are three ids. With fewer ids the children at the end keep the names they have.
  if (count <= children_.size()) return NameChildren(newIds);
  Log::GetLogger<TemplateSyncGroup>(this).Error(log::Error::ToolkitTemplateSyncGroupIDs,
                                                {{"got", count}, {"expected", children_.size()}});
}

}  // namespace quellin::sync
