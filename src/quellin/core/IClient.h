#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "quellin/core/ClientEvents.h"
#include "quellin/core/IEntityRegistry.h"
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/EntityUpdates.h"
#include "quellin/foundation/Signal.h"
#include "quellin/foundation/TransportType.h"

namespace quellin {
class IDefinition;
}

namespace quellin::wire {
enum class ConnectionState : std::uint8_t;
struct Condition;
struct ConnectionValidationRequest;
class ITransportFactory;
}  // namespace quellin::wire

namespace quellin::core {

class INetworkTime;
class Stats;
struct PacketSentDebugInfo;

/// A client of a replication server. It serves any number of connections, one after the other, and
/// knows the entities of the present one. All on the main thread, but for adding and removing
/// listeners. What a listener throws is logged and goes no further.
///
/// Each frame: step the clock, UpdateReceiving(), the game, UpdateSending().
class IClient : public IEntityRegistry {
 public:
  // The connection. An attempt starts with OnConnectedEndpoint, once the server's name has been
  // resolved; if it cannot be, there is no event at all. One that fails ends with
  // OnConnectionError; a connection that has stood ends with OnDisconnected.
  Signal<const EndpointData&> OnConnectedEndpoint;
  Signal<quellin::ClientID> OnConnected;
  Signal<ConnectionCloseReason> OnDisconnected;
  Signal<const ConnectionException&> OnConnectionError;
  /// Somebody wants to join the room that this client hosts. When nobody listens, everybody may.
  Signal<const wire::ConnectionValidationRequest&> OnValidateConnectionRequest;

  // Entities of others, and what others do with those of this client. An update names other
  // entities only when they are known already. It belongs to the client: listeners copy what they
  // keep.
  Signal<Entity, const IncomingEntityUpdate&> OnEntityCreated;
  Signal<Entity, const IncomingEntityUpdate&> OnEntityUpdated;
  Signal<Entity, DestroyReason> OnEntityDestroyed;
  Signal<const std::shared_ptr<IEntityCommand>&> OnCommand;
  Signal<const std::shared_ptr<IEntityInput>&> OnInput;
  Signal<SceneIndexChanged> OnSceneIndexChanged;

  // Authority.
  Signal<AuthorityRequest> OnAuthorityRequested;
  Signal<AuthorityRequestRejection> OnAuthorityRequestRejected;
  Signal<AuthorityChange> OnAuthorityChange;
  /// State authority has been given away, and all that this client had to say before has arrived.
  Signal<Entity> OnAuthorityTransferred;

  /// Starts a connection, unless there is one. The settings are read, and get the size of packets
  /// that the server allows.
  virtual void Connect(
      EndpointData endpoint, std::shared_ptr<quellin::ConnectionSettings> settings = {},
      quellin::ConnectionType connectionType = quellin::ConnectionType::Client) = 0;
  /// The same once more.
  virtual void Reconnect() = 0;
  virtual void Disconnect() = 0;
  /// Puts another client out. For simulators.
  virtual void KickConnection(quellin::ClientID client, const CustomPayload& hostPayload) = 0;

  virtual void UpdateReceiving() = 0;
  virtual void UpdateSending() = 0;
  /// This client is about to leave. It says at once what has yet to be said of these entities, and
  /// waits a moment until the server has heard it: a goodbye that comes first would end all else.
  virtual void Flush(const std::vector<Entity>& entities) = 0;

  virtual wire::ConnectionState ConnectionState() const = 0;
  // While the transport opens, none of these holds.
  virtual bool IsConnected() const = 0;
  virtual bool IsConnecting() const = 0;
  virtual bool IsDisconnected() const = 0;

  virtual INetworkTime& NetworkTime() = 0;
  virtual core::Stats& Stats() = 0;
  virtual quellin::ClientID ClientID() const = 0;
  virtual quellin::Ping Ping() const = 0;
  virtual std::uint8_t SendFrequency() const = 0;  // packets a second
  /// What the host told this client on joining.
  virtual const CustomPayload& ValidatedHostPayload() const = 0;

  // Of the last Connect().
  virtual const EndpointData& LastEndpointData() const = 0;
  virtual std::string Hostname() const = 0;  // host and port
  virtual quellin::ConnectionType ConnectionType() const = 0;
  virtual const std::shared_ptr<quellin::ConnectionSettings>& ConnectionSettings() const = 0;

  // What the server is told when connecting.
  virtual std::uint32_t InitialScene() const = 0;
  virtual void SetInitialScene(std::uint32_t scene) = 0;
  virtual const CustomPayload& ConnectionValidationPayload() const = 0;
  virtual void SetConnectionValidationPayload(CustomPayload payload) = 0;

  /// Makes an entity over which this client has full authority, or one that is nobody's. The
  /// channel carries all that is said about it. The client keeps the records.
  virtual Entity CreateEntity(std::span<const ComponentData> data, bool orphan,
                              ChannelID channel) = 0;
  // These do nothing without state authority.
  virtual void UpdateComponents(const Entity& entity, std::span<const ComponentData> data) = 0;
  virtual void RemoveComponents(const Entity& entity,
                                std::span<const std::uint32_t> componentTypes) = 0;
  /// Throws without state authority.
  virtual void DestroyEntity(const Entity& entity) = 0;

  /// Sends the command to those whom its target names. This client itself never gets it.
  /// Throws std::length_error for one that is too big for a packet, unless its channel is
  /// fragmented.
  virtual void SendCommand(const IEntityCommand& command, ChannelID channel) = 0;
  virtual void SendInput(std::shared_ptr<IEntityInput> input, AbsoluteSimulationFrame frame,
                         const Entity& entity) = 0;

  virtual void SendAuthorityRequest(const Entity& entity,
                                    AuthorityType authority = AuthorityType::Full) = 0;
  virtual void SendAdoptOrphanRequest(const Entity& entity) = 0;
  /// Gives authority away, to the server for an orphan; or, not authorized, tells a client that it
  /// does not get it. False when this client has no such authority to give.
  virtual bool SendAuthorityTransfer(const Entity& entity, quellin::ClientID newAuthority,
                                     bool authorized,
                                     AuthorityType authority = AuthorityType::Full) = 0;
  /// From giving state authority away to OnAuthorityTransferred. Updates are refused meanwhile.
  virtual bool IsEntityInAuthTransfer(const Entity& entity) const = 0;
  bool CanSendUpdates(const Entity& entity) const { return !IsEntityInAuthTransfer(entity); }

  /// What the positions that this client sends count from.
  virtual void SetFloatingOrigin(const Vector3d& origin) = 0;
  virtual const Vector3d& GetFloatingOrigin() const = 0;

  // For the connections to come.
  virtual void SetTransportType(TransportType type, TransportConfiguration configuration) = 0;
  virtual void SetTransportFactory(std::shared_ptr<wire::ITransportFactory> transportFactory) = 0;

  // For debugging tools, which may spoil the network.
  Signal<Entity> DebugOnEntityAcked;  // the server has a change of this entity
  Signal<const PacketSentDebugInfo&> DebugOnPacketSent;
  Signal<int> DebugOnPacketReceived;  // octets
  virtual std::string DebugGetTransportDescription() const = 0;
  virtual void DebugHoldAllPackets(bool hold) = 0;
  virtual void DebugReleaseAllHeldPackets() = 0;
  virtual void DebugSetNetworkCondition(const wire::Condition& condition) = 0;
  virtual void DebugStopSerializingUpdates(bool stop) = 0;
  virtual void DebugDropNextOutPacket(std::function<void()> onDropped) = 0;
  virtual void DebugOnNextPacketSentOneShot(std::function<void()> onSent) = 0;
};

/// Makes a client. The schema must outlive it.
std::unique_ptr<IClient> GetNewClient(
    const IDefinition& schema, const Logger& logger,
    TransportType transportType = TransportType::UDPWithTCPFallback,
    TransportConfiguration transportConfiguration = TransportConfiguration::Default,
    bool keepAlive = true);

}  // namespace quellin::core
