/*
 * Keeps a table from unique id to object and decides who stays when two objects claim one id.
 * Objects enter through registration and leave when they are destroyed; in between, an entity that
 * arrives from elsewhere can be given to the object that has its id. A separate queue holds ids
 * registered ahead for objects still to be made. Since an object can change its id after it was
 * entered, lookups compare the entry with the id the object has now.
 */
#include "quellin/sync/UniquenessManager.h"

#include <utility>

#include "engine/scene/Doomed.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

bool UniquenessManager::IsOfRun(std::string_view id) {
  // Looks up a place without a check, so the length has to be tested first. A GUID has groups of
  // 8, 4, 4, 4 and 12 digits, 36 characters with the dashes; the digits themselves are not looked
  // at.
  const auto isDash = [&](std::size_t place) { return id[place] == '-'; };
  return id.size() == 36 && isDash(8) && isDash(13) && isDash(18) && isDash(23);
}

void UniquenessManager::RegisterUniqueId(std::string id) {
  // An empty id is dropped, because GetUniqueId returns an empty one to say that none is left.
  if (!id.empty()) registeredUniqueIds_.push_back(std::move(id));
}

std::string UniquenessManager::GetUniqueId() {
  if (registeredUniqueIds_.empty()) return "";
  std::string next = std::move(registeredUniqueIds_.front());
  registeredUniqueIds_.pop_front();
  return next;
}

/// An object from a pool may have another id by now.
QuellinSync* UniquenessManager::Find(const std::string& id) const {
  const auto found = objects_.find(id);
  QuellinSync* object = found == objects_.end() ? nullptr : found->second.Get();
  return object && object->quellinUUID == id ? object : nullptr;
}

bool UniquenessManager::RegisterUniqueQuellinSyncAndDestroyIfDuplicate(QuellinSync& sync,
                                                                       const std::string& id) {
  if (!sync.IsUnique()) return false;
  if (id.empty() && sync.uniquenessType == UniquenessType::AllowDuplicates) return false;
  if (id.empty()) {
    logger_.Error(log::Error::ToolkitUniquenessUUIDInvalid,
                  "A unique object for " + sync.Owner().name +
                      " has null/empty UUID, so it can't be registered as a unique object. You can "
                      "register a runtime unique ID by calling the method "
                      "QuellinBridge.UniquenessManager.RegisterUniqueId");
    return false;
  }
  QuellinSync* const other = Find(id);
  if (other && other != &sync) {
    // Only an active object that is not about to be destroyed holds its place. Otherwise the
    // newcomer takes over the entry and the old object is destroyed.
    const bool isDuplicate =
        other->Owner().IsActiveInHierarchy() && !engine::IsDoomed(other->Owner());
    QuellinSync& surplus = isDuplicate ? sync : *other;
    surplus.departure.SetOwn(false);  // nobody throws the thing itself away
    engine::Destroy(&surplus.Owner());
    if (isDuplicate) return true;
  }
  objects_[id] = &sync;
  return false;
}

bool UniquenessManager::FindUniqueObjectForNewRemoteNetworkEntity(
    const SpawnInfo& info, const std::function<void()>& onBeforeInit) {
  QuellinSync* const object = Find(info.uniqueId);
  // Both conditions come before the callback, so false also means that it has not run.
  if (!object || !object->departure.CanStandInFor(info)) return false;
  onBeforeInit();
  object->departure.InitializeReplacedUniqueObject(info);
  return true;
}

bool UniquenessManager::ReplaceRemoteDuplicatedEntity(QuellinSync& sync,
                                                      const NetworkEntityState& state) {
  // Looks in the table directly and not through Find: the entry counts even if its object is gone
  // or has another id by now.
  const auto found = objects_.find(state.quellinUUID);
  if (found == objects_.end()) return false;
  found->second = &sync;
  return true;
}

void UniquenessManager::LetComeAgain() const {
  for (const auto& [id, object] : objects_) {
    if (object && object->quellinUUID == id) object->departure.ComeAgain();
  }
}

void UniquenessManager::OnUniqueObjectDestroyed(const QuellinSync& sync) {
  // Searches by object, not by id: one entered as "A" and later as "B" may have two entries, and
  // both must go.
  std::erase_if(objects_, [&](const auto& entry) { return entry.second == &sync; });
}

}  // namespace quellin::sync
