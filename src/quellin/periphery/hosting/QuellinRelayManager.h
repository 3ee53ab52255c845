#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/Logger.h"
#include "quellin/periphery/hosting/IRelay.h"

namespace quellin::periphery::hosting {

class RelayConnectionHolder;

/// Lets the players of a relay reach the replication server through a client that hosts. Each
/// bridge has one. What the relay throws is logged; a player whose forwarding fails is closed, and
/// the others go on.
class QuellinRelayManager {
 public:
  using Holder = std::shared_ptr<RelayConnectionHolder>;
  using RelayConnectionHolderCreator = std::function<Holder(std::shared_ptr<IRelayConnection>)>;

  /// Without a creator, players are passed on over UDP.
  explicit QuellinRelayManager(const Logger& logger, RelayConnectionHolderCreator creator = {});
  ~QuellinRelayManager() { Close(); }

  Signal<const ConnectionException&> OnError;  // of the current relay

  /// Closes the one before.
  void SetRelay(std::shared_ptr<IRelay> newRelay);
  IRelay* CurrentRelay() const { return relay_.get(); }

  // These do nothing without a relay.
  void Open(const EndpointData& server);
  void Update();  // once a frame
  /// Lets go of the relay as well.
  void Close();

  // For the relay.
  /// Throws std::invalid_argument for one that is open already.
  void OpenRelayConnection(std::shared_ptr<IRelayConnection> connection);
  void CloseAndRemoveRelayConnection(const IRelayConnection& connection);

 private:
  bool Try(log::Error id, IRelay& relay, void (IRelay::*call)()) const;
  std::vector<Holder>::iterator Find(const IRelayConnection& connection);
  void HandleRelayError(const ConnectionException& failure) { OnError.Raise(failure); }
  void HandleConnectionError(IRelayConnection& connection, const ConnectionException& failure);

  const Logger logger_;
  const RelayConnectionHolderCreator creator_;
  std::shared_ptr<IRelay> relay_;
  EndpointData server_;
  std::vector<Holder> holders_;
  std::vector<Holder> updating_;  // a copy: players come and go meanwhile
  bool isOpen_ = false;
};

}  // namespace quellin::periphery::hosting
