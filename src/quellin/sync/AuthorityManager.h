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

  /// Kept for the call: whoever hears of the change may take the object out of the network.
  using State = std::shared_ptr<NetworkEntityState>;

  /// The object's events tell what comes of it.
  bool RequestAuthority(State state, AuthorityType authorityType);
  bool TransferAuthority(State state, ClientID to, AuthorityType authorityType);
  /// Leaves a persistent object to whoever adopts it.
  bool AbandonAuthority(State state);
  bool Adopt(State state);
  /// Asks for what is this client's own, after an outage. Whoever has only looked after it gives it
  /// back; whoever has taken it in hand keeps it.
  void AskBack(NetworkEntityState& state);
  static void AskBack(core::IClient& client, const Entity& entity);

 private:
  bool AssertNetworkEntityState(const State& state) const;
  bool Refuse(log::Warning id, const NetworkEntityState& state, std::string_view reason) const;
  static void SendNewestState(QuellinSync& sync);
  void Answer(const NetworkEntityState& state, const core::AuthorityRequest& request, bool accept);

  void HandleAuthorityRequest(core::AuthorityRequest request);
  void HandleAuthorityRequestRejected(core::AuthorityRequestRejection rejection);
  void HandleAuthorityChanged(core::AuthorityChange change);
  void HandleAuthorityTransferred(Entity entity);

  core::IClient& client_;
  IQuellinBridge& bridge_;
  const Logger logger_;
};

}  // namespace quellin::sync
