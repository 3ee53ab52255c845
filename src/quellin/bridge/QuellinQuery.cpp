/*
 * Keeps a query registered with the client for as long as it is enabled and connected. A query
 * hangs on an entity: that of the networked object above it, or else one it creates for itself.
 * Update chooses the entity and calls Ask of the derived class; it runs at the start, on
 * connecting, after a shift of the floating origin, and in frames where something has changed. The
 * connection's end or the entity's destruction resets this state.
 */
#include "quellin/bridge/QuellinQuery.h"

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/DocumentationLinks.h"
#include "quellin/foundation/Log.h"

namespace quellin::bridge {

void QuellinQuery::WhenCreated() {
  sync_ = Owner().GetUpwards<QuellinSync>(engine::Seen::All);
  sync::IQuellinBridge* found = sync_ ? sync_->QuellinBridge() : nullptr;
  // Without a connection the choice of bridge is left to WhenStarted.
  if (found && found->IsConnected()) Follow(found);
}

/// By now a networked object that was created after the query has joined.
void QuellinQuery::WhenStarted() {
  if (bridge_) return;
  sync::IQuellinBridge* found = sync_ ? sync_->QuellinBridge() : nullptr;
  Follow(found ? found : sync::QuellinBridgeStore::TryGetBridge(BridgeResolve, *this));
  Update();
}

void QuellinQuery::Follow(sync::IQuellinBridge* found) {
  bridge_ = dynamic_cast<QuellinBridge*>(found);
  // A bridge of another kind, or one without a client, is of no use here: the query disables
  // itself, and Update stays idle as bridge_ is null.
  if (!bridge_ || !bridge_->Client()) {
    bridge_ = nullptr;
    SetEnabled(false);
    return;
  }
  bridge_->onConnected.Add(this, &QuellinQuery::HandleConnected);
  bridge_->onDisconnected.Add(this, &QuellinQuery::HandleDisconnected);
  bridge_->floatingOriginManager()->OnAfterFloatingOriginShifted.Add(this, &QuellinQuery::Update);
  bridge_->Client()->OnEntityDestroyed.Add(this, &QuellinQuery::HandleEntityDestroyed);
}

void QuellinQuery::EachFrame() {
  // The object may have lost its entity or got another since the last Update; the query has to
  // move along even if nothing else about it changed.
  const bool hasAnotherEntity = isCarriedByObject_ && entity_ != EntityOfObject();
  if (hasAnotherEntity || NeedsUpdate()) Update();
}

void QuellinQuery::Update() {
  if (!IsActiveAndEnabled() || !bridge_ || !bridge_->IsConnected()) return;
  ChooseEntity();
  if (!entity_.IsValid()) return;
  // Read after ChooseEntity, which clears isAsked_ when the entity changes. Otherwise a query
  // could be taken back from an entity that never had it.
  const bool wasAsked = isAsked_;
  isAsked_ = Ask(*bridge_->Client(), bridge_->ClientSimulationFrame());
  if (wasAsked && !isAsked_) TakeBack(*bridge_->Client());
}

void QuellinQuery::ChooseEntity() {
  if (isEntityItsOwn_) return;
  const Entity before = std::exchange(entity_, EntityOfObject());
  if (entity_ != before) isAsked_ = false;
  // Once the object has had an entity, the query makes none of its own and waits instead. If the
  // object goes from entity 7 to none and then to 9, it asks under 7, pauses, and asks under 9.
  if (entity_.IsValid()) isCarriedByObject_ = true;
  if (isCarriedByObject_) return;
  entity_ = bridge_->Client()->CreateEntity({}, false, Channel::Default);
  isEntityItsOwn_ = true;
}

Entity QuellinQuery::EntityOfObject() const {
  return sync_ && sync_->EntityState() ? sync_->EntityState()->entityID : Entity();
}

void QuellinQuery::WhenDisabled() {
  // The flag is cleared even without a connection. With one, the entity may be gone already, and
  // then there is nothing to take back.
  if (!std::exchange(isAsked_, false) || !bridge_ || !bridge_->IsConnected()) return;
  if (bridge_->Client()->EntityExists(entity_)) TakeBack(*bridge_->Client());
}

void QuellinQuery::WhenDestroyed() {
  // An entity that came from the object is not the query's to destroy.
  if (isEntityItsOwn_ && bridge_ && bridge_->IsConnected()) {
    bridge_->Client()->DestroyEntity(entity_);
  }
}

/// One that was created with the connection may have asked already.
void QuellinQuery::HandleConnected() {
  if (!isAsked_) Update();
}

void QuellinQuery::HandleDisconnected() {
  // Leaves bridge_ in place, so that HandleConnected can start afresh with a new entity.
  entity_ = Entity();
  isEntityItsOwn_ = isAsked_ = false;
}

void QuellinQuery::HandleEntityDestroyed(Entity entity, DestroyReason reason) {
  if (!entity_.IsValid() || entity != entity_) return;
  // Read before the reset, which clears it. The reset in turn precedes SetEnabled, so that
  // WhenDisabled finds nothing asked. A query on an object's entity stays enabled and picks up the
  // next one in EachFrame.
  const bool wasItsOwn = isEntityItsOwn_;
  HandleDisconnected();
  if (!wasItsOwn) return;
  WarnOf(reason);
  SetEnabled(false);
}

void QuellinQuery::WarnOf(DestroyReason reason) {
  const Logger logger = Log::GetLogger<QuellinQuery>(this);
  const std::string& name = Owner().name;
  // Other reasons disable the query without a warning.
  if (reason == DestroyReason::UnauthorizedCreate) {
    logger.Warning(log::Warning::ToolkitEntitiesManagerUnauthorizedCreate,
                   "This client is unauthorized to create entities because "
                   "HostAuthority.CreateEntities feature is enabled. Query on '" +
                       name + "' will be disabled");
  } else if (reason == DestroyReason::MaxQueriesReached) {
    logger.Warning(
        log::Warning::ToolkitEntitiesManagerMaxQueries,
        TextOf("Max query count exceeded. Query on  `", name,
               "` will be disabled. See: ", GetDocsUrl(DocumentationKeys::MaxQueryCount)));
  } else if (reason == DestroyReason::MaxEntitiesReached) {
    logger.Warning(log::Warning::ToolkitEntitiesManagerMaxEntities,
                   "Max entity count exceeded. Query on '" + name + "' will be disabled.");
  }
}

}  // namespace quellin::bridge
