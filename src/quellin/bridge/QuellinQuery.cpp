#include "quellin/bridge/QuellinQuery.h"

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/DocumentationLinks.h"
#include "quellin/foundation/Log.h"

namespace quellin::bridge {

void QuellinQuery::WhenCreated() {
  sync_ = Owner().GetUpwards<QuellinSync>(engine::Seen::All);
  sync::IQuellinBridge* found = sync_ ? sync_->QuellinBridge() : nullptr;
  if (!found) found = sync::QuellinBridgeStore::TryGetBridge(BridgeResolve, *this);
  bridge_ = dynamic_cast<QuellinBridge*>(found);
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
  if (NeedsUpdate()) Update();
}

void QuellinQuery::Update() {
  if (!IsActiveAndEnabled() || !bridge_ || !bridge_->IsConnected()) return;
  ChooseEntity();
  const bool wasAsked = isAsked_;
  isAsked_ = Ask(*bridge_->Client(), bridge_->ClientSimulationFrame());
  if (wasAsked && !isAsked_) TakeBack(*bridge_->Client());
}

void QuellinQuery::ChooseEntity() {
  if (entity_.IsValid()) return;
  isEntityItsOwn_ = !sync_ || !sync_->EntityState();
  entity_ = isEntityItsOwn_ ? bridge_->Client()->CreateEntity({}, false, Channel::Default)
                            : sync_->EntityState()->entityID;
}

void QuellinQuery::WhenDisabled() {
  if (std::exchange(isAsked_, false) && bridge_ && bridge_->IsConnected()) {
    TakeBack(*bridge_->Client());
  }
}

void QuellinQuery::WhenDestroyed() {
  if (isEntityItsOwn_ && bridge_ && bridge_->IsConnected()) {
    bridge_->Client()->DestroyEntity(entity_);
  }
}

/// One that was created with the connection has asked already.
void QuellinQuery::HandleConnected() {
  if (!isAsked_) Update();
}

void QuellinQuery::HandleDisconnected() {
  entity_ = Entity();
  isEntityItsOwn_ = isAsked_ = false;
}

void QuellinQuery::HandleEntityDestroyed(Entity entity, DestroyReason reason) {
  if (!entity_.IsValid() || entity != entity_) return;
  const bool wasItsOwn = isEntityItsOwn_;
  HandleDisconnected();
  if (!wasItsOwn) return;
  WarnOf(reason);
  SetEnabled(false);
}

void QuellinQuery::WarnOf(DestroyReason reason) {
  const Logger logger = Log::GetLogger<QuellinQuery>(this);
  const std::string& name = Owner().name;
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
