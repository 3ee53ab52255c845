#include "quellin/sync/SyncDeparture.h"

#include "quellin/sync/QuellinClientConnection.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/SpawnInfo.h"
#include "quellin/sync/TemplateSyncGroup.h"
#include "quellin/sync/UniquenessManager.h"

namespace quellin::sync {

using engine::Seen;

// The object goes, and its entity with it.

void SyncDeparture::HandleDisabled() {
  const auto& state = sync_.EntityState();
  const bool isDrivenByConnection = state && state->clientConnection;
  if (!isDrivenByConnection && !IsLeftToOneAbove()) LeaveNetwork(Cause::Disabled);
}

void SyncDeparture::HandleDestroyed() {
  Updater::DeregisterForLateUpdate(this);
  if (sync_.IsUnique() && sync_.QuellinBridge()) {
    sync_.QuellinBridge()->uniquenessManager()->OnUniqueObjectDestroyed(sync_);
  }
  LeaveNetwork(Cause::Destroyed);
  if (sync_.wasTemplateLoaded) sync_.quellinSyncConfig->objectProvider->Release();
}

/// Switched off only because something above is, but about to be taken out of that.
bool SyncDeparture::IsLeftToOneAbove() const {
  const engine::Transform* above = sync_.GetTransform().Parent();
  for (; above && !above->Owner().IsActiveInHierarchy(); above = above->Parent()) {
    const auto* other = above->Owner().Get<QuellinSync>();
    if (other && other->preserveChildren && other->IsEnabled()) return true;
  }
  return false;
}

/// And not on its way out, when it is disabled, too.
bool SyncDeparture::IsSwitchedOff() const {
  if (!sync_.IsEnabled()) return true;
  const engine::Transform* each = &sync_.GetTransform();
  while (each && each->Owner().IsActive()) each = each->Parent();
  return each != nullptr;
}

void SyncDeparture::LeaveNetwork(Cause cause) {
  sync_.ResetBridge();
  if (const auto state = sync_.EntityState(); state && sync_.IsBeingSynced()) {
    const IQuellinBridge& bridge = *sync_.QuellinBridge();
    const bool isLeft = IsSwitchedOff() && bridge.entitiesManager()->LeaveToOthers(state);
    if (!isLeft && bridge.IsConnected() && !state->HasStateAuthority() &&
        sync_.Owner().GetScene().IsLoaded()) {
      sync_.logger().Warning(log::Warning::ToolkitSyncDestroyNonAuthority,
                             sync_.Owner().name +
                                 " was destroyed by non-authority while connected, updates will "
                                 "not be correctly applied.",
                             {{"entity", state->entityID}});
    }
    if (!isLeft) bridge.entitiesManager()->DestroyAuthorityNetworkEntityState(*state);
  }
  HandleChildren(cause);
  sync_.DropUpdater();
  HandleDisconnected();
}

void SyncDeparture::HandleDisconnected() {
  sync_.ClearEntityState();
  for (const auto& binding : sync_.Bindings()) {
    binding->MarkAsReadyToSend();
    binding->ResetInterpolation();
  }
  sync_.parent.Reset();
}

QuellinSync* SyncDeparture::Whole() const {
  const engine::Transform* above = sync_.GetTransform().Parent();
  if (!sync_.isChildFromSyncGroup || !above) return nullptr;
  const auto* group = above->Owner().GetUpwards<TemplateSyncGroup>(Seen::All);
  return group ? group->Owner().Get<QuellinSync>() : nullptr;
}

void SyncDeparture::ComeBackToWhole() {
  const QuellinSync* whole = Whole();
  if (!whole || !whole->IsBeingSynced() || !whole->HasStateAuthority()) return;
  HandleDisconnected();
  sync_.Initialize();
}

bool SyncDeparture::OutlivesConnection() const {
  if (const QuellinSync* whole = Whole()) return whole->departure.OutlivesConnection();
  return sync_.HasStateAuthority() || (sync_.IsUnique() && !isBroughtByOthers);
}

void SyncDeparture::LeaveParentThatGoes() {
  const QuellinSync* above = sync_.parent.ConnectedEntity();
  if (!above || above->departure.OutlivesConnection() || !OutlivesConnection()) return;
  sync_.parent.SetParent(nullptr);
}

void SyncDeparture::EndConnection() {
  if (!OutlivesConnection()) return Release();
  const bool hadState = sync_.HasStateAuthority(), hadInput = sync_.HasInputAuthority();
  HandleDisconnected();
  if (!sync_.Owner().GetScene().IsLoaded()) return;  // it goes after all, with everything around it
  sync_.ConstructObjectName();
  sync_.authority.OnBecomesAuthority(!hadState, !hadInput);
}

// Its children.

void SyncDeparture::HandleChildren(Cause cause) {
  if (sync_.preserveChildren) {
    // Children can't leave an object while that is being switched off.
    const bool mustWait = cause == Cause::Disabled && !sync_.Owner().IsActiveInHierarchy();
    mustWait ? Updater::RegisterForLateUpdate(this) : UnparentChildren();
    return;
  }
  if (sync_.HasStateAuthority()) return;
  for (const auto& child : Children()) {
    // One that this client decides over ends its entity when it goes.
    if (!child || !child->isChildFromSyncGroup || child->HasStateAuthority()) continue;
    child->departure.HandleNetworkedDestruction(true);
  }
}

void SyncDeparture::LateUpdate() {
  Updater::DeregisterForLateUpdate(this);
  if (!sync_.Owner().IsActiveInHierarchy()) UnparentChildren();
}

void SyncDeparture::UnparentChildren() {
  for (const auto& child : Children()) {
    if (child) child->parent.SetParent(nullptr);
  }
}

std::vector<engine::Ref<QuellinSync>> SyncDeparture::Children() const {
  const engine::SceneObject& object = sync_.Owner();
  const Seen seen = object.IsActiveInHierarchy() ? Seen::Active : Seen::All;
  std::vector<engine::Ref<QuellinSync>> children;
  for (QuellinSync* each : object.GetAllDownwards<QuellinSync>(seen)) {
    if (each != &sync_) children.emplace_back(each);
  }
  return children;
}

void SyncDeparture::SetActive(bool active) {
  engine::SceneObject& object = sync_.Owner();
  if (!active && sync_.preserveChildren && object.IsActiveInHierarchy()) UnparentChildren();
  object.SetActive(active);
}

// The entity goes, and the object with it.

void SyncDeparture::HandleNetworkedDestruction(bool destroyedByParent) {
  const engine::HoldAll memory;  // listeners may end the object
  const auto isLeaving = [&] {
    return !sync_.Updater() || sync_.Updater()->taggedForNetworkedDestruction;
  };
  if (isLeaving()) return;
  sync_.Raise("OnNetworkedDestruction", sync_.OnNetworkedDestruction, &sync_);
  HandleChildren(Cause::Destroyed);
  const auto state = sync_.EntityState();
  if (state && state->authorityType.Value() != AuthorityType::None) {
    state->authorityType.UpdateValue(AuthorityType::None);
  }
  if (isLeaving()) return;
  sync_.ResetBridge();
  sync_.Updater()->taggedForNetworkedDestruction = true;
  if (destroyedByParent) return;
  if (sync_.Owner().IsActiveInHierarchy()) {
    ReleaseSoon().Forget();
  } else {
    Release();
  }
}

engine::Task<> SyncDeparture::ReleaseSoon() {
  const engine::Ref sync = &sync_;
  release_ = {};
  co_await engine::NextFrame(release_.Token());
  if (sync) Release();
}

void SyncDeparture::Release() {
  if (sync_.preserveChildren) UnparentChildren();
  // A connection's object does not leave when it is switched off, as it is in a pool.
  if (const auto state = sync_.EntityState(); state && state->clientConnection) {
    state->clientConnection->sync = nullptr;
    LeaveNetwork(Cause::Destroyed);
  }
  sync_.quellinSyncConfig->ReleaseInstance(sync_);
}

void SyncDeparture::InitializeReplacedUniqueObject(const SpawnInfo& info) {
  release_.Cancel();
  sync_.GetTransform().SetPosition(info.position);
  if (info.rotation) sync_.GetTransform().SetRotation(*info.rotation);
  if (sync_.Owner().IsActiveInHierarchy()) {
    // One that was on its way out has left its bridge.
    if (sync_.Updater() && !sync_.IsBeingSynced()) sync_.DropUpdater();
    sync_.Initialize();
    return;
  }
  sync_.Owner().SetActive(true);
  sync_.quellinSyncConfig->objectInstantiator->OnUniqueObjectReplaced(sync_);
}

}  // namespace quellin::sync
