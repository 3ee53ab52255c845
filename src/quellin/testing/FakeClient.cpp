/*
 * Plays the network client without a network. One half is for the test, which calls Enter, Leave,
 * Create, Update, Destroy and Give to make things arrive as events. The other half is what the
 * program calls: it tells each request as a line of text and changes at most the client's own
 * state. Both share entities_, the authority held over each known entity, so what the test hands
 * out decides what the program may do.
 */
#include "quellin/testing/FakeClient.h"

#include <stdexcept>

#include "quellin/foundation/Log.h"

namespace quellin {

FakeClient::FakeClient() : clock(Log::GetLogger<FakeClient>()) {}

void FakeClient::Enter(quellin::ClientID client) {
  client_ = client;
  // Set before the event, so that handlers already find the client connected.
  state = wire::ConnectionState::Connected;
  OnConnected.Raise(client);
}

void FakeClient::Leave(ConnectionCloseReason reason) {
  if (std::exchange(state, wire::ConnectionState::Disconnected) == state) return;
  // Emptied before the event, so that handlers find no authority over anything from the ended
  // connection.
  entities_.Clear();
  OnDisconnected.Raise(reason);
}

void FakeClient::Create(Entity entity, std::vector<ComponentData> records,
                        AuthorityType authority) {
  // Entered before the event, because a handler may ask at once for its authority over the new
  // entity.
  entities_.Add(entity, authority);
  IncomingEntityUpdate update;
  update.meta = {.entityId = entity,
                 .hasMeta = true,
                 .hasStateAuthority = ControlsState(authority),
                 .hasInputAuthority = ControlsInput(authority),
                 .operation = EntityOperation::Create};
  update.channelID = ChannelID::Default;
  for (auto& record : records) update.components.UpdateComponent(ComponentChange(record));
  OnEntityCreated.Raise(entity, update);
}

void FakeClient::Update(Entity entity, std::vector<ComponentData> records,
                        std::vector<std::uint32_t> removed) {
  IncomingEntityUpdate update;
  // Unlike Create, leaves hasMeta unset and so brings no word on authority; a change of that goes
  // through Give.
  update.meta = {.entityId = entity, .operation = EntityOperation::Update};
  for (auto& record : records) update.components.UpdateComponent(ComponentChange(record));
  update.components.RemoveComponents(removed);
  OnEntityUpdated.Raise(entity, update);
}

void FakeClient::Destroy(Entity entity, DestroyReason reason) {
  entities_.Remove(entity);
  OnEntityDestroyed.Raise(entity, reason);
}

void FakeClient::Give(Entity entity, AuthorityType authority) {
  // The new authority is in force before the handlers hear of it.
  entities_[entity] = authority;
  OnAuthorityChange.Raise({entity, authority});
}

void FakeClient::Connect(EndpointData endpoint,
                         std::shared_ptr<quellin::ConnectionSettings> settings,
                         quellin::ConnectionType connectionType) {
  // Told before the endpoint is moved from, as the host would be lost afterwards.
  Tell("connect to ", endpoint.host, " as ", connectionType);
  endpoint_ = std::move(endpoint);
  settings_ = std::move(settings);
  type_ = connectionType;
  // Stays at Connecting until the test calls Enter, so the time between can be tested.
  state = wire::ConnectionState::Connecting;
}

void FakeClient::Disconnect() {
  // Told first, so that this line stands before whatever the handlers of the disconnect tell.
  Tell("disconnect");
  Leave();
}

void FakeClient::KickConnection(quellin::ClientID client, const CustomPayload&) {
  Tell("kick ", client);
}

Entity FakeClient::CreateEntity(std::span<const ComponentData> data, bool, ChannelID channel) {
  // Counted up before use, so each call gets a new index. No OnEntityCreated follows: the caller
  // has the entity from the return value.
  const Entity entity{++lastIndex_};
  entities_.Add(entity, AuthorityType::Full);
  Tell("create ", entity, " on ", Channel::GetByID(channel).name, ": ", data);
  return entity;
}

void FakeClient::UpdateComponents(const Entity& entity, std::span<const ComponentData> data) {
  Tell("update ", entity, ": ", data);
}

void FakeClient::RemoveComponents(const Entity& entity,
                                  std::span<const std::uint32_t> componentTypes) {
  Tell("remove from ", entity, ": ", componentTypes);
}

void FakeClient::DestroyEntity(const Entity& entity) {
  // An entity that is not known has no authority either, so destroying one twice throws the second
  // time.
  if (!HasAuthorityOverEntity(entity, AuthorityType::State)) {
    throw std::logic_error(TextOf("No authority to destroy ", entity));
  }
  entities_.Remove(entity);
  Tell("destroy ", entity);
}

bool FakeClient::HasAuthorityOverEntity(const Entity& entity, AuthorityType authority) const {
  const AuthorityType* found = entities_.Find(entity);
  return found && Contains(*found, authority);
}

void FakeClient::SendCommand(const IEntityCommand& command, ChannelID channel) {
  // Tells the command's type and where it goes, but not its content.
  Tell("command ", command.GetComponentType(), " for ", command.entity, " to ", command.target,
       " on ", Channel::GetByID(channel).name);
}

void FakeClient::SendAuthorityRequest(const Entity& entity, AuthorityType authority) {
  // Only told. The authority stays as it is until the test answers with Give.
  Tell("request ", authority, " of ", entity);
}

void FakeClient::SendAdoptOrphanRequest(const Entity& entity) {
  Tell("adopt ", entity);
}

bool FakeClient::SendAuthorityTransfer(const Entity& entity, quellin::ClientID newAuthority,
                                       bool authorized, AuthorityType authority) {
  Tell(authorized ? "give " : "refuse ", authority, " of ", entity, " to ", newAuthority);
  // Reports success for a refusal as well, and leaves entities_ unchanged in both cases.
  return true;
}

}  // namespace quellin
