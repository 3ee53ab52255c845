#include "quellin/sync/AuthorityManager.h"

#include "engine/loop/Clock.h"
#include "quellin/sync/IQuellinBridge.h"

namespace quellin::sync {

AuthorityManager::AuthorityManager(core::IClient& client, IQuellinBridge& bridge)
    : client_(client), bridge_(bridge) {
  client.OnAuthorityChange.Add(this, &AuthorityManager::HandleAuthorityChanged);
}
AuthorityManager::~AuthorityManager() {
  client_.OnAuthorityChange.Remove(this, &AuthorityManager::HandleAuthorityChanged);
}

bool AuthorityManager::Adopt(NetworkEntityState* state) {
  if (!state || !state->isOrphaned) return false;
  state->lastTimeRequestedOrphanAdoption = engine::Clock::UnscaledNow();
  client_.SendAdoptOrphanRequest(state->entityID);
  return true;
}

void AuthorityManager::HandleAuthorityChanged(core::AuthorityChange change) {
  const auto state = bridge_.entitiesManager()->GetNetworkEntityStateForEntity(change.entityID);
  if (state) state->authorityType.UpdateValue(change.newAuthorityType);
}

}  // namespace quellin::sync
