/*
 * Puts one client in front of a game while its parts do the work. Calls on the connection's state,
 * client ID, ping and send frequency are answered by connection_ at the moment of asking, so there
 * is no second copy to keep in step. Whether an entity exists is looked up in entities_, and
 * whether something has arrived is asked of outConnection_, which also holds the floating origin.
 * What the server sends comes back through the private Handle methods. A frame runs
 * UpdateReceiving() first and UpdateSending() last, with the game between them.
 */
#pragma once
#include <memory>
#include <vector>

#include "engine/loop/Task.h"
#include "quellin/core/AckedEntities.h"
#include "quellin/core/DomainNameResolver.h"
#include "quellin/core/EntityIDGenerator.h"
#include "quellin/core/EntityMap.h"
#include "quellin/core/IClient.h"
#include "quellin/core/IDelivery.h"
#include "quellin/core/InConnection.h"
#include "quellin/core/NetworkTime.h"
#include "quellin/core/OutConnection.h"
#include "quellin/core/Stats.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/wire/Fendle.h"
#include "quellin/wire/TransportConditioner.h"

namespace quellin::core {

/// What a client takes from whoever makes it.
struct ClientServices {
  std::shared_ptr<wire::ITransportFactory> transportFactory;  // none: UDP, or TCP if need be
  std::shared_ptr<IDomainNameResolver> domainNameResolver;    // none: asks the system
  wire::FendleServices::KeepAliveTimer keepAliveTimer = &wire::FendleServices::EverySecond;
  // Held by reference, so whoever passes another clock must keep it alive as long as the client.
  // The reference also means that a ClientServices cannot be assigned as a whole, only its other
  // fields one by one.
  const IDateTimeProvider& clock = SteadyDateTimeProvider::Instance();
};

/// The client itself. Owns its connection, its clock and the channels, and knows which entities
/// exist on the present connection.
class ClientCore final : public IClient, public IDelivery, private IInListener {
 public:
  /// The schema must outlive the client.
  ClientCore(const IDefinition& schema, const Logger& logger, ClientServices services = {});
  ~ClientCore() override;

  // The endpoint comes by value, so the result of LastEndpointData() may be passed straight back
  // in: the argument is a copy of its own, whatever happens to lastEndpoint_ meanwhile.
  void Connect(EndpointData endpoint, std::shared_ptr<quellin::ConnectionSettings> settings,
               quellin::ConnectionType connectionType) override;
  void Reconnect() override;
  void Disconnect() override;
  // Types such as ClientID, Ping, ConnectionType and Stats are written with their namespace in
  // this class, because methods of the same names hide them here. Without the qualifier the name
  // would mean the method and the declaration would not compile.
  void KickConnection(quellin::ClientID client, const CustomPayload& hostPayload) override;

  void UpdateReceiving() override;
  void UpdateSending() override;
  void Flush(const std::vector<Entity>& entities) override;

  wire::ConnectionState ConnectionState() const override { return connection_.State(); }
  bool IsConnected() const override { return Is(wire::ConnectionState::Connected); }
  bool IsConnecting() const override { return Is(wire::ConnectionState::Connecting); }
  bool IsDisconnected() const override { return Is(wire::ConnectionState::Disconnected); }

  INetworkTime& NetworkTime() override { return networkTime_; }
  core::Stats& Stats() override { return stats_; }
  quellin::ClientID ClientID() const override { return connection_.ClientID(); }
  quellin::Ping Ping() const override { return connection_.Ping(); }
  std::uint8_t SendFrequency() const override { return connection_.SendFrequency(); }
  const CustomPayload& ValidatedHostPayload() const override;

  const EndpointData& LastEndpointData() const override { return lastEndpoint_; }
  std::string Hostname() const override { return lastEndpoint_.GetHostAndPort(); }
  quellin::ConnectionType ConnectionType() const override { return lastConnectionType_; }
  const std::shared_ptr<quellin::ConnectionSettings>& ConnectionSettings() const override;

  std::uint32_t InitialScene() const override { return connection_.initialScene; }
  void SetInitialScene(std::uint32_t scene) override { connection_.initialScene = scene; }
  const CustomPayload& ConnectionValidationPayload() const override;
  void SetConnectionValidationPayload(CustomPayload payload) override;

  Entity CreateEntity(std::span<const ComponentData> data, bool orphan, ChannelID channel) override;
  void UpdateComponents(const Entity& entity, std::span<const ComponentData> data) override;
  void RemoveComponents(const Entity& entity,
                        std::span<const std::uint32_t> componentTypes) override;
  void DestroyEntity(const Entity& entity) override;
  bool EntityExists(const Entity& entity) const override { return entities_.Contains(entity); }
  bool HasAuthorityOverEntity(const Entity& entity, AuthorityType authority) const override;

  void SendCommand(const IEntityCommand& command, ChannelID channel) override;
  // Arrival is the absence of changes, for a channel here and for one entity below. So an entity
  // of which there is nothing to say counts as arrived too.
  bool HasArrived(ChannelID channel) const override {
    return !outConnection_.GetChannel(channel).HasChanges();
  }
  bool HasArrived(const Entity& entity) const override {
    return !outConnection_.HasChangesForEntity(entity);
  }
  void SendInput(std::shared_ptr<IEntityInput> input, AbsoluteSimulationFrame frame,
                 const Entity& entity) override;

  void SendAuthorityRequest(const Entity& entity, AuthorityType authority) override;
  void SendAdoptOrphanRequest(const Entity& entity) override;
  bool SendAuthorityTransfer(const Entity& entity, quellin::ClientID newAuthority, bool authorized,
                             AuthorityType authority) override;
  bool IsEntityInAuthTransfer(const Entity& entity) const override;

  void SetFloatingOrigin(const Vector3d& origin) override {
    outConnection_.floatingOrigin = origin;
  }
  const Vector3d& GetFloatingOrigin() const override { return outConnection_.floatingOrigin; }

  void SetTransportType(TransportType type, TransportConfiguration configuration) override;
  void SetTransportFactory(std::shared_ptr<wire::ITransportFactory> transportFactory) override;

  std::string DebugGetTransportDescription() const override;
  void DebugHoldAllPackets(bool hold) override;
  void DebugReleaseAllHeldPackets() override;
  void DebugSetNetworkCondition(const wire::Condition& condition) override;
  void DebugStopSerializingUpdates(bool stop) override;
  void DebugDropNextOutPacket(std::function<void()> onDropped) override;
  void DebugOnNextPacketSentOneShot(std::function<void()> onSent) override;

 private:
  // Kept by value in entities_, whose storage may move when an entity is added and which fills a
  // gap with its last entry when one is removed. A pointer or reference to one of these must
  // therefore not be used after either; look it up again.
  struct KnownEntity {
    AuthorityType authority = AuthorityType::None;  // of this client
    ChannelID channel;                              // that carries what is said about it
  };

  bool Is(wire::ConnectionState state) const { return ConnectionState() == state; }
  wire::BitTags Tags() const;
  std::uint32_t MaxMessageBitCount() const;
  std::shared_ptr<wire::ITransport> MakeTransport(const Logger& logger);

  // The connection.
  void Start(const std::string& address);
  void HandleConnected(const wire::ConnectResponse& response);
  void HandleDisconnected(ConnectionCloseReason reason);
  void HandleError(const ConnectionException& failure);
  void HandleValidationRequest(const wire::ConnectionValidationRequest& request);
  void HandleDelivery(wire::DeliveryInfo info);
  void Disconnect(ConnectionCloseReason reason, bool serverInitiated);
  void Reset();
  void Process(const wire::InPacket& received);
  void SendPacket();

  // What comes from the server.
  void HandleServerSimulationFrame(AbsoluteSimulationFrame frame) override;
  // These overrides are private and so is the base IInListener, so that code outside cannot treat
  // a client as a listener and feed it updates. Only ClientCore itself can hand out that view of
  // itself.
  void HandleEntityUpdate(const IncomingEntityUpdate& update) override;
  void HandleCommand(const std::shared_ptr<IEntityCommand>& command) override;
  void HandleInput(const std::shared_ptr<IEntityInput>& input) override;
  void HandlePacketReceived(int octetCount) override;

  void ApplyUpdate(const IncomingEntityUpdate& update);
  void AddEntity(const IncomingEntityUpdate& update);
  void ApplyAuthority(const Entity& entity, const EntityWithMeta& meta);
  void RemoveEntity(const Entity& entity, DestroyReason reason);
  void Forget(const Entity& entity);

  AuthorityType AuthorityOver(const Entity& entity) const;
  // Changes nothing. GiveAway() returns nothing and so cannot report a refusal, which is why the
  // question has to be put before the act.
  bool CanGiveAway(const Entity& entity, AuthorityType authority, quellin::ClientID to) const;
  void GiveAway(const Entity& entity, AuthorityType authority);

  // Args are deduced from the signal and Values from the call. With a single pack the two would
  // have to match exactly, and passing a plain variable to a signal that takes a const reference
  // would not compile.
  template <class... Args, class... Values>
  void Notify(const Signal<Args...>& event, std::string_view name, Values&&... values) const;

  // Members are built in this order and destroyed in the reverse one. The connections further down
  // thus go before the schema reference, logger, services, statistics, clock and entity records
  // above them. Keep that in mind when moving a line.
  const IDefinition& schema_;
  const Logger logger_;
  ClientServices services_;
  core::Stats stats_;
  core::NetworkTime networkTime_;

  // To drop entities while walking this map, use its RemoveIf(), which goes from the back. A plain
  // loop forwards that removes would skip the entry moved into the gap.
  EntityMap<KnownEntity> entities_;
  AckedEntities ackedEntities_;
  // Relative ids, as entities_ requires. The end is the highest that the generator accepts for
  // relative ids; one more and its constructor would throw. When all are in use it gives none,
  // which whoever creates an entity has to allow for.
  EntityIDGenerator entityIDs_{Entity::ClientInitialIndex, Entity::MaxRelativeID, Entity::Relative};

  // The pointer stays the same for the life of the client, while the configuration behind it can
  // change. It is held apart from transport_, so it does not go away with the transport of one
  // attempt.
  const std::shared_ptr<wire::TransportConditioner::Configuration> networkConditions_;
  std::shared_ptr<wire::TransportConditioner> transport_;  // of the latest attempt to connect
  wire::Fendle connection_;
  InConnection inConnection_;
  OutConnection outConnection_;
  std::vector<wire::InPacket> receivedPackets_;
  std::vector<Entity> acked_;  // of which nobody has been told yet

  EndpointData lastEndpoint_;
  quellin::ConnectionType lastConnectionType_ = quellin::ConnectionType::Client;
  std::shared_ptr<quellin::ConnectionSettings> lastSettings_;
  // A name may be resolved long after it was asked for. The resolver calls neither of its
  // functions once its token is cancelled, so cancelling keeps a late answer from starting a
  // connection that is no longer wanted.
  engine::CancelSource nameLookup_;

  int resetCount_ = 0;  // tells connections apart
  int receivingFor_ = 0;
};

}  // namespace quellin::core
