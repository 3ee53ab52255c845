#pragma once
#include <memory>
#include <optional>

#include "quellin/foundation/CacheList.h"
#include "quellin/periphery/hosting/IRelay.h"
#include "quellin/wire/ITransport.h"

namespace quellin::periphery::hosting {

/// The host's connection to the server on behalf of one relayed player. It passes packets on as
/// they are: the player speaks the whole protocol himself.
class RelayConnectionHolder {
 public:
  /// Opens the transport; without one, UDP.
  RelayConnectionHolder(const EndpointData& server, std::shared_ptr<IRelayConnection> connection,
                        const Logger& logger, std::unique_ptr<wire::ITransport> transport = {});

  /// Listeners may close the holder, but must leave it in memory.
  Signal<IRelayConnection&, const ConnectionException&> OnError;

  IRelayConnection& Connection() const { return *connection_; }

  void Update();
  /// Passes on what still waits, then tells the server that the player has gone.
  void Close();

 private:
  void Forward();
  Rented<wire::OutOctetStream> NewPacket(std::size_t size) const;
  void SendDisconnectRequest();

  const std::shared_ptr<IRelayConnection> connection_;
  const Logger logger_;
  wire::StubStats stats_;
  const Pool<wire::OutOctetStream> streams_;
  const std::unique_ptr<wire::ITransport> transport_;
  CacheList<IRelayConnection::Packet> clientToServer_;
  CacheList<Rented<wire::InOctetStream>> serverToClient_;
  std::optional<ConnectionException> failure_;  // not told yet
  bool isForwarding_ = false;
  bool isClosed_ = false;
};

}  // namespace quellin::periphery::hosting
