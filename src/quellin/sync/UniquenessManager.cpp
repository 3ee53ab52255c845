#include "quellin/sync/UniquenessManager.h"

#include <utility>

#include "quellin/sync/NetworkEntityState.h"

namespace quellin::sync {

void UniquenessManager::RegisterUniqueId(std::string id) {
  if (!id.empty()) registeredUniqueIds_.push_back(std::move(id));
}

std::string UniquenessManager::GetUniqueId() {
  if (registeredUniqueIds_.empty()) return "";
  std::string next = std::move(registeredUniqueIds_.front());
  registeredUniqueIds_.pop_front();
  return next;
}

bool UniquenessManager::RegisterUniqueQuellinSyncAndDestroyIfDuplicate(QuellinSync&,
                                                                       const std::string&) {
  return false;
}
bool UniquenessManager::FindUniqueObjectForNewRemoteNetworkEntity(const SpawnInfo&,
                                                                  const std::function<void()>&) {
  return false;
}
bool UniquenessManager::ReplaceRemoteDuplicatedEntity(QuellinSync&, const NetworkEntityState&) {
  return false;
}
void UniquenessManager::OnUniqueObjectDestroyed(const std::string&) {}

}  // namespace quellin::sync
