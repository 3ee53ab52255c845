#pragma once
#include <memory>

#include "quellin/core/IClient.h"
#include "quellin/sync/NetworkEntityState.h"

namespace quellin::sync {

class IQuellinBridge;

/// Asks for authority and passes it on, as far as the settings of the objects allow, and answers
/// other clients. Refusals are logged and give false; so does an object without an entity.
class AuthorityManager {
 public:
  AuthorityManager(core::IClient& client, IQuellinBridge& bridge);
  ~AuthorityManager();

  bool RequestAuthority(const NetworkEntityState* state, AuthorityType authorityType);
  bool TransferAuthority(const NetworkEntityState* state, ClientID to, AuthorityType authorityType);
  /// Leaves a persistent object to whoever adopts it.
  bool AbandonAuthority(NetworkEntityState* state);
  bool Adopt(NetworkEntityState* state);

 private:
  void HandleAuthorityChanged(core::AuthorityChange change);

  core::IClient& client_;
  IQuellinBridge& bridge_;
};

}  // namespace quellin::sync
