/*
 * Keeps a room's entities, checks what each client may do with them, and passes messages on.
 * Updates enter through Apply, which creates, changes or destroys entities; commands and inputs
 * enter through Relay, which puts them into the room's ids before it looks for receivers. Changes
 * of content, authority or membership raise revision_, and entities are given the new number with
 * the change. A client has to go through Enter before it can be found as an owner or receiver, and
 * Leave settles what it owned. Give, TakeFrom and RemoveIfTooLarge may remove the entity they are
 * given, so a reference to it must not be used after them.
 */
#include "local/replication/ReplicationRoom.h"

#include <algorithm>
#include <ranges>
#include <stdexcept>

#include "local/replication/BuiltInRecords.h"
#include "local/replication/ClientConnection.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace zevrin::local {

using namespace quellin;

namespace {

constexpr int kFramesASecond = 60;
constexpr std::size_t kLongestLine = 400;  // in the log

/// Changes for somebody who reads along: all but what moves, which would never end.
std::string InWords(const DeltaComponents& changes) {
  std::vector<std::string> words;
  for (const ComponentChange& change : changes.Updates().SortedValues()) {
    IQuellinComponentData& data = *change.data;
    const std::uint32_t all = data.fieldsMask;
    std::uint32_t still = 0;
    // Narrows the mask to one field at a time to ask whether that field has a simulation frame;
    // those without one are kept. If the mask is 101 in binary and only the lowest field has a
    // frame, 100 is left. The test for 0 ends the loop when the highest bit is shifted out.
    for (std::uint32_t field = 1; field != 0 && field <= all; field <<= 1) {
      data.fieldsMask = all & field;
      if (!data.GetMinSimulationFrame()) still |= data.fieldsMask;
    }
    data.fieldsMask = still;
    if (still != 0 || all == 0) words.push_back(data.InWords());
    // The same data is applied to the entity afterwards, so its full mask has to be back by then.
    data.fieldsMask = all;
  }
  return JoinText(words, ", ");
}

/// An entity can grow change by change. One that a newcomer can't be told in one packet would keep
/// him from hearing of any other.
bool FitsIntoAPacket(const RoomEntity& entity, const IDefinition& schema, const Logger& logger) {
  constexpr std::uint32_t kLargestEntity =
      32'000;  // octets; the rest is for headers and references
  if (entity.channel != ChannelID::Default) return true;
  DeltaComponents all;
  entity.AddChanges(all, ClientID(0xFFFFFFFF), 0, 0, {});
  wire::ChunkedOutOctetStream octets;
  wire::OutBitStream bits(octets);
  wire::OutProtocolBitStream fields(bits);
  for (const ComponentChange& change : all.Updates().SortedValues()) {
    // Components with references are not measured; the limit leaves space for them.
    if (change.data->HasRefFields()) continue;
    schema.WriteComponentUpdate(*change.data, change.componentSerializeType, false, {}, fields,
                                logger);
  }
  return bits.Position() / 8 <= kLargestEntity;
}

}  // namespace

// lastVisit_ starts as the opening time, so a room that nobody ever enters can be abandoned, too.
ReplicationRoom::ReplicationRoom(std::uint16_t id, RoomSettings settings, const IDefinition& schema,
                                 const IDateTimeProvider& clock, Log log)
    : id(id),
      settings(std::move(settings)),
      schema(schema),
      logger(quellin::Log::GetLogger<ReplicationRoom>()),
      messages(schema, logger),
      clock_(clock),
      log_(std::move(log)),
      opened_(clock.UtcNow()),
      lastVisit_(opened_) {}

// Counts from 1, and a frame that has begun counts in full: after 2.5 seconds this gives 151.
AbsoluteSimulationFrame ReplicationRoom::Frame() const {
  const std::chrono::duration<double> age = clock_.UtcNow() - opened_;
  return 1 + static_cast<std::int64_t>(age.count() * kFramesASecond);
}

void ReplicationRoom::Say(std::string line) const {
  if (line.size() > kLongestLine) line.replace(kLongestLine, line.npos, "...");
  log_("Room " + settings.name + ": " + line);
}

bool ReplicationRoom::IsFull() const {
  return std::ranges::count(clients_, ConnectionType::Client, &ClientConnection::type) >=
         settings.maxClients;
}

// Without a cleanupTimeout a room is never abandoned. The time runs from the last Leave, and only
// counts while no client is there.
bool ReplicationRoom::IsAbandoned() const {
  return settings.cleanupTimeout && clients_.empty() &&
         clock_.UtcNow() - lastVisit_ >= *settings.cleanupTimeout;
}

// Null when there is no such entity. The pointer outlasts the coming and going of other entities,
// but not the removal of its own.
RoomEntity* ReplicationRoom::Find(Entity entity) {
  const auto found = entities_.find(entity);
  return found == entities_.end() ? nullptr : &found->second;
}

ClientConnection* ReplicationRoom::Find(ClientID client) const {
  const auto found = std::ranges::find(clients_, client, &ClientConnection::id);
  return found == clients_.end() ? nullptr : *found;
}

// Coming and going

Entity ReplicationRoom::Enter(ClientConnection& client, std::uint32_t scene) {
  DeltaComponents components;
  components.UpdateComponent(ComponentChange(MakeConnection(schema, client.id, client.type)));
  components.UpdateComponent(ComponentChange(MakeConnectionScene(schema, scene)));
  // The id is taken before the room is changed, so running out of ids leaves neither an entity nor
  // a client behind.
  const auto entity = ids_.Take();
  if (!entity) throw std::length_error("The room has no id left");
  RoomEntity& connection = Add(*entity, ChannelID::Default, client.id);
  // The first components get the revision of the entity's creation instead of a new one.
  connection.Apply(components, ClientID::Server, connection.created);
  clients_.push_back(&client);
  return *entity;
}

void ReplicationRoom::Leave(ClientConnection& client) {
  // The client goes first, so that Remove no longer tells it about the entities that vanish with
  // it.
  std::erase(clients_, &client);
  lastVisit_ = clock_.UtcNow();
  // TakeFrom may erase from entities_, which would break a loop over the map itself. It removes no
  // entity but the one it is given, so each id copied here can still be found at its turn.
  std::vector<Entity> all;
  std::ranges::copy(entities_ | std::views::keys, std::back_inserter(all));
  for (const Entity entity : all) TakeFrom(client.id, *Find(entity));
}

void ReplicationRoom::Kick(const ClientConnection& by, ClientID client,
                           const CustomPayload& payload) {
  ClientConnection* const kicked = Find(client);
  // Only a simulator may put somebody out; a request from others, or for a client that isn't here,
  // is dropped.
  if (by.type != ConnectionType::Simulator || !kicked) return;
  Say(TextOf(by.Name(), " puts ", kicked->Name(), " out"));
  kicked->Close(ConnectionCloseReason::KickedByHost, payload);
}

// Entities

void ReplicationRoom::Apply(ClientConnection& from, IncomingEntityUpdate& update) {
  // The components are put into the room's ids before anything else, since both Create and Change
  // store them as they are.
  for (const auto& change : update.components.Updates().SortedValues()) {
    change.data->MapToAbsolute(from.ids);
  }
  RoomEntity* const entity = Find(from.ids.ToAbsolute(update.GetEntity()));
  // Updates for an entity that isn't there are dropped, unless they create it.
  if (!entity) {
    if (update.IsCreate()) Create(from, update);
    return;
  }
  // Only the holder of state authority may change or destroy an entity; updates from others are
  // dropped without an answer.
  if (entity->StateAuthority() != from.id) return;
  if (update.IsDestroy()) {
    Say(TextOf(from.Name(), " destroys entity ", entity->id));
    Remove(entity->id, DestroyReason::ClientDestroy);
  } else {
    const std::string words = InWords(update.components);
    if (!words.empty()) Say(TextOf(from.Name(), " changes entity ", entity->id, ": ", words));
    Change(from, *entity, update.components);
    // Updates that only move things have no words. They skip the log and the measuring, which
    // writes out the whole entity.
    if (!words.empty()) RemoveIfTooLarge(*entity);
  }
}

void ReplicationRoom::Create(ClientConnection& from, const IncomingEntityUpdate& update) {
  const Entity relative = update.GetEntity();
  if (!relative.IsClientCreated()) throw std::runtime_error("An entity with another's id");
  // The id is mapped before the checks, so a refusal has to take it back twice: from the client's
  // ids and from the room's. With no id to be had, the entity is refused as one too many, and
  // nothing needs to be undone.
  const auto id = from.ids.Add(relative);
  const auto refusal =
      id ? ReasonToRefuse(from, update.components) : DestroyReason::MaxEntitiesReached;
  if (refusal) {
    Say(TextOf(from.Name(), " may not make an entity: ", *refusal));
    if (id) {
      from.ids.Remove(*id);
      ids_.Release(*id);
    }
    return from.Refuse(relative, update.channelID, *refusal);
  }
  RoomEntity& entity = Add(*id, update.channelID, from.id);
  from.Accept(entity);
  Say(TextOf(from.Name(), " makes entity ", *id, ": ", InWords(update.components)));
  Change(from, entity, update.components);
  RemoveIfTooLarge(entity);
}

void ReplicationRoom::RemoveIfTooLarge(const RoomEntity& entity) {
  if (FitsIntoAPacket(entity, schema, logger)) return;
  Say(TextOf("entity ", entity.id, " has grown too large for a packet"));
  Remove(entity.id, DestroyReason::ClientDestroy);
}

std::optional<DestroyReason> ReplicationRoom::ReasonToRefuse(const ClientConnection& creator,
                                                             const DeltaComponents& components) {
  if (settings.onlySimulatorsCreate && creator.type != ConnectionType::Simulator) {
    return DestroyReason::UnauthorizedCreate;
  }
  const auto entities = entities_ | std::views::values;
  const auto owned = std::ranges::count(entities, creator.id, &RoomEntity::StateAuthority);
  // The new entity isn't among those counted. With maxEntities at 1000, a client that owns 1000,
  // its own connection included, may make one more; at 1001 it is refused.
  if (owned > static_cast<std::ptrdiff_t>(settings.maxEntities)) {  // one stands for the client
    return DestroyReason::MaxEntitiesReached;
  }
  const ComponentChange* const unique = components.Updates().Find(BuiltIn::UniqueID);
  const std::string uuid = unique ? schema.ExtractQuellinUUID(*unique->data) : "";
  // An entity without a UUID is no duplicate of anything, so several of them may exist.
  const bool isTaken = !uuid.empty() && std::ranges::any_of(entities, [&](const auto& entity) {
    const auto* const other = entity.Find(BuiltIn::UniqueID);
    return other && schema.ExtractQuellinUUID(*other) == uuid;
  });
  if (isTaken) return DestroyReason::DuplicateDestroy;
  return {};
}

RoomEntity& ReplicationRoom::Add(Entity id, ChannelID channel, ClientID creator) {
  return entities_.try_emplace(id, id, channel, creator, ++revision_, schema).first->second;
}

void ReplicationRoom::Change(ClientConnection& from, RoomEntity& entity,
                             const DeltaComponents& changes) {
  // A query counts as asked only when it is new to the entity. This has to be found out before
  // Apply, which adds the component; later updates of the same query don't ask again.
  const auto asks = [&](std::uint32_t query) {
    return changes.Updates().Find(query) && !entity.Has(query);
  };
  const bool isLive = asks(BuiltIn::WorldPositionQuery) || asks(BuiltIn::TagQuery);
  const bool isGlobal = asks(BuiltIn::GlobalQuery);
  entity.Apply(changes, from.id, ++revision_);
  if (isLive || isGlobal) from.AskForEntities(isLive, isGlobal, revision_);
}

void ReplicationRoom::Remove(Entity entity, DestroyReason reason) {
  // The entity must be in the room. Extracting it takes it out of the map but keeps it alive while
  // the clients are told about it.
  const auto gone = entities_.extract(entity);
  for (ClientConnection* client : clients_) client->Remove(gone.mapped(), reason);
  ++revision_;
  for (auto& [id, other] : entities_) other.ForgetReferences(entity, revision_);
  // The id is released last, when other entities have forgotten it, so that no old reference leads
  // to whoever gets the id next.
  ids_.Release(entity);
}

// Authority

/// False for a command that has nothing to do with authority.
bool ReplicationRoom::SettleAuthority(ClientConnection& from, const IEntityCommand& command,
                                      ChannelID channel) {
  // True means that the command ends here, even if its entity is gone or the request has no
  // effect. Of several who want to adopt an orphan the first gets it; for the next ones it is no
  // longer an orphan.
  const auto request = schema.TryGetAuthorityRequestCommand(command);
  const auto transfer = schema.TryGetAuthorityTransferCommand(command);
  const bool isAdoption = command.GetComponentType() == BuiltIn::AdoptOrphan;
  if (!request && !transfer && !isAdoption) return false;
  RoomEntity* const entity = Find(command.entity);
  if (!entity) return true;
  if (request) {
    PassOnRequest(from, *entity, request->authorityType, channel);
  } else if (transfer) {
    Transfer(from, *entity, *transfer, channel);
  } else if (entity->IsOrphan()) {
    Say(TextOf(from.Name(), " adopts entity ", entity->id));
    Give(*entity, AuthorityType::Full, from.id);
  }
  return true;
}

// The room doesn't decide on a request. It asks the client with state authority, whose answer
// comes back as a transfer command; if no client here has it, the request is dropped.
void ReplicationRoom::PassOnRequest(const ClientConnection& from, const RoomEntity& entity,
                                    AuthorityType authority, ChannelID channel) {
  ClientConnection* const owner = Find(entity.StateAuthority());
  if (!owner) return;
  Say(TextOf(from.Name(), " asks ", owner->Name(), " for entity ", entity.id));
  owner->Tell(*schema.CreateAuthorityRequest(entity.id, from.id, authority), channel);
}

void ReplicationRoom::Transfer(const ClientConnection& from, RoomEntity& entity,
                               const IDefinition::AuthorityTransfer& transfer, ChannelID channel) {
  const auto [receiverID, isAccepted, authority] = transfer;
  // The sender's own authority is what counts, for a refusal as well as for a gift, so nobody can
  // answer for an entity that isn't theirs to give.
  if (!CanTransfer(entity.AuthorityOf(from.id), authority)) return;
  ClientConnection* const receiver = Find(receiverID);
  const std::string name = receiver ? receiver->Name() : "nobody";
  if (isAccepted) {
    Say(TextOf(from.Name(), " gives entity ", entity.id, " to ", name));
    return Give(entity, authority, receiverID);
  }
  Say(TextOf(from.Name(), " refuses to give entity ", entity.id, " to ", name));
  if (!receiver) return;
  const auto refusal = schema.CreateAuthorityTransfer(entity.id, receiverID, false, authority);
  refusal->target = MessageTarget::Other;  // it must reach somebody without authority
  receiver->Tell(*refusal, channel);
}

void ReplicationRoom::Give(RoomEntity& entity, AuthorityType authority, ClientID to) {
  entity.Give(authority, to, ++revision_);
  // The receiver may have left while the transfer was under way. Its Leave is over and won't clear
  // up again, so the entity is taken from it at once: a persistent one goes to the server, others
  // are removed.
  if (to != ClientID::Server && !Find(to)) TakeFrom(to, entity);
}

void ReplicationRoom::TakeFrom(ClientID gone, RoomEntity& entity) {
  if (entity.StateAuthority() == gone) {
    // Returns at once because the entity no longer exists after Remove.
    if (!entity.Has(BuiltIn::Persistence)) return Remove(entity.id, DestroyReason::ClientDestroy);
    entity.Give(AuthorityType::State, ClientID::Server, ++revision_);
  }
  if (entity.InputAuthority() == gone) {
    // State authority has been settled above, so input goes to its present holder: the server, if
    // the client that left had both.
    entity.Give(AuthorityType::Input, entity.StateAuthority(), ++revision_);
  }
}

// Commands and inputs

void ReplicationRoom::Relay(ClientConnection& from, IEntityCommand& command, ChannelID channel) {
  command.MapToAbsolute(from.ids, logger);
  // The sender is set from the connection, whatever the command itself claims.
  command.senderClientID = from.id;
  // Asks for the id, not the entity: a command may overtake the update that makes its entity, and
  // the id is then already set aside. Authority commands are settled here and not relayed.
  if (!ids_.IsTaken(command.entity) || SettleAuthority(from, command, channel)) return;
  if (!MaySpeak(from, command)) {
    return Say(TextOf(from.Name(), " may not speak for entity ", command.entity));
  }
  const std::string words = command.InWords();  // in brackets what people say, which isn't ours
  // Only what stands before the first bracket is logged; words without a bracket are logged whole.
  Say(TextOf(from.Name(), " tells ", command.target, " about entity ", command.entity, ": ",
             words.substr(0, words.find('('))));
  for (ClientConnection* client : Receivers(command.entity, command.target, from)) {
    client->Tell(command, channel);
  }
}

/// Anybody may tell an entity's owner something. What all hear, they take for the owner's word: it
/// is how avatars talk and wave. An entity that isn't there yet is one that the sender is making.
bool ReplicationRoom::MaySpeak(const ClientConnection& from, const IEntityCommand& command) {
  const bool isForAll =
      command.target == MessageTarget::All || command.target == MessageTarget::Other;
  if (!isForAll || from.type == ConnectionType::Simulator) return true;
  const RoomEntity* const entity = Find(command.entity);
  return !entity || entity->AuthorityOf(from.id) != AuthorityType::None;
}

void ReplicationRoom::Relay(ClientConnection& from, IEntityInput& input, ChannelID channel) {
  input.MapToAbsolute(from.ids, logger);
  const RoomEntity* const entity = Find(input.entity);
  // Unlike a command, an input needs an entity that is already there, and its sender must hold
  // input authority.
  if (!entity || entity->InputAuthority() != from.id) return;
  // Whoever simulates the entity needs it. If that is the sender, the others do so for themselves.
  const auto target = entity->StateAuthority() == from.id ? MessageTarget::Other
                                                          : MessageTarget::StateAuthorityOnly;
  for (ClientConnection* client : Receivers(input.entity, target, from))
    client->Tell(input, channel);
}

std::vector<ClientConnection*> ReplicationRoom::Receivers(Entity id, MessageTarget target,
                                                          const ClientConnection& sender) {
  const RoomEntity* const entity = Find(id);
  const auto isMeant = [&](const ClientConnection* client) {
    // Whoever has just become the owner may not have known that when he said it.
    if (client == &sender && target != MessageTarget::StateAuthorityOnly) return false;
    if (target == MessageTarget::All || target == MessageTarget::Other) return true;
    // While an entity isn't there yet it has no owner, so only messages for all find receivers.
    if (!entity) return false;
    // At most one client matches. When the server holds the authority, no client does, and the
    // message goes nowhere.
    return client->id == (target == MessageTarget::InputAuthorityOnly ? entity->InputAuthority()
                                                                      : entity->StateAuthority());
  };
  std::vector<ClientConnection*> receivers;
  std::ranges::copy_if(clients_, std::back_inserter(receivers), isMeant);
  return receivers;
}

}  // namespace zevrin::local
