#pragma once
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

/// Whether no honest client can have given this one authority over the object: somebody else has
/// made it, it is not transferable, and nobody may adopt it. The server does not know that and
/// passes every transfer on. A stranger's avatar must not become the player's own that way.
inline bool RefusesAuthority(const QuellinSync& sync, const NetworkEntityState& state) {
  return state.networkInstantiated && !state.IsMyClientConnection() &&
         sync.AuthorityTransfer() == AuthorityTransferType::NotTransferable &&
         sync.lifetimeType != LifetimeType::Persistent &&
         sync.simulationType != SimulationType::ServerSideWithClientInput;
}

}  // namespace quellin::sync
