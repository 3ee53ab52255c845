/*
 * Matches network entities with QuellinSync objects, in both directions. An object that joins
 * claims an entity on offer in records_ or has a new one created, and is then mapped in
 * networkEntities_. An entity that others made gets its template loaded and is offered to an
 * object that is there already or is made for it. Updates and commands that come before the object
 * gather in the entity's record. New objects have a time budget, so RunDelayedInstantiations must
 * be called regularly to work off those that wait.
 */
#include "quellin/bridge/EntitiesManager.h"

#include <algorithm>
#include <ranges>

#include "engine/scene/Doomed.h"
#include "engine/scene/Foreign.h"
#include "engine/ui/Camera.h"
#include "quellin/bindings/ISchema.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/core/IDelivery.h"
#include "quellin/core/MetaExtensions.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/DocumentationLinks.h"
#include "quellin/foundation/SimulatorUtility.h"
#include "quellin/sync/ActiveSceneScope.h"
#include "quellin/sync/DefaultInstantiator.h"
#include "quellin/sync/ForcedAuthority.h"
#include "quellin/sync/IQuellinInput.h"
#include "quellin/sync/Impl.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"

namespace quellin::bridge {

using sync::Impl;
using sync::QuellinSyncConfigRegistry;

namespace {

// For each entity. Its object may never come: its parent can be one that has none.
constexpr std::size_t kMostDelayedCommands = 256;

// Beyond what the others may bring by themselves.
constexpr std::size_t kMostSpare = 16;
// LoadTemplate pauses this long between its two calls of Admit. More clients may be known by then,
// which raises the limit.
constexpr double kSecondsUntilItsMakerIsKnown = 2;

}  // namespace

EntitiesManager::EntitiesManager(QuellinBridge& bridge)
    : bridge_(bridge), client_(*bridge.Client()), logger_(bridge.logger().With<EntitiesManager>()) {
  client_.OnEntityCreated.Add(this, &EntitiesManager::CreateNetworkedEntity);
  client_.OnEntityUpdated.Add(this, &EntitiesManager::UpdateNetworkedEntity);
  client_.OnEntityDestroyed.Add(this, &EntitiesManager::DestroyNetworkedEntity);
  client_.OnDisconnected.Add(this, &EntitiesManager::HandleDisconnected);
}

// Objects that join.

EntitiesManager::Joined EntitiesManager::SyncNetworkEntityState(QuellinSync& sync) {
  // Without a connection the object gets an empty result: no state, and nothing is registered or
  // claimed.
  if (!client_.IsConnected()) return {};
  sync::UniquenessManager& uniqueness = *bridge_.uniquenessManager();
  // Before Claim, because an entity that was set aside for want of a template may get on offer
  // here.
  MeetNewTemplates();
  QuellinSync* const copy = FindCopy(sync);
  // Puts the copy's entity back on offer, under the unique id that sync has too. Claim below finds
  // it there, so the two calls must stay in this order.
  if (copy) LeaveBehind(*copy);
  if (auto claimed = Claim(sync)) {
    const auto& state = claimed->state;
    // By the id of the entity, not of the object: one that was claimed by its template may bring a
    // unique id the object didn't have.
    if (uniqueness.RegisterUniqueQuellinSyncAndDestroyIfDuplicate(sync, state->quellinUUID)) {
      return {};
    }
    // An object stands for one entity at a time, so its earlier mapping goes before the new one is
    // made.
    if (const auto& before = sync.EntityState()) Unmap(*before);
    const AuthorityType authority = AuthorityOver(state->entityID);  // it may have come meanwhile
    // An object that refuses authority starts with None, whatever the client says. SyncAndSend
    // looks at such objects again and ends those that have lost their maker.
    state->authorityType.UpdateValue(RefusesAuthority(sync, *state) ? AuthorityType::None
                                                                    : authority);
    // Map and Replace both read the object from the state, so it has to be set before them.
    state->sync = &sync;
    Map(state);
    // Only now that the entity is mapped to its new object can others be hung on it and the copy
    // go.
    if (copy) Replace(*copy, *state);
    return {state, false, std::move(claimed->updates), claimed->lod, claimed->channel};
  }

  // A server-side object creates no entity on a plain client. It registers its unique id and
  // waits, switched off, unless it turns out to be a duplicate.
  const bool isForServer = sync.simulationType == sync::SimulationType::ServerSide;
  if (isForServer && !SimulatorUtility::IsSimulator() && !bridge_.IsSimulatorOrHost()) {
    // It is off until the simulator's entity comes, for which it stands then.
    const bool isSurplus =
        uniqueness.RegisterUniqueQuellinSyncAndDestroyIfDuplicate(sync, sync.quellinUUID);
    return {.mustBeDisabled = !isSurplus};
  }
  const std::string uniqueId = sync.IsUnique() ? sync.quellinUUID : "";
  // Checked before an entity is created, so a duplicate doesn't leave one behind on the network.
  if (sync.IsUnique() &&
      uniqueness.RegisterUniqueQuellinSyncAndDestroyIfDuplicate(sync, uniqueId)) {
    return {};
  }
  const auto state = CreateEntity(sync, uniqueId);
  // There is no state when the channel is unknown. The object then stays without an entity.
  if (state) Map(state);
  return {.state = state};
}

/// A scene's own thing may come later than somebody else's entity, as one of a template that is
/// loaded meanwhile. It has more to it than the copy that was made for that. So has one that comes
/// in place of another that is off.
QuellinSync* EntitiesManager::FindCopy(const QuellinSync& sync) const {
  QuellinSync* const copy = bridge_.uniquenessManager()->Find(sync.quellinUUID);
  if (!sync.IsUnique() || !copy || copy == &sync || copy->isChildFromSyncGroup) return nullptr;
  const bool makesWay =
      copy->departure.isMadeInRun || copy->departure.IsOff() || engine::IsDoomed(copy->Owner());
  // By their ids: each space has its own copy of what the program brings.
  const bool isLikeIt = copy->quellinSyncConfig && sync.quellinSyncConfig &&
                        copy->quellinSyncConfig->id == sync.quellinSyncConfig->id;
  if (!makesWay || !isLikeIt || !copy->IsBeingSynced()) return nullptr;
  const auto state = copy->EntityState();
  // The state must be the very one that is mapped under its id. One that is left from an earlier
  // connection has no entity to hand over.
  return state && GetNetworkEntityStateForEntity(state->entityID) == state ? copy : nullptr;
}

// Takes the entity from its object and offers it anew. The state, the channel and the present
// values are read first, while the object still has them. The values take the place of the updates
// the entity once came with, so the next object starts where this one stopped.
void EntitiesManager::LeaveBehind(QuellinSync& sync) {
  const auto state = sync.EntityState();
  const auto channel = Channel::TryGetByName(sync.synchronizationChannel)->id;
  auto values = sync.Updater()->Values();
  Unmap(*state);
  sync.departure.HandleDisconnected();
  sync.departure.SetOwn(false);
  bridge_.uniquenessManager()->OnUniqueObjectDestroyed(sync);
  // The last field, the asset id, stays empty: the offer is meant for the object with the same
  // unique id, not for another of the template.
  Put({state, std::move(values), {}, channel, {}});
}

/// What hangs on the copy, or rides it, goes over to the one that has its entity now.
void EntitiesManager::Replace(QuellinSync& copy, const NetworkEntityState& by) {
  const auto& place = copy.GetTransform();
  by.sync->GetTransform().SetPositionAndRotation(place.Position(), place.Rotation());
  // Goes through a copy of the map, since a change of parent may run code that adds or removes
  // entities.
  const auto all = networkEntities_;
  for (const auto& [id, state] : all) {
    QuellinSync* each = state->sync.Get();
    if (each && each->parent.ConnectedEntity() == &copy)
      each->parent.ConnectedEntityChanged(by.entityID);
  }
  // Comes last: the loop compares with the copy's address, and what hung on it has moved away by
  // now.
  engine::DestroyNow(&copy.Owner());
}

// Picks the offer for an object, by unique id first and by template only if that finds none. Among
// several that fit, the lowest number wins: of the offers 7, 3 and 5 for one template, the object
// gets 3.
std::optional<EntitiesManager::Offer> EntitiesManager::Claim(const QuellinSync& sync) {
  const auto first = [&](auto isMeant) {
    Record* found = nullptr;
    for (auto& [entity, record] : records_) {
      const bool isFirst = record.offer && (!found || record.number < found->number);
      if (isFirst && isMeant(*record.offer)) found = &record;
    }
    return found;
  };
  Record* found = first([&](const Offer& offer) { return offer.UniqueId() == sync.quellinUUID; });
  if (!found && sync.quellinSyncConfig) {
    found = first([&](const Offer& offer) { return offer.assetId == sync.quellinSyncConfig->id; });
  }
  // Taken out, so no second object can claim it. The record itself stays, with the updates and
  // commands that have gathered for the entity.
  return found ? std::exchange(found->offer, {}) : std::nullopt;
}

// Counts offers only. An entity whose template is still loading, or that waits without an offer,
// gives false.
bool EntitiesManager::HasUnsyncedEntity(std::string_view uniqueId) const {
  return std::ranges::any_of(records_, [&](const auto& entry) {
    return entry.value.offer && entry.value.offer->UniqueId() == uniqueId;
  });
}

// Asks the client each time instead of reading the state, whose value may be older.
AuthorityType EntitiesManager::AuthorityOver(const Entity& entity) const {
  return core::GetAuthorityType(client_.HasAuthorityOverEntity(entity, AuthorityType::State),
                                client_.HasAuthorityOverEntity(entity, AuthorityType::Input));
}

/// None, with an error, when the object names no channel that exists.
std::shared_ptr<NetworkEntityState> EntitiesManager::CreateEntity(QuellinSync& sync,
                                                                  const std::string& uniqueId) {
  const Channel* channel = Channel::TryGetByName(sync.synchronizationChannel);
  if (!channel) {
    logger_.Error(log::Error::ToolkitEntitiesManagerUnknownChannel,
                  "Failed to create entity `" + sync.Owner().name +
                      "` because its synchronization channel is set to unknown channel `" +
                      sync.synchronizationChannel + "`. The entity will not be synchronized.");
    return nullptr;
  }
  // A member of a larger object counts as part of its group only if it has a unique id.
  const bool isFromGroup = sync.departure.Whole() && !uniqueId.empty();
  const auto components =
      Impl::CreateInitialComponents(sync, uniqueId, isFromGroup, bridge_.ClientSimulationFrame());
  const Entity entity = client_.CreateEntity(components, false, *channel);
  // This client has just made the entity, so it starts with full authority over it.
  auto state = std::make_shared<NetworkEntityState>(entity, AuthorityType::Full, uniqueId);
  state->sync = &sync;
  return state;
}

// Needs state->sync to be set. An invalid or already mapped id only leads to a warning, and the
// input is added in the last branch alone, so input is registered just for objects that got
// mapped.
void EntitiesManager::Map(const std::shared_ptr<NetworkEntityState>& state) {
  QuellinSync& sync = *state->sync;
  if (!state->entityID.IsValid()) {
    logger_.Warning(log::Warning::ToolkitEntitiesManagerMapperInvalid,
                    TextOf("We can't add the QuellinSync '", sync.Owner().name,
                           "' to the mapper, because it has the EntityID ", state->entityID, "."),
                    {{"context", &sync}});
  } else if (!networkEntities_.Add(state->entityID, state)) {
    logger_.Warning(
        log::Warning::ToolkitEntitiesManagerMapperDuplicate,
        TextOf("We can't add QuellinSync '", sync.Owner().name,
               "' to the mapper, because the EntityID ", state->entityID, " already exists."),
        {{"context", &sync}});
  } else if (sync.Input()) {
    bridge_.inputManager()->AddInput(*sync.Input());
  }
}

/// False for one of an earlier connection.
bool EntitiesManager::Unmap(const NetworkEntityState& state) {
  const Entity entity = state.entityID;
  const auto mapped = GetNetworkEntityStateForEntity(entity);
  // Compares the state itself and not just the id, since the id may be mapped to another state by
  // now, whose record and input must stay.
  if (mapped.get() != &state) return false;
  records_.Remove(entity);
  networkEntities_.Remove(entity);
  sync::IQuellinInput* input = state.sync ? state.sync->Input() : nullptr;
  if (input) bridge_.inputManager()->RemoveInput(*input);
  return true;
}

/// It lives on, and no object will come for it.
void EntitiesManager::Ignore(const Entity& entity) {
  // Removing the record first drops its offer, update, commands and waiting arrival. The fresh one
  // carries only the mark, by which UpdateNetworkedEntity and AddDelayedCommand keep nothing more
  // for this entity.
  records_.Remove(entity);
  records_[entity].prospect = Prospect::Ignored;
}

// For an object that goes away here. With authority over the state, its entity ends for everybody;
// without it, the entity lives on elsewhere and is ignored. Unmap has to come before Ignore,
// because it removes the record that would hold the mark.
void EntitiesManager::DestroyAuthorityNetworkEntityState(const NetworkEntityState& state) {
  const Entity entity = state.entityID;
  if (!Unmap(state)) return;
  if (ControlsState(AuthorityOver(entity))) {
    client_.DestroyEntity(entity);
    const bool outlivesMaker =
        state.sync && state.sync->lifetimeType == sync::LifetimeType::Persistent;
    // A persistent entity would stay if this client left before the server heard of its end. It is
    // remembered until SyncAndSend sees that the message has arrived, or TakeAlong flushes it.
    if (outlivesMaker) ended_.push_back(entity);
  } else {
    Ignore(entity);
  }
}

// Remembers a unique object that was thrown away while its entity is not this client's to destroy.
// CreateNetworkedEntity asks thrownAway_ when an entity with that unique id comes, and ignores it
// on a match.
void EntitiesManager::EndOnceBack(const QuellinSync& sync) {
  auto state = sync.EntityState();
  if (state &&
      (state->HasStateAuthority() || GetNetworkEntityStateForEntity(state->entityID) != state)) {
    state = nullptr;  // it ends with the object, or has
  }
  for (const auto& [entity, record] : records_) {  // one that is off has yet to claim its entity
    if (!record.offer || record.offer->UniqueId() != sync.quellinUUID) continue;
    state = record.offer->state;
    break;
  }
  // When no entity is known, an invalid one is entered, and the unique id is all there is to go
  // by.
  thrownAway_.Add(sync.quellinUUID, state ? state->entityID : Entity());
  // The entity is here already and won't be announced again, so it is ignored at once.
  if (state) Ignore(state->entityID);
}

// Destroys the entities of objects that were just made, as far as this client decides over them.
// Flush then gets them together with the persistent ones whose end is still under way, and ended_
// is left empty.
void EntitiesManager::TakeAlong() {
  for (const auto& [entity, state] : networkEntities_) {
    const bool isNew = state->sync && state->sync->departure.IsJustMade();
    if (!isNew || !ControlsState(AuthorityOver(entity))) continue;
    client_.DestroyEntity(entity);
    ended_.push_back(entity);
  }
  if (!ended_.empty()) client_.Flush(std::exchange(ended_, {}));
}

// Entities that others make.

void EntitiesManager::CreateNetworkedEntity(const Entity& entity,
                                            const IncomingEntityUpdate& update) {
  auto info = Impl::GetSpawnInfo(update, bridge_.InstantiationScene(), logger_);
  // It names an asset, but there is no spawn info for it: its template may be in a scene that has
  // yet to open. The whole update is kept, so that MeetNewTemplates can start over with it.
  if (!info && update.components.Updates().Find(BuiltIn::AssetId)) {
    Record& record = records_[entity];
    record.prospect = Prospect::Unknown;
    record.update = update;
    return;
  }
  if (!info || thrownAway_.Take(info->uniqueId, entity)) return Ignore(entity);
  if (info->clientId && info->connectionType) {
    Ignore(entity);  // unless there is a template for it
    // The connection entity over which this client has authority is its own.
    if (update.meta.hasStateAuthority) connectionEntityID_ = entity;
    // The entity then stays ignored, and no template is asked for.
    if (!bridge_.enableClientConnections) return;
  }
  info->bridge = &bridge_;
  info->componentUpdates = update.components.Updates();
  // The arrival is moved into the task, which may still be waiting when this call has returned and
  // update is gone.
  LoadTemplate({update.meta, update.channelID, std::move(*info)}).Forget();
}

/// After another scene has opened, which can be long after it was loaded.
void EntitiesManager::MeetNewTemplates() {
  auto open = engine::Scenes::All();
  std::erase_if(open, [](engine::Scene scene) { return !scene.IsLoaded(); });
  // This runs for each object that joins, so the records are searched only when the list of loaded
  // scenes differs from the last one.
  if (std::exchange(scenes_, open) == open) return;
  std::vector<IncomingEntityUpdate> creations;
  for (auto& [entity, record] : records_) {
    const auto scene = bridge_.InstantiationScene();
    if (record.prospect != Prospect::Unknown || !Impl::FindTemplate(*record.update, scene))
      continue;
    // No longer Unknown, so the next change of scenes doesn't pick it up a second time.
    record.prospect = Prospect::Expected;
    // Later updates were merged into the kept one, so the entity starts from its present values.
    creations.push_back(*std::exchange(record.update, {}));
  }
  // After the loop, because CreateNetworkedEntity changes records_, which the loop walks through.
  for (const auto& creation : creations) CreateNetworkedEntity(creation.GetEntity(), creation);
}

engine::Task<> EntitiesManager::LoadTemplate(Arrival arrival) {
  // HandleDisconnected raises connection_. A task that began before then gives up, even if the new
  // connection has an entity with the same id.
  const int connection = connection_;
  auto& info = arrival.info;
  const Entity entity = arrival.meta.entityId;
  // Must be asked after each wait, as the bridge, the connection or the entity may have gone. The
  // bridge is tested before the client is touched.
  const auto isWanted = [&] {
    return info.bridge && connection == connection_ && client_.EntityExists(entity);
  };
  if (info.connectionType) {
    info.templateSync =
        co_await bridge_.ClientConnections()->GetTemplate(client_.ClientID(), *info.connectionType);
  } else {
    auto* config = QuellinSyncConfigRegistry::Instance().TryGetFromAssetId(
        info.assetId, bridge_.InstantiationScene());
    if (!config) co_return;
    const engine::Hold memory(config);
    // The first refusal isn't final, since the maker may not be known yet. After the pause the
    // limit is worked out anew, and only a second refusal leaves the entity out.
    if (!Admit(entity, *config)) {
      co_await engine::Delay(kSecondsUntilItsMakerIsKnown);
      if (!isWanted()) co_return;
      if (!Admit(entity, *config)) co_return LeaveOut(entity, *config);
    }
    info.templateSync = co_await config->objectProvider->LoadAsset(config->id);
  }
  if (!isWanted()) co_return;  // loading may have taken a while

  // For a connection, having no template is a valid answer: it is entered among the client
  // connections without an object.
  if (info.connectionType && !info.templateSync) {
    AddConnection(arrival);
  } else {
    // The template was chosen by the kind of connection, so its own asset id is the one by which
    // Claim can match the object.
    if (info.connectionType) info.assetId = info.templateSync->quellinSyncConfig->id;
    Instantiate(arrival);
  }
}

/// Whether so many people as are there may have brought so many objects of a template. The server
/// doesn't say whose an entity is, but tells of clients and entities as they have come: what
/// somebody brings in masses doesn't take the place of those who come after him.
bool EntitiesManager::Admit(const Entity& entity, const sync::QuellinSyncConfig& config) {
  const auto& clients = *bridge_.ClientConnections();
  const std::size_t others = clients.GetOther(ConnectionType::Client).size();
  const std::int32_t id = config.GetNetworkAssetId();
  const auto isLikeIt = [=](const auto& entry) { return entry.value.countsAs == id; };
  // With mostPerClient at 100 and three other clients the limit is 16 + 3 * 100 = 316. The entity
  // that comes when 316 are counted is turned down.
  const auto most = static_cast<std::ptrdiff_t>(kMostSpare + others * config.mostPerClient);
  // With no other client known, or with a simulator there, the number of people says nothing about
  // the number of objects, so there is no limit.
  const bool canTell = others > 0 && !clients.GetSimulator();
  if (canTell && std::ranges::count_if(records_, isLikeIt) >= most) return false;
  // The record outlasts the claim, so an object counts for as long as its entity is mapped, not
  // just until it is made.
  records_[entity].countsAs = id;
  return true;
}

void EntitiesManager::LeaveOut(const Entity& entity, const sync::QuellinSyncConfig& config) {
  Ignore(entity);
  // One warning for each connection: HandleDisconnected clears the flag.
  if (std::exchange(hasLeftOut_, true)) return;
  logger_.Warning("Somebody brings far more objects than people do. Most of them are left out.",
                  {{"template", config.name}});
}

/// A connection without an object.
void EntitiesManager::AddConnection(const Arrival& arrival) {
  bridge_.ClientConnections()->Add(std::make_shared<QuellinClientConnection>(
      bridge_, arrival.meta.entityId, *arrival.info.clientId, *arrival.info.connectionType,
      arrival.meta.hasStateAuthority));
}

/// While it waits, it may have been hung on something else, or on nothing.
Entity EntitiesManager::ParentOf(const Arrival& arrival) const {
  // The latest word counts. Say the entity came hanging on 5: without a kept update the answer is
  // 5, with one that names 9 it is 9, and with one that removes the component it is the invalid
  // entity, which means no parent.
  const Record* record = records_.Find(arrival.meta.entityId);
  if (!record || !record->update) return arrival.info.connectedEntity;
  const DeltaComponents& since = record->update->components;
  if (const auto* change = since.Updates().Find(BuiltIn::ConnectedEntity)) {
    return bindings::ISchema::Instance()->ExtractConnectedEntityID(*change->data);
  }
  const auto& removed = since.Destroys();
  const bool isFree = std::ranges::find(removed, BuiltIn::ConnectedEntity) != removed.end();
  return isFree ? Entity() : arrival.info.connectedEntity;
}

bool EntitiesManager::IsParentThere(const Arrival& arrival) const {
  const Entity parent = ParentOf(arrival);
  return !parent.IsValid() || networkEntities_.Contains(parent);
}

/// What has its object already needn't wait for its turn.
bool EntitiesManager::IsTurnOf(const Arrival& arrival) const {
  const bool hasObject = arrival.info.isFromGroup ||
                         bridge_.uniquenessManager()->Find(arrival.info.uniqueId) != nullptr;
  // Time alone isn't enough. Once something waits for its turn, newcomers queue as well, or they
  // would overtake it whenever a little time is left.
  return hasObject || (!isTurnAwaited_ && IsTimeLeft());
}

bool EntitiesManager::IsTimeLeft() const {
  // The limit itself still counts as time left, so even with a budget of 0 an object can be made
  // while nothing has been spent.
  return making_.Spent() <= bridge_.secondsForNewObjects;
}

/// From who looks; of something that hangs on another object, how far that is.
float EntitiesManager::DistanceOf(const Arrival& arrival) const {
  const auto* camera = engine::Camera::Main();
  // Without a camera all are equally near, and NextWaiting goes by their numbers alone.
  if (!camera) return 0;
  const auto* parent = bridge_.GetQuellinSyncForEntity(ParentOf(arrival));
  return Distance(camera->GetTransform().Position(),
                  parent ? parent->GetTransform().Position() : arrival.info.position);
}

void EntitiesManager::Instantiate(Arrival& arrival) {
  const Entity entity = arrival.meta.entityId;
  // Kept apart from the arrival, which MakeObject may move into a record, so that the error
  // message can still name the template.
  const engine::Ref<QuellinSync> templateSync = arrival.info.templateSync;
  try {
    const sync::ActiveSceneScope scene(bridge_.InstantiationScene());
    // The handlers that AnnounceCreated calls run inside this too, so their time counts against
    // the budget.
    making_.Spend([&] {
      if (const auto state = MakeObject(arrival)) AnnounceCreated(state);
    });
  } catch (...) {
    logger_.Error(log::Error::ToolkitEntitiesManagerInstantiationException,
                  TextOf("Failed to instantiate '",
                         templateSync ? templateSync->Owner().name : "a missing template",
                         "': ", std::current_exception()),
                  {{"context", templateSync}});
    // Otherwise the next object that is like it would stand for it.
    Ignore(entity);
  }
}

/// None when the object has to wait.
std::shared_ptr<NetworkEntityState> EntitiesManager::MakeObject(Arrival& arrival) {
  auto& info = arrival.info;
  const QuellinSync& templateSync = *info.templateSync;
  const Entity entity = arrival.meta.entityId;
  const bool isTurn = IsTurnOf(arrival), mustWait = !isTurn || !IsParentThere(arrival);
  // An object that comes with the one around it may claim its entity before that has its own.
  std::shared_ptr<NetworkEntityState> state;
  // A member of a group is put on offer even if it has to wait, while others are offered only when
  // their object can be made now.
  if (info.isFromGroup || !mustWait) state = OfferOnce(arrival);
  if (mustWait) {
    // Only a missing turn makes the others queue. One that lacks its parent doesn't hold up those
    // that could be made.
    isTurnAwaited_ = isTurnAwaited_ || !isTurn;
    Record& record = records_[entity];
    // A record with an offer got its number from Put and keeps it. The number settles the order
    // among those equally far away.
    if (!record.offer) record.number = ++count_;
    record.waiting = std::move(arrival);
    return nullptr;
  }
  // Taken means that an object for the unique id exists, registered or still to join from a scene.
  // Nothing is made then, and the offer waits for that object.
  const bool isTaken = bridge_.uniquenessManager()->FindUniqueObjectForNewRemoteNetworkEntity(
                           info, [&] { networkEntities_.Remove(entity); }) ||
                       IsInScene(info);
  // An object that is switched off with something above it claims the entity later, and no other.
  Record* record = records_.Find(entity);
  if (isTaken && record && record->offer) record->offer->assetId.clear();
  if (isTaken || info.isFromGroup) return state;
  if (record && record->offer) record->offer->assetId = info.assetId;  // what is made has no id yet

  const sync::QuellinBridgeStore::Instantiating instantiating(bridge_);
  // A space may know who is there. What it has brought itself is its own, and no person.
  engine::SceneObject& original = templateSync.Owner();
  if (!engine::Foreign::Is(original)) engine::Foreign::Show(original);
  if (!info.rotation) info.rotation = templateSync.GetTransform().Rotation();
  const sync::QuellinSyncConfig& config = *templateSync.quellinSyncConfig;
  // A unique id that isn't of the run belongs to something a scene brings. Where the template asks
  // for it, this client makes a plain copy and hides it, without the template's own instantiator.
  const bool isElsewhere = config.isHiddenElsewhere && !info.uniqueId.empty() &&
                           !sync::UniquenessManager::IsOfRun(info.uniqueId);
  auto* made = isElsewhere ? sync::DefaultInstantiator().Instantiate(info)
                           : config.objectInstantiator->Instantiate(info);
  if (!made) return state;
  if (isElsewhere) made->departure.HideStandIn();
  // The parts below the root are marked as well, including those switched off. FindCopy goes by
  // this mark when a scene's own object comes later and takes over.
  for (QuellinSync* part : made->Owner().GetAllDownwards<QuellinSync>(engine::Seen::All)) {
    part->departure.isMadeInRun = true;
    part->departure.SetOwn(false);
  }
  return state;
}

/// Whether the entity's object is in a scene, and yet to join: it is switched off, or the scene is
/// just opening.
bool EntitiesManager::IsInScene(const sync::SpawnInfo& info) const {
  if (info.uniqueId.empty()) return false;
  const auto isMeant = [&](const QuellinSync* each) {
    // An object that hasn't joined may have no quellinUUID yet. The id it has from its scene is
    // compared then.
    const std::string& id = each->quellinUUID.empty() ? each->sceneInstanceUUID : each->quellinUUID;
    return id == info.uniqueId && !each->EntityState() && each->quellinSyncConfig &&
           each->quellinSyncConfig->id == info.assetId;
  };
  for (const engine::Scene& scene : engine::Scenes::All()) {
    // Objects in scenes of another bridge are not for this one's entities.
    if (sync::QuellinBridgeStore::TryGetBridge(scene) != &bridge_) continue;
    for (const engine::SceneObject* root : scene.Roots()) {
      if (std::ranges::any_of(root->GetAllDownwards<QuellinSync>(engine::Seen::All), isMeant)) {
        return true;
      }
    }
  }
  return false;
}

/// It may have been on offer since before it had to wait.
std::shared_ptr<NetworkEntityState> EntitiesManager::OfferOnce(const Arrival& arrival) {
  const auto& [meta, channel, info] = arrival;
  const Entity& entity = meta.entityId;
  const Record* known = records_.Find(entity);
  // The same state is handed out again, so a group member that waited doesn't end up with two
  // states for one entity.
  if (known && known->offer) return known->offer->state;

  auto state = std::make_shared<NetworkEntityState>(entity, core::Authority(meta), info.uniqueId);
  state->isOrphaned = meta.isOrphan;
  state->networkInstantiated = true;
  if (info.clientId && info.connectionType) {
    state->clientConnection = std::make_shared<QuellinClientConnection>(
        bridge_, entity, *info.clientId, *info.connectionType, state->HasStateAuthority());
  }

  const bool isMeantById =
      !info.uniqueId.empty() &&
      info.templateSync->unsyncedEntityPriority == sync::UnsyncedNetworkEntityPriority::UniqueId;
  Offer offer{state, info.componentUpdates, {}, channel, info.assetId};
  if (meta.hasMeta) offer.lod = meta.lod;
  // Without an asset id only the unique id matches in Claim, so another object of the same
  // template can't take the offer. MakeObject sets it again just before it makes an object from
  // the template.
  if (info.isFromGroup || isMeantById) offer.assetId.clear();
  // This client's own may have been made too late, and the server has yet to say so.
  for (auto& [other, record] : records_) {
    if (record.offer && record.offer->UniqueId() == info.uniqueId) record.offer.reset();
  }
  Put(std::move(offer));
  return state;
}

void EntitiesManager::Put(Offer offer) {
  Record& record = records_[offer.state->entityID];
  // The number is new even if the record had one, so an entity that LeaveBehind offers again
  // counts as the latest.
  record.number = ++count_;
  record.offer = std::move(offer);
}

// Catches what handlers throw. If it got through, Instantiate would take the object for a failed
// one and ignore its entity, although the object is there.
void EntitiesManager::AnnounceCreated(const std::shared_ptr<NetworkEntityState>& state) {
  try {
    if (state->clientConnection) bridge_.ClientConnections()->Add(state->clientConnection);
    bridge_.OnNetworkEntityCreatedInvoke(state);
  } catch (...) {
    logger_.Error(
        log::Error::ToolkitEntitiesManagerPostNetworkCreateException,
        TextOf("OnNetworkEntityCreatedInvoke exception in handler: ", std::current_exception()));
  }
}

void EntitiesManager::RunDelayedInstantiations() {
  MeetNewTemplates();
  bridge_.uniquenessManager()->LetComeAgain();
  // Cleared before the loop, or IsTurnOf would send each arrival straight back to wait.
  isTurnAwaited_ = false;
  while (IsTimeLeft()) {
    Record* next = NextWaiting();
    if (!next) return;
    Arrival arrival = std::move(*next->waiting);
    // Emptied before Instantiate, which may store the arrival in the record again. The pointer
    // isn't used after that, since records_ may change.
    next->waiting.reset();
    const Entity entity = arrival.meta.entityId;
    if (const auto claimed = GetNetworkEntityStateForEntity(entity)) {
      AnnounceCreated(claimed);  // a member of a group has not waited
    } else if (client_.EntityExists(entity)) {
      Instantiate(arrival);
    }
  }
  // If some are left that could be made, newcomers queue behind them until the next call.
  isTurnAwaited_ = NextWaiting() != nullptr;
}

/// The nearest one whose parent is there.
EntitiesManager::Record* EntitiesManager::NextWaiting() {
  Record* next = nullptr;
  std::pair<float, std::uint64_t> best;
  for (auto& [entity, record] : records_) {
    if (!record.waiting || !IsParentThere(*record.waiting)) continue;
    // Distance goes first, then the number: of (4, 12), (4, 9) and (7, 1) the second is next.
    // Distances are measured anew on each call, as the camera and the parents move.
    const std::pair turn(DistanceOf(*record.waiting), record.number);
    if (next && best <= turn) continue;
    next = &record;
    best = turn;
  }
  return next;
}

// What happens to them.

void EntitiesManager::UpdateNetworkedEntity(const Entity& entity,
                                            const IncomingEntityUpdate& update) {
  const auto state = GetNetworkEntityStateForEntity(entity);
  // Without an object the changes are merged into one update that waits in the record.
  // ApplyDelayedUpdates brings it here again, and ParentOf reads it meanwhile.
  if (!state) {
    Record& record = records_[entity];
    if (record.update) {
      record.update->Merge(update);
    } else if (record.prospect != Prospect::Ignored) {
      record.update = update;
    }
    return;
  }
  state->isOrphaned = update.meta.isOrphan;
  QuellinSync* sync = state->sync.Get();
  if (!sync || !sync->IsBeingSynced()) return;  // on its way out it stays where it hangs
  const engine::HoldAll memory;
  sync->authority.HearOthers();
  sync::QuellinSyncUpdater& updater = *sync->Updater();
  // Removals go first, so a component that is removed and set in the same update ends with its
  // value. The parent comes after both, as either may concern it.
  updater.ApplyComponentDestroys(update.components.Destroys());
  updater.ApplyComponentUpdates(update.components.Updates());
  updater.ApplyConnectedEntityChanges();
  if (sync->archetype.generatesArchetypeDefinition) sync->SetObservedLodLevel(update.meta.lod);
}

void EntitiesManager::ApplyDelayedUpdates(const Entity& entity) {
  Record* record = records_.Find(entity);
  if (record && record->update) {
    // Taken out of the record first. The entity has to be mapped by now, or UpdateNetworkedEntity
    // would just store the update again.
    UpdateNetworkedEntity(entity, *std::exchange(record->update, {}));
  }
}

// True means the command is kept until the object is there. It is false when the entity is mapped
// already, is ignored, or has 256 commands waiting, so the 257th is not kept.
bool EntitiesManager::AddDelayedCommand(const std::shared_ptr<IEntityCommand>& command) {
  const Entity& entity = command->entity;
  if (networkEntities_.Contains(entity)) return false;
  Record& record = records_[entity];
  if (record.prospect == Prospect::Ignored) return false;
  if (record.commands.size() >= kMostDelayedCommands) return false;
  record.commands.push_back(command);
  return true;
}

void EntitiesManager::ApplyDelayedCommands(const Entity& entity) {
  const auto state = GetNetworkEntityStateForEntity(entity);
  if (!state) {
    logger_.Error(log::Error::ToolkitEntitiesManagerDelayedCommands, {{"id", entity}});
    return;
  }
  Record* record = records_.Find(entity);
  if (!record) return;
  // The list is taken out before the first command runs, since a handler may change the records.
  // It may also destroy the object, so that is tested before each command.
  for (const auto& command : std::exchange(record->commands, {})) {
    if (state->sync) state->sync->commands.HandleCommand(*command, command->target);
  }
}

// Takes the entity by value, because the caller's may be part of a record or state that goes away
// in here.
void EntitiesManager::DestroyNetworkedEntity(Entity entity, DestroyReason reason) {
  if (!entity.IsValid()) {
    logger_.Warning(log::Warning::ToolkitEntitiesManagerRemoteEntityInvalid,
                    "We can't delete an entity with ID 'default', this call to "
                    "'DestroyNetworkedEntity' will be ignored.");
    return;
  }
  bridge_.ClientConnections()->Remove(entity);
  records_.Remove(entity);
  const auto state = GetNetworkEntityStateForEntity(entity);
  if (state && state->sync && reason == DestroyReason::DuplicateDestroy) {
    DestroyDuplicate(state);
  } else if (state) {
    WarnOf(reason, *state);
    // The object goes while its entity is still mapped, so handlers of the event can look it up.
    // What is left of it afterwards, such as a member of a larger object, returns to its whole.
    DestroyObject(state, reason);
    Unmap(*state);
    if (state->sync) state->sync->departure.ComeBackToWhole();
  }
  // Once more, because handlers may have caused a new record for the entity since the first
  // removal.
  records_.Remove(entity);
}

/// Somebody else's object with the same unique id was there first. This one may stand for it.
void EntitiesManager::DestroyDuplicate(const std::shared_ptr<NetworkEntityState>& state) {
  const engine::HoldAll memory;
  QuellinSync& sync = *state->sync;
  // A child from a group is neither destroyed nor switched off by itself, but it can still be
  // given the other entity below.
  if (!sync.isChildFromSyncGroup) {
    if (sync.replacementStrategy == sync::UniqueObjectReplacementStrategy::Destroy) {
      DestroyObject(state, DestroyReason::DuplicateDestroy);
    } else {
      sync.departure.SetActive(false);
    }
  }
  // On true the object no longer stands for the old state, whose mapping goes.
  if (bridge_.uniquenessManager()->ReplaceRemoteDuplicatedEntity(sync, *state)) Unmap(*state);
}

// Speaks up only for the three reasons that tell of a limit or a missing right. It must run before
// the object is destroyed, as it takes the name from there.
void EntitiesManager::WarnOf(DestroyReason reason, const NetworkEntityState& state) const {
  const std::string name = state.sync ? state.sync->Owner().name : "";
  const Entity& entity = state.entityID;
  if (reason == DestroyReason::MaxEntitiesReached) {
    logger_.Warning(
        log::Warning::ToolkitEntitiesManagerMaxEntities,
        TextOf("Max entity count exceeded. Entity '", name, "'[", entity, "] will be destroyed."));
  } else if (reason == DestroyReason::MaxQueriesReached) {
    logger_.Warning(log::Warning::ToolkitEntitiesManagerMaxQueries,
                    TextOf("Max query count exceeded. Entity `", name, "`[", entity,
                           "] with the query will be destroyed. See: ",
                           GetDocsUrl(DocumentationKeys::MaxQueryCount)));
  } else if (reason == DestroyReason::UnauthorizedCreate) {
    logger_.Warning(log::Warning::ToolkitEntitiesManagerUnauthorizedCreate,
                    TextOf("This client is unauthorized to create entities because "
                           "HostAuthority.CreateEntities feature is enabled. Entity '",
                           name, "' [", entity, "] will be destroyed"));
  }
}

void EntitiesManager::DestroyObject(const std::shared_ptr<NetworkEntityState>& state,
                                    DestroyReason reason) {
  // A member of a larger object isn't destroyed alone, and no event is raised for it.
  if (!state->sync || state->sync->departure.Whole()) return;
  bridge_.OnNetworkEntityDestroyedInvoke(state, reason);
  // Tested again, since a handler of the event may have destroyed the object.
  if (state->sync) state->sync->departure.HandleNetworkedDestruction(false);
}

void EntitiesManager::HandleDisconnected() {
  ++connection_;
  thrownAway_.HandleDisconnected();
  // Two full passes: all objects leave parents that go before the first one ends. In a single pass
  // a parent could take along a child whose turn had yet to come.
  EndConnectionOfAll(&sync::SyncDeparture::LeaveParentThatGoes);
  EndConnectionOfAll(&sync::SyncDeparture::EndConnection);
  // Only after both passes, which read the objects from this map.
  networkEntities_.Clear();
  records_.Clear();
  connectionEntityID_ = Entity();
  hasLeftOut_ = isTurnAwaited_ = false;
}

void EntitiesManager::EndConnectionOfAll(void (sync::SyncDeparture::*step)()) {
  // A copy, because ending an object may unmap it or others during the loop.
  const auto entities = networkEntities_;
  for (const auto& [entity, state] : entities) {
    QuellinSync* sync = state->sync.Get();
    // An earlier step may have destroyed this object.
    if (!sync) continue;
    try {
      (sync->departure.*step)();
    } catch (...) {
      logger_.Error(log::Error::ToolkitEntitiesManagerHandleDisconnected,
                    TextOf("An exception occured in HandleDisconnected with entity ",
                           sync->Owner().name, " (", state->quellinUUID, ") with AuthorityType ",
                           state->authorityType.Value(), ".\n", std::current_exception()));
    }
  }
}

// The steps of the frame.

/// From the last to the first: the objects may leave and others join meanwhile. One that fails does
/// not hold up the others.
template <class Call>
void EntitiesManager::ForEachObject(std::string_view function, Call call) {
  for (std::size_t i = networkEntities_.Count(); i-- > 0;) {
    // A call may remove several. If only 5 are left after the call for index 7, then 6 and 5 are
    // skipped and it goes on with 4.
    if (i >= networkEntities_.Count()) continue;
    QuellinSync* sync = networkEntities_.begin()[i].value->sync.Get();
    if (!sync || !sync->Updater()) continue;
    try {
      call(*sync, *sync->Updater());
    } catch (...) {
      bridge_.HandleException(function, std::current_exception());
    }
  }
}

void EntitiesManager::InterpolateBindings(InterpolationLoop loop) {
  ForEachObject("Interpolate", [=](QuellinSync& sync, sync::QuellinSyncUpdater& updater) {
    // The object's setting can name more than one loop, so it is handled in each of those it
    // contains.
    if (Contains(sync.interpolationLocation, loop)) updater.InterpolateBindings();
  });
}

void EntitiesManager::InvokeCallbacks(InterpolationLoop loop) {
  ForEachObject("InvokeCallbacks", [=](QuellinSync& sync, sync::QuellinSyncUpdater& updater) {
    if (Contains(sync.interpolationLocation, loop)) updater.InvokeCallbacks();
  });
}

void EntitiesManager::SampleBindings(InterpolationLoop loop) {
  // Read once, so all objects of this step are sampled for the same moment.
  const double time = bridge_.NetworkTimeAsDouble();
  ForEachObject("Sample", [=](QuellinSync& sync, sync::QuellinSyncUpdater& updater) {
    if (Contains(sync.interpolationLocation, loop)) updater.SampleBindings(time);
  });
}

void EntitiesManager::SyncAndSend() {
  const double time = bridge_.NetworkTimeAsDouble();
  const AbsoluteSimulationFrame frame = bridge_.ClientSimulationFrame();
  ForEachObject("SyncAndSend", [&](QuellinSync& sync, sync::QuellinSyncUpdater& updater) {
    const auto state = sync.EntityState();
    // An object that refuses authority can't carry on for a maker that is gone, so it ends here
    // instead of sending.
    if (state && RefusesAuthority(sync, *state) && HasLostMaker(*state)) return End(*state);
    updater.SyncAndSend(time, frame);
  });
  thrownAway_.Step();
  if (ended_.empty()) return;
  // A client that can't tell what has arrived gives no reason to wait, and the list is emptied at
  // once.
  const auto* delivery = dynamic_cast<const core::IDelivery*>(&client_);
  std::erase_if(ended_,
                [&](const Entity& each) { return !delivery || delivery->HasArrived(each); });
}

/// Its maker has left it to this client, or to nobody. Only he could have ended it.
bool EntitiesManager::HasLostMaker(const NetworkEntityState& state) const {
  return state.isOrphaned || ControlsState(AuthorityOver(state.entityID));
}

/// For all if this client decides over it, else for this one.
void EntitiesManager::End(const NetworkEntityState& state) {
  const Entity entity = state.entityID;
  // Asked before anything is destroyed, since the answer is needed again below.
  const bool isMine = ControlsState(AuthorityOver(entity));
  if (isMine) client_.DestroyEntity(entity);
  DestroyNetworkedEntity(entity, DestroyReason::ClientDestroy);
  // Must come last: DestroyNetworkedEntity removes the record, and the mark with it.
  if (!isMine) Ignore(entity);
}

}  // namespace quellin::bridge
