/*
 * Runs one client's side of a connection: it connects, turns arriving packets into events, and
 * sends local changes and messages. In each frame UpdateReceiving hands packets to inConnection_,
 * which calls back the handlers here, and UpdateSending packs what outConnection_ has waiting.
 * entities_ holds the known entities with their authority and channel, and decides what may be
 * sent or given away. Reset empties this state and raises resetCount_, by which loops and handlers
 * notice that a listener has ended the connection in the middle of their work.
 */
#include "quellin/core/ClientCore.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>
#include <utility>

#include "engine/text/Encoding.h"
#include "quellin/core/BuiltInChannels.h"
#include "quellin/core/MetaExtensions.h"
#include "quellin/core/RaiseGuarded.h"
#include "quellin/foundation/AuthToken.h"
#include "quellin/wire/DefaultTransportFactory.h"

namespace quellin::core {

// Raises an event for the application's listeners, with the error code for failing handlers. The
// name is plain text and need not match the member: OnConnected is reported as "OnConnect".
template <class... Args, class... Values>
void ClientCore::Notify(const Signal<Args...>& event, std::string_view name,
                        Values&&... values) const {
  RaiseGuarded(event, name, log::Error::CoreClientHandlerException, logger_,
               std::forward<Values>(values)...);
}

// Members are initialised in the order of their declaration, not of this list. services_ has to
// come before connection_ and both channel sets, which take its timer and clock.
ClientCore::ClientCore(const IDefinition& schema, const Logger& logger, ClientServices services)
    : schema_(schema),
      logger_(logger.With<ClientCore>()),
      services_(std::move(services)),
      networkTime_(logger),
      networkConditions_(std::make_shared<wire::TransportConditioner::Configuration>()),
      connection_(logger,
                  {.transportFactory = [this](const Logger& log) { return MakeTransport(log); },
                   .keepAliveTimer = services_.keepAliveTimer,
                   .clock = services_.clock}),
      inConnection_(MakeInChannels(schema, *this, stats_, services_.clock, logger), *this, *this,
                    logger),
      outConnection_(MakeOutChannels(schema, ackedEntities_, stats_, services_.clock, logger),
                     logger) {
  if (!services_.transportFactory) SetTransportType({}, {});
  if (!services_.domainNameResolver) {
    services_.domainNameResolver = std::make_shared<DomainNameResolver>();
  }
  // These listeners hold this object's address, so it must not be moved or copied while they are
  // registered.
  connection_.OnConnect.Add(this, &ClientCore::HandleConnected);
  connection_.OnDisconnect.Add(this, &ClientCore::HandleDisconnected);
  connection_.OnError.Add(this, &ClientCore::HandleError);
  connection_.OnValidateConnectionRequest.Add(this, &ClientCore::HandleValidationRequest);
  connection_.OnDeliveryInfo.Add(this, &ClientCore::HandleDelivery);
  outConnection_.OnAuthorityTransferred.Add(
      [this](Entity entity) { Notify(OnAuthorityTransferred, "OnAuthorityTransferred", entity); });
  outConnection_.OnPacketSent.Add([this](const PacketSentDebugInfo& info) {
    Notify(DebugOnPacketSent, "DebugOnPacketSent", info);
  });
  // Only collected here; UpdateReceiving raises the event once Receive has returned. Entities
  // gathered during Flush wait for that too.
  ackedEntities_.OnEntityAcked.Add([this](Entity entity) {
    if (DebugOnEntityAcked.HasListeners()) acked_.push_back(entity);
  });
}

// Runs while all members still exist. Disconnect logs a std::exception from connection_ instead of
// letting it out of the destructor.
ClientCore::~ClientCore() {
  Disconnect(ConnectionCloseReason::GracefulClose, false);
}

// Connecting

void ClientCore::SetTransportType(TransportType type, TransportConfiguration configuration) {
  // Swaps only the factory. A transport that exists goes on, and the next MakeTransport uses the
  // new one.
  services_.transportFactory = std::make_shared<wire::DefaultTransportFactory>(type, configuration);
}

void ClientCore::SetTransportFactory(std::shared_ptr<wire::ITransportFactory> transportFactory) {
  if (!transportFactory) throw std::invalid_argument("transportFactory");
  services_.transportFactory = std::move(transportFactory);
}

// Wraps what the factory makes in a conditioner, through which the debug methods below hold,
// release or drop packets. A copy of the pointer stays in transport_ for
// DebugReleaseAllHeldPackets.
std::shared_ptr<wire::ITransport> ClientCore::MakeTransport(const Logger& logger) {
  transport_ = std::make_shared<wire::TransportConditioner>(
      services_.transportFactory->Create(stats_, logger), networkConditions_, services_.clock);
  return transport_;
}

// Checks the endpoint, remembers it and looks up its host; Start goes on with the address. A bad
// endpoint, or a client that is not disconnected, leads to a warning and no exception, and what
// was remembered before stays as it was.
void ClientCore::Connect(EndpointData endpoint,
                         std::shared_ptr<quellin::ConnectionSettings> settings,
                         quellin::ConnectionType connectionType) {
  // Done before Validate, so that the check sees the endpoint with the token it will be used with.
  if (endpoint.region == EndpointData::LocalRegion && !endpoint.customLocalToken) {
    endpoint.authToken = AuthToken::ForLocalDevelopment(connectionType);
  }
  const auto [isValid, problem] = endpoint.Validate(true);
  if (!isValid || !IsDisconnected()) {
    logger_.Warning(log::Warning::CoreClientConnectFailed,
                    {{"message", isValid ? "already connected" : problem.c_str()}});
    return;
  }
  // Stored before the lookup begins, because Start and Reconnect take all three from here.
  lastEndpoint_ = endpoint;
  lastConnectionType_ = connectionType;
  lastSettings_ = std::move(settings);

  nameLookup_.Cancel();  // of an earlier attempt that has not come further than that
  // The new lookup gets a source of its own, or it would share the cancelled one.
  nameLookup_ = {};
  services_.domainNameResolver->Resolve(
      endpoint.host, nameLookup_.Token(), logger_,
      [this](const std::string& address) { Start(address); }, [this] { Disconnect(); });
}

// Puts the address into a copy, so lastEndpoint_ keeps the host name: Reconnect looks it up
// afresh, and listeners are given the name.
void ClientCore::Start(const std::string& address) {
  EndpointData endpoint = lastEndpoint_;
  endpoint.host = address;
  connection_.Connect(endpoint, lastConnectionType_,
                      lastSettings_ ? *lastSettings_ : quellin::ConnectionSettings());
  // The attempt may have failed at once and been ended by HandleError; then there is nothing to
  // announce.
  if (!IsDisconnected()) Notify(OnConnectedEndpoint, "OnConnectedEndpoint", lastEndpoint_);
}

// Connect takes its arguments by value, so it can write them back to the same members. Its checks
// hold here too: while connected, this only logs a warning.
void ClientCore::Reconnect() {
  Connect(lastEndpoint_, lastSettings_, lastConnectionType_);
}

void ClientCore::HandleConnected(const wire::ConnectResponse& response) {
  // Frame time and packet size are set before OnConnected is raised, so that listeners find both
  // in place.
  HandleServerSimulationFrame(static_cast<std::int64_t>(response.simulationFrame));
  inConnection_.SetMaximumTransmissionUnit(response.mtu);
  // The settings object is shared with the caller of Connect, who thus sees the server's value.
  // Reconnect passes it on as well.
  if (lastSettings_) lastSettings_->mtu = response.mtu;
  Notify(OnConnected, "OnConnect", ClientID());
}

void ClientCore::HandleDisconnected(ConnectionCloseReason reason) {
  Notify(OnDisconnected, "OnDisconnect", reason);
}

// With a listener, answering is left to that listener. Without one, each request is accepted here,
// so that it does not stay unanswered.
void ClientCore::HandleValidationRequest(const wire::ConnectionValidationRequest& request) {
  if (OnValidateConnectionRequest.HasListeners()) {
    Notify(OnValidateConnectionRequest, "OnValidateConnectionRequest", request);
  } else {
    request.Respond({.accepted = true});
  }
}

// Tells the listeners, then disconnects with a reason chosen by the failure's type. A denial keeps
// its own reason and counts as begun by the server; a timeout gives Timeout, a closed connection
// SocketClosedByPeer, and anything else InvalidData.
void ClientCore::HandleError(const ConnectionException& failure) {
  const auto* const denied = dynamic_cast<const ConnectionDeniedException*>(&failure);
  if (denied && denied->CloseReason() == ConnectionCloseReason::GracefulClose && lastSettings_ &&
      !lastSettings_->suppressConnectionErrors) {
    logger_.Error(log::Error::CoreConnectionError, {{"exception", failure}});
  }
  // If this is 4 and a listener disconnects, Reset makes resetCount_ 5, and the comparison below
  // keeps this method from ending what came after.
  const int connection = resetCount_;
  Notify(OnConnectionError, "HandleError", failure);
  if (connection != resetCount_) return;  // a listener has ended it, and may have begun another
  if (denied) {
    Disconnect(denied->CloseReason(), true);
  } else if (dynamic_cast<const ConnectionTimeoutException*>(&failure)) {
    Disconnect(ConnectionCloseReason::Timeout, false);
  } else if (dynamic_cast<const ConnectionClosedException*>(&failure)) {
    Disconnect(ConnectionCloseReason::SocketClosedByPeer, false);
  } else {
    Disconnect(ConnectionCloseReason::InvalidData, false);
  }
}

void ClientCore::Disconnect() {
  Disconnect(ConnectionCloseReason::GracefulClose, false);
}

// Reset comes first, so that a listener called while connection_ closes finds no entities left,
// and loops further up the stack see the new count. A failure to close is logged, as the client's
// own state is already cleared by then.
void ClientCore::Disconnect(ConnectionCloseReason reason, bool serverInitiated) {
  Reset();
  try {
    connection_.Disconnect(reason, serverInitiated);
  } catch (const std::exception& failure) {
    logger_.Error(log::Error::CoreClientHandlerException,
                  {{"caller", "Disconnect"}, {"exception", failure}});
  }
}

// Can run at any time, even twice or before the first connection. The last endpoint, type and
// settings stay, because Reconnect needs them.
void ClientCore::Reset() {
  ++resetCount_;
  // Otherwise a lookup still under way could call Start after the client was told to disconnect.
  nameLookup_.Cancel();
  inConnection_.Clear();
  outConnection_.Reset();
  networkTime_.Reset(0, false);
  entityIDs_.Reset();
  entities_.Clear();
  ackedEntities_.Clear();
}

void ClientCore::KickConnection(quellin::ClientID client, const CustomPayload& hostPayload) {
  connection_.SendKickRequest(client, hostPayload);
}

const CustomPayload& ClientCore::ValidatedHostPayload() const {
  return connection_.ValidatedHostPayload();
}

const std::shared_ptr<quellin::ConnectionSettings>& ClientCore::ConnectionSettings() const {
  return lastSettings_;
}

const CustomPayload& ClientCore::ConnectionValidationPayload() const {
  return connection_.connectionValidationPayload;
}

void ClientCore::SetConnectionValidationPayload(CustomPayload payload) {
  connection_.connectionValidationPayload = std::move(payload);
}

// Each frame

void ClientCore::UpdateReceiving() {
  // Taken before Receive, which may itself report an error and disconnect. If this is 4 and the
  // count is then 5, the gathered packets are dropped. The handlers compare the two as well, so
  // the rest of a packet is ignored once a listener has disconnected.
  receivingFor_ = resetCount_;
  connection_.Receive(receivedPackets_);
  // Only now: they may end the connection, and what it has sent with it.
  for (const Entity& entity : std::exchange(acked_, {})) {
    // The loop runs over a list taken out of acked_, so entries that a listener causes wait for
    // the next call.
    Notify(DebugOnEntityAcked, "DebugOnEntityAcked", entity);
  }
  for (const auto& packet : receivedPackets_) {
    if (receivingFor_ != resetCount_) break;  // the connection that they came on has ended
    Process(packet);
  }
  receivedPackets_.clear();
}

// Reads one packet, which calls the handlers below. If that throws, the packet is logged in full
// and the connection ends with InvalidData.
void ClientCore::Process(const wire::InPacket& received) {
  wire::InOctetStream& packet = *received.stream;
  try {
    inConnection_.ProcessIncomingPacket(packet);
  } catch (const std::exception& failure) {
    // Position says how far reading came, which together with the contents shows where it failed.
    const auto octets = packet.GetBuffer();
    const std::string contents(octets.begin(), octets.end());
    const std::string header = TextOf("Seq: ", received.sequenceID.value,
                                      " Reliable: ", received.isReliable, " OOB: ", false);
    logger_.Error(log::Error::CoreClientHandlerException, {{"caller", "ProcessIncomingPacket"},
                                                           {"from", lastEndpoint_.GetHostAndPort()},
                                                           {"position", packet.Position()},
                                                           {"header", header},
                                                           {"contents", engine::ToBase64(contents)},
                                                           {"exception", failure}});
    Disconnect(ConnectionCloseReason::InvalidData, false);
  }
}

void ClientCore::UpdateSending() {
  try {
    if (connection_.CanSend()) {
      // At most one packet goes out for each call; what does not fit waits for a later one.
      if (outConnection_.HasChanges()) SendPacket();
      // Runs even if there was nothing to send, but like sending only when the connection allows
      // it.
      outConnection_.UpdateHeldEntities();
    }
  } catch (...) {
    connection_.Update();  // the server must still hear what has arrived
    throw;
  }
  connection_.Update();
}

// Blocks until the given entities have all arrived, the connection ends or the time is up. Packets
// that come in meanwhile serve only for the delivery news that Receive brings; their contents are
// not processed.
void ClientCore::Flush(const std::vector<Entity>& entities) {
  using std::chrono::steady_clock;  // no frame passes meanwhile
  // With a look every 2 ms, 500 ms allow for at most about 250 rounds.
  constexpr std::chrono::milliseconds kLongest(500), kStep(2);
  const auto end = steady_clock::now() + kLongest;
  const int connection = resetCount_;
  // An empty list makes this false at once, so nothing is sent and there is no waiting. The count
  // matters too: if a listener reconnects, the new connection is not waited for.
  const auto isOnWay = [&] {
    return connection == resetCount_ && IsConnected() &&
           std::ranges::any_of(entities, [&](const Entity& each) { return !HasArrived(each); });
  };
  // A list of its own, because a listener may call Flush while UpdateReceiving still walks through
  // receivedPackets_.
  std::vector<wire::InPacket> ignored;
  try {
    if (isOnWay() && outConnection_.HasChanges()) SendPacket();  // whether one is due or not
    while (isOnWay() && steady_clock::now() < end) {
      std::this_thread::sleep_for(kStep);
      connection_.Receive(ignored);
      ignored.clear();
      // Receive may have brought the last acknowledgement or ended the connection, and then no
      // further packet may go out.
      if (!isOnWay()) break;
      if (connection_.CanSend() && outConnection_.HasChanges()) SendPacket();  // it was lost
      connection_.Update();
    }
  } catch (const std::exception& failure) {  // too much is on its way already
    logger_.Warning(TextOf("What was left to say can't be sent: ", failure));
  }
}

// Used both for measuring and for writing messages. The two must agree, as the largest size
// depends on the tags.
wire::BitTags ClientCore::Tags() const {
  const bool areWanted = lastSettings_ && lastSettings_->useDebugStreams;
  return areWanted ? wire::BitTags::Debug : wire::BitTags::None;
}

// How long a message may be to fit into one packet. The channels get it when a message is queued,
// before there is a packet to measure against.
std::uint32_t ClientCore::MaxMessageBitCount() const {
  return wire::LargestMessageBitCount(connection_.PacketCapacity(), Tags());
}

// Sends one packet and records what it carried. If Send throws, MarkAsSent is not reached, so the
// changes do not count as sent.
void ClientCore::SendPacket() {
  wire::OutPacket packet = connection_.CreatePacket();
  outConnection_.Serialize(*packet.stream, networkTime_.ClientSimulationFrame(), Tags());
  // Length and ID are read now because Send takes the packet away.
  const std::uint32_t octetCount = packet.stream->Position();
  const wire::SequenceID sequenceID = packet.sequenceID;
  connection_.Send(std::move(packet));
  outConnection_.MarkAsSent(sequenceID.value, octetCount);
}

void ClientCore::HandleDelivery(wire::DeliveryInfo info) {
  // The ID is the one that SendPacket gave to MarkAsSent, which links the news to what that packet
  // carried.
  outConnection_.OnDeliveryInfo(info.packetSequenceId.value, info.wasDelivered);
}

void ClientCore::HandleServerSimulationFrame(AbsoluteSimulationFrame frame) {
  // The ping goes along because the frame number was already some time old on arrival.
  networkTime_.SetServerSimulationFrame(frame, Ping());
}

// Entities and authority

AuthorityType ClientCore::AuthorityOver(const Entity& entity) const {
  // None stands for an unknown entity as well as for a known one without authority. Where the
  // difference matters, entities_ has to be asked.
  const KnownEntity* const known = entities_.Find(entity);
  return known ? known->authority : AuthorityType::None;
}

// Holding None gives false whatever is asked for, even None itself.
bool ClientCore::HasAuthorityOverEntity(const Entity& entity, AuthorityType authority) const {
  const AuthorityType held = AuthorityOver(entity);
  return held != AuthorityType::None && Contains(held, authority);
}

// Takes an ID from the pool, queues the creation and enters the entity with full authority; throws
// if no ID is left. An orphan is first created as this client's own and then transferred to the
// server.
Entity ClientCore::CreateEntity(std::span<const ComponentData> data, bool orphan,
                                ChannelID channel) {
  const auto entity = entityIDs_.GetEntity();
  if (!entity) throw std::runtime_error("out of entities");
  try {
    outConnection_.GetChannel(channel).CreateEntity(*entity, data);
  } catch (...) {
    // The ID goes back if the channel throws, or each failed attempt would use one up. No entry
    // has been made yet, so nothing else needs undoing.
    entityIDs_.ReleaseEntity(*entity);
    throw;
  }
  // The channel is remembered because later updates, removals and the destruction go through the
  // same one.
  entities_.Add(*entity, {AuthorityType::Full, channel});
  // Needs the entry just made, since CanGiveAway refuses an entity over which no authority is
  // held.
  if (orphan) SendAuthorityTransfer(*entity, ClientID::Server, true, AuthorityType::Full);
  return *entity;
}

void ClientCore::UpdateComponents(const Entity& entity, std::span<const ComponentData> data) {
  if (data.empty() || !HasAuthorityOverEntity(entity, AuthorityType::State)) return;
  // Find can't return null here: authority other than None comes from an existing entry.
  outConnection_.UpdateEntity(entity, data, entities_.Find(entity)->channel);
}

void ClientCore::RemoveComponents(const Entity& entity,
                                  std::span<const std::uint32_t> componentTypes) {
  if (!HasAuthorityOverEntity(entity, AuthorityType::State)) return;
  outConnection_.RemoveComponents(entity, componentTypes, entities_.Find(entity)->channel);
}

// An unknown entity is ignored, so a second call does nothing. Missing state authority is an error
// unless the client is disconnected.
void ClientCore::DestroyEntity(const Entity& entity) {
  if (!entity.IsValid()) throw std::invalid_argument("Trying to destroy an invalid entity.");
  const KnownEntity* const known = entities_.Find(entity);
  if (!known) return;
  if (!ControlsState(known->authority) && !IsDisconnected()) {
    throw std::logic_error("Trying to destroy an entity without state authority.");
  }
  // The channel is read before Forget, which removes the entry that known points to.
  outConnection_.GetChannel(known->channel).DestroyEntity(entity);
  Forget(entity);
}

// Only IDs that a client created go back to the pool, and not while disconnected, as Reset has
// already started the pool afresh.
void ClientCore::Forget(const Entity& entity) {
  entities_.Remove(entity);
  if (entity.IsClientCreated() && !IsDisconnected()) entityIDs_.ReleaseEntity(entity);
}

bool ClientCore::IsEntityInAuthTransfer(const Entity& entity) const {
  return outConnection_.IsEntityInAuthTransfer(entity);
}

// Drops commands for unknown entities, and those meant only for the state authority when this
// client holds it, as nobody else is to get them. They are not run here either.
void ClientCore::SendCommand(const IEntityCommand& command, ChannelID channel) {
  if (!EntityExists(command.entity)) return;
  const bool isForThisClient = command.target == MessageTarget::StateAuthorityOnly &&
                               HasAuthorityOverEntity(command.entity, AuthorityType::State);
  if (!isForThisClient)
    outConnection_.GetChannel(channel).PushCommand(command, Tags(), MaxMessageBitCount());
}

void ClientCore::SendInput(std::shared_ptr<IEntityInput> input, AbsoluteSimulationFrame frame,
                           const Entity& entity) {
  const KnownEntity* const known = entities_.Find(entity);
  if (!known) return;
  InputData data;
  data.entity = entity;
  data.frame = frame;
  data.input = std::move(input);
  // Inputs take the entity's own channel, while for commands the caller chooses one.
  outConnection_.GetChannel(known->channel).PushInput(data, Tags(), MaxMessageBitCount());
}

void ClientCore::SendAuthorityRequest(const Entity& entity, AuthorityType authority) {
  SendCommand(*schema_.CreateAuthorityRequest(entity, ClientID(), authority), ChannelID::Default);
}

void ClientCore::SendAdoptOrphanRequest(const Entity& entity) {
  SendCommand(*schema_.CreateAdoptOrphanCommand(entity), ChannelID::Default);
}

// With authorized set, gives the authority away and tells the server; otherwise it only sends the
// refusal. Returns false for None and for a transfer that CanGiveAway rejects.
bool ClientCore::SendAuthorityTransfer(const Entity& entity, quellin::ClientID newAuthority,
                                       bool authorized, AuthorityType authority) {
  if (authority == AuthorityType::None) return false;
  if (authorized) {
    if (!CanGiveAway(entity, authority, newAuthority)) return false;
    GiveAway(entity, authority);
  }
  // Looked up only now, because GiveAway calls listeners, and one of them may have destroyed the
  // entity.
  if (const KnownEntity* const known = entities_.Find(entity)) {
    SendCommand(*schema_.CreateAuthorityTransfer(entity, newAuthority, authorized, authority),
                known->channel);
  }
  return true;
}

// Checks a transfer without changing anything, and logs each refusal with what is held, what was
// to be given and to whom.
bool ClientCore::CanGiveAway(const Entity& entity, AuthorityType authority,
                             quellin::ClientID to) const {
  const AuthorityType held = AuthorityOver(entity);
  const auto refuse = [&](log::Warning why) {
    logger_.Warning(why, {{"entity", entity},
                          {"currentAuthorityType", held},
                          {"transferredAuthorityType", authority},
                          {"newAuthority", to}});
    return false;
  };
  if (held == AuthorityType::None) return refuse(log::Warning::CoreClientAuthTransferNoAuthority);
  if (!CanTransfer(held, authority)) return refuse(log::Warning::CoreClientAuthInsufficient);
  // A transfer to the server makes an orphan, as in CreateEntity, and input authority alone can't
  // be given up that way.
  if (authority == AuthorityType::Input && to == ClientID::Server) {
    return refuse(log::Warning::CoreClientAuthCantOrphanInput);
  }
  return true;
}

// May only be called after CanGiveAway has agreed: that proves the entry exists, and the result of
// Find is used unchecked.
void ClientCore::GiveAway(const Entity& entity, AuthorityType authority) {
  KnownEntity& known = *entities_.Find(entity);
  // Taking Full from Full leaves None. Giving away what is not held changes nothing, and then no
  // event is raised.
  const AuthorityType remaining = Subtract(known.authority, authority);
  const bool hasChanged = std::exchange(known.authority, remaining) != remaining;
  // Comes before the event, so that the changes are already held whatever a listener does.
  // UpdateSending looks after held entities later.
  if (ControlsState(authority)) outConnection_.HoldChangesForEntity(entity);
  if (hasChanged) {
    // The entry must not be touched after this, since a listener may remove it.
    Notify(OnAuthorityChange, "OnAuthorityChange", AuthorityChange{entity, remaining});
  }
}

// What the server says

void ClientCore::HandleEntityUpdate(const IncomingEntityUpdate& update) {
  if (receivingFor_ != resetCount_) return;
  try {
    ApplyUpdate(update);
  } catch (const std::exception& failure) {
    // Caught here so that one failing update does not reach Process, which would end the whole
    // connection.
    logger_.Error(log::Error::CoreClientEntityUpdateFailed, {{"EntityID", update.GetEntity()},
                                                             {"operation", update.meta.operation},
                                                             {"exception", failure}});
  }
}

// A Create for an entity that is already known is treated as an Update, so it is not entered
// twice. Listeners get the new data before any change of authority.
void ClientCore::ApplyUpdate(const IncomingEntityUpdate& update) {
  const Entity entity = update.GetEntity();
  switch (update.meta.operation) {
    case EntityOperation::Create:
      if (!EntityExists(entity)) return AddEntity(update);
      [[fallthrough]];
    case EntityOperation::Update:
      Notify(OnEntityUpdated, "OnEntityUpdated", entity, update);
      return ApplyAuthority(entity, update.meta);
    case EntityOperation::Destroy:
      return RemoveEntity(entity, update.meta.destroyReason);
    default:
      logger_.Error(log::Error::CoreClientEntityUpdateUnknownOperation,
                    {{"EntityID", entity}, {"operation", update.meta.operation}});
  }
}

void ClientCore::AddEntity(const IncomingEntityUpdate& update) {
  const Entity entity = update.GetEntity();
  const AuthorityType authority = Authority(update.meta);
  // Entered before the event, so that listeners can already use the entity.
  entities_.Add(entity, {authority, update.channelID});
  // With authority this client may send changes of it, so the server has to count as knowing it,
  // although no creation was ever sent from here.
  if (authority != AuthorityType::None) ackedEntities_.AddReceived(entity);
  Notify(OnEntityCreated, "OnEntityCreated", entity, update);
}

void ClientCore::ApplyAuthority(const Entity& entity, const EntityWithMeta& meta) {
  KnownEntity* const known = entities_.Find(entity);
  if (!known) return;  // a listener has destroyed it
  const AuthorityType authority = Authority(meta);
  // Stored before the event, so that a listener who asks about authority gets the new answer.
  const AuthorityType before = std::exchange(known->authority, authority);
  if (authority == before) return;
  if (before == AuthorityType::None) ackedEntities_.AddReceived(entity);
  Notify(OnAuthorityChange, "OnAuthorityChange", AuthorityChange{entity, authority});
  // Without state authority the queued changes no longer count. Clearing after the event also
  // removes what listeners have just added.
  if (!meta.hasStateAuthority) outConnection_.ClearAllChangesForEntity(entity);
}

// Listeners are told while the entity is still known, so they can look at it one last time. The
// second check is needed because one may have destroyed it or disconnected; another Forget could
// release its ID twice.
void ClientCore::RemoveEntity(const Entity& entity, DestroyReason reason) {
  if (!EntityExists(entity)) return;
  Notify(OnEntityDestroyed, "OnEntityDestroyed", entity, reason);
  if (!EntityExists(entity)) return;
  ackedEntities_.Remove(entity);
  Forget(entity);
}

// Sorts commands by kind: requests for authority, refusals and scene changes have events of their
// own, and the rest go to OnCommand. One for the state authority is sent on if this client does
// not hold that authority.
void ClientCore::HandleCommand(const std::shared_ptr<IEntityCommand>& command) {
  if (receivingFor_ != resetCount_) return;
  const bool isForOwner = command->target == MessageTarget::StateAuthorityOnly;
  if (!isForOwner && command->usesMeta && command->senderClientID == ClientID()) {
    return;  // it has run here
  }
  const Entity entity = command->entity;
  const bool hasAuthority = HasAuthorityOverEntity(entity, AuthorityType::State);
  if (const auto request = schema_.TryGetAuthorityRequestCommand(*command)) {
    // It may be his own, from before he got it. To give it to himself he would first let go of it.
    const bool isSettled =
        request->requester == ClientID() && HasAuthorityOverEntity(entity, request->authorityType);
    // Only the holder of state authority can answer a request, so others ignore it.
    if (!hasAuthority || isSettled) return;
    Notify(OnAuthorityRequested, "OnAuthorityRequested",
           AuthorityRequest{entity, request->requester, request->authorityType});
  } else if (const auto transfer = schema_.TryGetAuthorityTransferCommand(*command)) {
    // Who has got authority learns it from the entity's updates.
    if (transfer->accepted || transfer->newAuthority != ClientID()) return;
    Notify(OnAuthorityRequestRejected, "OnAuthorityRequestRejected",
           AuthorityRequestRejection{entity, transfer->authorityType});
  } else if (const auto sceneIndex = schema_.TryGetSceneIndexChangedCommand(*command)) {
    Notify(OnSceneIndexChanged, "OnSceneIndexChanged", SceneIndexChanged{entity, *sceneIndex});
  } else if (!isForOwner || hasAuthority) {
    Notify(OnCommand, "OnCommand", command);
  } else if (!command->usesMeta) {  // which would name this client as the one who says it
    SendCommand(*command, command->channelID);  // whoever has the entity by now is to hear it
  } else {
    // A command with meta can't be sent on, so it ends here with a warning.
    logger_.Warning(log::Warning::CoreClientCommandUnownedEntity,
                    {{"target", command->target},
                     {"EntityId", entity},
                     {"Command", command->GetComponentType()}});
  }
}

void ClientCore::HandleInput(const std::shared_ptr<IEntityInput>& input) {
  if (receivingFor_ == resetCount_) Notify(OnInput, "OnInput", input);
}

void ClientCore::HandlePacketReceived(int octetCount) {
  Notify(DebugOnPacketReceived, "DebugOnPacketReceived", octetCount);
}

// Debugging

std::string ClientCore::DebugGetTransportDescription() const {
  return connection_.TransportDescription();
}
void ClientCore::DebugHoldAllPackets(bool hold) {
  // The conditions are shared by each transport that MakeTransport creates, so a setting lasts
  // beyond the current connection.
  networkConditions_->HoldOutgoingPackets(hold);
}
void ClientCore::DebugReleaseAllHeldPackets() {
  // Null until the first connection attempt has made a transport.
  if (transport_) transport_->ReleaseAllHeldOutgoingPackets();
}
void ClientCore::DebugSetNetworkCondition(const wire::Condition& condition) {
  networkConditions_->SetConditions(condition);
}
void ClientCore::DebugStopSerializingUpdates(bool stop) {
  networkConditions_->SetCanSend(!stop);
}
void ClientCore::DebugDropNextOutPacket(std::function<void()> onDropped) {
  networkConditions_->DropNextOutPacket(std::move(onDropped));
}
void ClientCore::DebugOnNextPacketSentOneShot(std::function<void()> onSent) {
  networkConditions_->OnNextPacketSentOneShot(std::move(onSent));
}

// Makes a client that the caller owns. The schema must outlive it, as its channels keep referring
// to it.
std::unique_ptr<IClient> GetNewClient(const IDefinition& schema, const Logger& logger,
                                      TransportType transportType,
                                      TransportConfiguration transportConfiguration,
                                      bool keepAlive) {
  ClientServices services;
  // Has to happen before construction, because the constructor hands the timer to connection_.
  if (!keepAlive) services.keepAliveTimer = nullptr;
  auto client = std::make_unique<ClientCore>(schema, logger, std::move(services));
  // Replaces the default factory that the constructor has put in.
  client->SetTransportType(transportType, transportConfiguration);
  return client;
}

}  // namespace quellin::core
