/*
 * Ties a scene object to its networked entity. On creation it bakes its bindings from the stored
 * script; once enabled it finds a bridge, makes its updater and, when connected, joins: it takes
 * over an entity state, applies what has arrived and tells its listeners. The state is shared with
 * others, so the object listens to its authority only between Take and ClearEntityState. Listeners
 * and synced members may take the object out at many points, which is why Join checks again after
 * them.
 */
#include "quellin/sync/QuellinSync.h"

#include <algorithm>

#include "engine/loop/MainThread.h"
#include "engine/physics/Rigidbody.h"
#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/Failures.h"
#include "quellin/foundation/Log.h"
#include "quellin/sync/AuthorityManager.h"
#include "quellin/sync/IQuellinInput.h"
#include "quellin/sync/QuellinClientConnection.h"
#include "quellin/sync/QuellinSyncBaked.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"
#include "quellin/sync/TemplateSyncGroup.h"
#include "quellin/sync/UniquenessManager.h"

namespace quellin::sync {
namespace {

/// Members that are set meanwhile may remove bindings.
template <class Call>
void ForEach(const std::vector<std::unique_ptr<bindings::Binding>>& bindings, Call call) {
  const engine::HoldAll memory;
  std::vector<const bindings::Binding*> all;
  for (const auto& binding : bindings) all.push_back(binding.get());
  // Each pointer is looked up again before its call: a binding that an earlier call removed is
  // skipped, and one that was added meanwhile isn't visited in this round.
  for (const auto* each : all) {
    const auto found =
        std::ranges::find(bindings, each, [](const auto& binding) { return binding.get(); });
    if (found != bindings.end()) call(**found);
  }
}

}  // namespace

QuellinSync::QuellinSync() : logger_(Log::GetLogger<QuellinSync>(this)) {}
QuellinSync::~QuellinSync() = default;

void QuellinSync::WhenCreated() {
  if (!quellinSyncConfig) {
    logger_.Warning(log::Warning::ToolkitSyncMissingConfig,
                    "\"" + Owner().name +
                        "\" was loaded without a matching QuellinSyncConfig. Make it a networked "
                        "template and register that.");
    return;
  }
  // Without a place in the schema the object stays local: no bindings are baked, and WhenEnabled
  // doesn't initialize it either.
  if (!quellinSyncConfig->includeInSchema) return;
  QuellinSyncConfigRegistry::Instance().Bring(*quellinSyncConfig, Owner().GetScene());
  // An id that was set before creation wins over the one stored with the scene.
  if (quellinUUID.empty()) quellinUUID = sceneInstanceUUID;
  if (quellinSyncConfig->isHiddenElsewhere && uniquenessType == UniquenessType::NoDuplicates &&
      UniquenessManager::IsOfRun(quellinUUID)) {
    engine::LogWarning("The id of " + Owner().name +
                           " should be a word: with a GUID it is taken for a thing that somebody "
                           "makes in the run, and seen by those who haven't opened its scene",
                       this);
  }
  input_ = Owner().Get<IQuellinInput>();
  body_ = Owner().Get<engine::Rigidbody>();
  const engine::Transform* above = GetTransform().Parent();
  // The search starts at the parent, so a group on this very object doesn't make it a child of
  // itself.
  auto* group = above ? above->Owner().GetUpwards<TemplateSyncGroup>(engine::Seen::All) : nullptr;
  isChildFromSyncGroup = group && group->IsChildFromSyncGroup(*this);
  BakeBindings();
}

void QuellinSync::BakeBindings() {
  if (bakedScriptType.empty()) {
    logger_.Warning(log::Warning::ToolkitSyncBakedScriptNoTypeStored,
                    "Couldn't load baked script for '" + Owner().name + "': it names none.");
    return;
  }
  bakedScript_ = QuellinSyncBaked::Find(bakedScriptType);
  if (!bakedScript_) {
    logger_.Warning(log::Warning::ToolkitSyncBakedScriptMissingType,
                    "Couldn't load baked script for '" + Owner().name +
                        "'.\nType not found: " + bakedScriptType);
    return;
  }
  for (const auto& settings : bindings) {
    // Caught for each binding, so that one without a row is logged and the rest are still baked.
    try {
      BakeBinding(settings);
    } catch (const std::exception& problem) {
      logger_.Error(
          log::Error::ToolkitBindingMissing,
          TextOf("No Baked Binding '", settings.guid, "' for '", Owner().name, "': ", problem));
    }
  }
}

void QuellinSync::BakeBinding(const bindings::BindingSettings& settings) {
  // Settings and baked rows meet by guid. A member row yields a binding in bindings_, a method row
  // a command in commands; a guid in neither throws, which BakeBindings turns into a log entry.
  const auto isMeant = [&](const auto& row) { return row.guid == settings.guid; };
  const auto& [name, members, methods, archetypeIndex, isGlobal, inputType] = *bakedScript_;
  if (const auto member = std::ranges::find_if(members, isMeant); member != members.end()) {
    bindings_.push_back(member->descriptor.InstantiateBinding(settings, member->field, *this));
  } else if (const auto command = std::ranges::find_if(methods, isMeant);
             command != methods.end()) {
    commands.AddBakedCommand(
        std::make_unique<bindings::CommandBinding>(command->descriptor, settings, *this),
        command->commandType);
  } else {
    throw std::invalid_argument(TextOf(name, " has no row for it"));
  }
}

template <class Test>
bindings::Binding* QuellinSync::FirstBinding(Test test) const {
  for (const auto& binding : bindings_) {
    // Validity is checked before the test, because tests such as the one in TryGetBinding
    // dereference the component.
    if (binding->IsValid() && test(*binding)) return binding.get();
  }
  return nullptr;
}

bindings::Binding* QuellinSync::TryGetBinding(const std::type_info& componentType,
                                              std::string_view name) const {
  return FirstBinding([&](const bindings::Binding& each) {
    const engine::Component& component = *each.settings.engineComponent;
    // Compares the exact type of the component; one of a derived class doesn't match.
    return typeid(component) == componentType && each.Name() == name;
  });
}

bindings::Binding* QuellinSync::TryGetBindingByGuid(std::string_view guid) const {
  return FirstBinding([&](const bindings::Binding& each) { return each.settings.guid == guid; });
}

bindings::Binding* QuellinSync::GetBindingForDescriptor(const bindings::Descriptor& descriptor,
                                                        engine::Component& component) const {
  return FirstBinding([&](const auto& each) { return each.IsFor(descriptor, component); });
}

bindings::Binding* QuellinSync::AddBinding(engine::Component& component,
                                           const bindings::Descriptor& descriptor) {
  // Null also means that the component has this binding already, not only that it can't be made.
  if (!bakedScript_ || GetBindingForDescriptor(descriptor, component)) return nullptr;
  const auto row = std::ranges::find_if(bakedScript_->members, [&](const auto& each) {
    // Several components of one type have rows with equal descriptors. If the first row's guid is
    // already bound, the second row is taken for the next component.
    return each.descriptor == descriptor && !TryGetBindingByGuid(each.guid);
  });
  if (row == bakedScript_->members.end()) {
    logger_.Error(log::Error::ToolkitBindingMissing,
                  TextOf("No Baked Binding '", descriptor.name, "' for '", Owner().name, "'."));
    return nullptr;
  }
  const bindings::BindingSettings settings{.engineComponent = &component,
                                           .guid = std::string(row->guid)};
  // Baked first, stored afterwards: should this throw, the list of settings stays as it was. The
  // row is a member's, so the new binding is the last in bindings_ when it is returned below.
  BakeBinding(settings);
  bindings.push_back(settings);
  if (updater_) updater_->BindingAdded();
  return bindings_.back().get();
}

bool QuellinSync::RemoveBinding(engine::Component& component,
                                const bindings::Descriptor& descriptor) {
  const auto found = std::ranges::find_if(
      bindings_, [&](const auto& each) { return each->IsFor(descriptor, component); });
  if (found == bindings_.end()) return false;
  // Taken out before the erase, because its guid is still needed to remove the matching settings
  // and the binding itself must outlive this call.
  auto removed = std::move(*found);
  bindings_.erase(found);
  std::erase_if(bindings, [&](const auto& each) { return each.guid == removed->settings.guid; });
  if (updater_) {
    updater_->BindingRemoved(std::move(removed));
  } else {  // it may be setting its member just now
    removed->settings.engineComponent = nullptr;
    // The task does nothing but own the binding, which is destroyed only when the main thread has
    // dealt with the task. The shared pointer makes the lambda copyable.
    engine::MainThread::Post([kept = std::shared_ptr(std::move(removed))] {});
  }
  return true;
}

void QuellinSync::WhenEnabled() {
  // An object that stands for a connection, or that has its updater already, isn't initialized
  // anew when it is switched on again.
  const bool isDrivenByConnection = entityState_ && entityState_->clientConnection;
  if (isDrivenByConnection || updater_) return;
  if (quellinSyncConfig && quellinSyncConfig->includeInSchema) Initialize();
}

void QuellinSync::Initialize() {
  if (!ConnectToBridge()) return;
  if (bridge_->IsConnected()) {
    HandleConnected();
    // Joining may have switched the object off, and then no authority is announced from here.
    if (!Owner().IsActive()) return;
  }
  authority.OnBecomesAuthority(HasStateAuthority(), HasInputAuthority());
}

bool QuellinSync::ConnectToBridge() {
  // Lifts a pending destruction first. An object that still has its updater and bridge then counts
  // as synced and goes on as it is.
  if (updater_) updater_->taggedForNetworkedDestruction = false;
  if (IsBeingSynced()) return true;
  // Stops listening to an earlier bridge, so that its connecting no longer reaches this object.
  ResetBridge();
  IQuellinBridge* bridge = QuellinBridgeStore::TryGetBridge(BridgeResolve, *this);
  if (!bridge || !bridge->Client()) {
    // Without a bridge that has a client there is nothing to sync with, so the component switches
    // itself off and Initialize stops.
    SetEnabled(false);
    return false;
  }
  bridge_ = bridge;
  bridge->OnConnectedInternal.Add(this, &QuellinSync::HandleConnected);
  logger_ = bridge->logger().With<QuellinSync>();
  logger_.SetContext(this);
  if (!updater_) updater_.reset(new QuellinSyncUpdater(*this, *bridge));

  // With NoDuplicates an id registered with the uniqueness manager replaces the object's own.
  // Other unique objects drop a stored id but keep one that was made in this run.
  if (uniquenessType == UniquenessType::NoDuplicates) {
    const std::string registered = bridge->uniquenessManager()->GetUniqueId();
    if (!registered.empty()) quellinUUID = registered;
  } else if (IsUnique() && !departure.isMadeInRun) {
    quellinUUID.clear();  // there may be several, also copies of one another
  }
  if (IsUnique() && quellinUUID.empty()) {
    quellinUUID = engine::NewGuid();
    // Remembered so that the branch above keeps this id when the object connects again.
    departure.isMadeInRun = true;
    departure.SetOwn(true);
  }
  return true;
}

void QuellinSync::ResetBridge() {
  if (bridge_) bridge_->OnConnectedInternal.Remove(this, &QuellinSync::HandleConnected);
}

bool QuellinSync::IsBeingSynced() const {
  return updater_ && !updater_->taggedForNetworkedDestruction && bridge_;
}

// Called by the bridge's signal as well as by Initialize; what Join throws is logged here and
// doesn't reach either caller.
void QuellinSync::HandleConnected() {
  try {
    Join();
  } catch (...) {
    HandleException("HandleConnected", std::current_exception());
  }
}

void QuellinSync::Join() {
  const engine::HoldAll memory;  // values and listeners may take the object out again
  auto joined = bridge_->entitiesManager()->SyncNetworkEntityState(*this);
  // Comes before the check for a state, as an object that gets none may have to be switched off
  // too.
  if (joined.mustBeDisabled) departure.SetActive(false);
  if (!joined.state) return;

  Take(joined.state);
  if (joined.channel) synchronizationChannel = Channel::GetByID(*joined.channel).name;
  ValidateSyncProperties();
  ConstructObjectName();

  // Comparing the state matters as well as the updater: a listener may have taken the object out
  // and let it join again with another entity, and then this run must not go on.
  const auto isStillIn = [&] { return updater_ && entityState_ == joined.state; };
  Raise("OnBeforeNetworkedInstantiation", OnBeforeNetworkedInstantiation, this);
  if (!isStillIn()) return;
  // Order counts here: first the values that came with the entity, then the updates held back for
  // it, then the commands, which may rely on those values. Interpolation runs afterwards, so that
  // OnNetworkedInstantiation finds the members up to date.
  if (joined.updates) {
    parent.Reset();  // it may have hung somewhere as an entity of this client's own
    updater_->ApplyComponentUpdates(*joined.updates);
    if (joined.lod && archetype.generatesArchetypeDefinition) SetObservedLodLevel(*joined.lod);
    bridge_->entitiesManager()->ApplyDelayedUpdates(entityState_->entityID);
    bridge_->entitiesManager()->ApplyDelayedCommands(joined.state->entityID);
    if (!isStillIn()) return;
    parent.LeaveUnlessHeld();
    updater_->PerformInterpolationOnAllBindings();
    if (HasStateAuthority()) ResetInterpolation(true);  // it goes on from what arrived last
  }
  parent.Connected();
  Raise("OnNetworkedInstantiation", OnNetworkedInstantiation, this);
  if (!isStillIn()) return;
  authority.OnBecomesAuthority(HasStateAuthority(), HasInputAuthority());
  authority.OnBecomesRemote(!HasStateAuthority(), !HasInputAuthority());
}

void QuellinSync::Take(std::shared_ptr<NetworkEntityState> state) {
  // Lets go of the former state first, or its authority changes would still reach this object.
  ClearEntityState();
  entityState_ = std::move(state);
  entityState_->authorityType.OnValueUpdated.Add(this, &QuellinSync::HandleAuthorityChanged);
  updater_->Restart();
  // The state's id replaces the object's own, even when it is empty.
  quellinUUID = entityState_->quellinUUID;
  if (entityState_->networkInstantiated) wasTemplateLoaded = true;
  if (const auto& connection = entityState_->clientConnection) {
    connection->sync = this;
    // A connection isn't bound to one scene, so its object must survive a change of scene.
    Owner().KeepAcrossScenes();
  }
}

void QuellinSync::ClearEntityState() {
  if (!entityState_) return;
  // The state may live on with its other owners, so the handler has to be removed before the
  // pointer is dropped.
  entityState_->authorityType.OnValueUpdated.Remove(this, &QuellinSync::HandleAuthorityChanged);
  entityState_ = nullptr;
}

void QuellinSync::HandleAuthorityChanged(const AuthorityType& before, const AuthorityType& now) {
  authority.OnAuthorityChanged(before, now);
}

bool QuellinSync::RequestAuthority(AuthorityType authorityType) {
  // Without a bridge the answer is false, here and in the three methods below; otherwise the
  // bridge's authority manager decides.
  return bridge_ && bridge_->authorityManager()->RequestAuthority(entityState_, authorityType);
}
bool QuellinSync::TransferAuthority(ClientID to, AuthorityType authorityType) {
  return bridge_ && bridge_->authorityManager()->TransferAuthority(entityState_, to, authorityType);
}
bool QuellinSync::AbandonAuthority() {
  return bridge_ && bridge_->authorityManager()->AbandonAuthority(entityState_);
}
bool QuellinSync::Adopt() {
  return bridge_ && bridge_->authorityManager()->Adopt(entityState_);
}

void QuellinSync::ValidateSyncProperties() {
  if (entityState_->IsMyClientConnection()) {
    ValidateClientConnection();
    return;
  }
  if (AuthorityTransfer() != AuthorityTransferType::NotTransferable) return;
  const bool isSteered = simulationType == SimulationType::ServerSideWithClientInput;
  // NotTransferable stays as it is for a session-based object that no client steers. With a
  // Persistent lifetime, or with client input, it becomes Stealing.
  if (!isSteered && lifetimeType != LifetimeType::Persistent) return;
  logger_.Warning(
      log::Warning::ToolkitSyncValidateTransferType,
      TextOf("NotTransferable is not supported ",
             isSteered ? "in ServerSideWithClientInput mode" : "when lifetime is Persistent",
             ". Forcing to Stealing"));
  authorityTransferConfig = AuthorityTransferConfig::Stealing;
}

/// This client's own connection stays with it and goes with it.
void QuellinSync::ValidateClientConnection() {
  const std::string scene = Owner().GetScene().IsValid() ? Owner().GetScene().Name() : "None";
  const auto text = [](auto value, std::string_view forcedTo) {
    return TextOf("Client connection templates should not be ", value, ", forcing to ", forcedTo);
  };
  if (AuthorityTransfer() != AuthorityTransferType::NotTransferable) {
    logger_.Warning(log::Warning::ToolkitSyncValidateTransferType,
                    text(authorityTransferConfig, "NotTransferable"),
                    {{"name", Owner().name}, {"scene", scene}});
  }
  authorityTransferConfig = AuthorityTransferConfig::NotTransferable;
  // Only reported: unlike transfer and lifetime, the simulation type isn't changed here.
  if (simulationType == SimulationType::ServerSideWithClientInput) {
    logger_.Error(log::Error::ToolkitSyncValidateSimulationType,
                  TextOf("Client connection templates should not be ", simulationType),
                  {{"name", Owner().name}, {"scene", scene}});
  }
  if (lifetimeType == LifetimeType::Persistent) {
    logger_.Warning(log::Warning::ToolkitSyncValidateLifetimeType,
                    text(lifetimeType, "SessionBased"), {{"name", Owner().name}, {"scene", scene}});
    lifetimeType = LifetimeType::SessionBased;
  }
}

void QuellinSync::ConstructObjectName() {
  // The test for an empty prefix also protects the loop below: an empty text is found everywhere,
  // erasing it changes nothing, and the loop would never end.
  if (!IsBeingSynced() || bridge_->NetworkPrefix().empty()) return;
  const std::string& prefix = bridge_->NetworkPrefix();
  std::string& name = Owner().name;
  if (HasStateAuthority()) {
    // Takes out every occurrence, searching on from where the last one was cut. With the prefix
    // "net:", "net:Lamp" becomes "Lamp".
    for (auto at = name.find(prefix); at != name.npos; at = name.find(prefix, at)) {
      name.erase(at, prefix.size());
    }
  } else if (name.find(prefix) == name.npos) {
    name.insert(0, prefix);
  }
}

void QuellinSync::ResetInterpolation(bool setToLastSamples) {
  resettingInterpolation_ = true;
  // While authority is awaited, a binding with a value of its own keeps it and isn't set back to
  // the last sample. Its interpolation is reset all the same.
  const bool isAwaited = authority.IsAwaited();
  ForEach(bindings_, [=](bindings::Binding& binding) {
    const bool isOwn = isAwaited && binding.HasOwnValue();
    if (setToLastSamples && !isOwn) binding.SetToLastSample();
    binding.ResetInterpolation();
  });
  resettingInterpolation_ = false;
  // Whoever decides over the object hears of no changes later on.
  if (setToLastSamples)
    ForEach(bindings_, [](auto& binding) { binding.InvokeValueSyncCallback(); });
}

void QuellinSync::SetObservedLodLevel(std::uint32_t level) {
  if (archetype.generatesArchetypeDefinition) {
    archetype.SetObservedLodLevel(static_cast<int>(level));
    return;
  }
  logger_.Warning(log::Warning::ToolkitSyncSetLODNoLODSupport,
                  "The method 'SetObservedLodLevel' was called, but this entity doesn't use LODs.",
                  {{"LOD", level}});
}

void QuellinSync::HandleException(std::string_view function,
                                  const std::exception_ptr& exception) const {
  // A canceled operation is no failure and isn't logged.
  if (WasCanceled(exception)) return;
  logger_.Error(log::Error::ToolkitSyncException,
                {{"function", function}, {"exception", exception}});
}

bool QuellinSync::HasParentWithQuellinSync() const {
  // A parent still pending in the updater decides over the connected one: if it is an invalid
  // entity the answer is false, even while the old parent is connected.
  if (updater_ && updater_->PendingParent()) return updater_->PendingParent()->IsValid();
  return parent.ConnectedEntity() != nullptr;
}

Entity QuellinSync::EngineObjectToEntityId(const engine::SceneObject* object) const {
  // Without a bridge the result is a default Entity, and null in the opposite direction below.
  return bridge_ ? bridge_->EngineObjectToEntityId(object) : Entity();
}
engine::SceneObject* QuellinSync::EntityIdToEngineObject(Entity entity) const {
  return bridge_ ? bridge_->EntityIdToSceneObject(entity) : nullptr;
}

}  // namespace quellin::sync
