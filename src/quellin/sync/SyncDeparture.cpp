#include "quellin/sync/SyncDeparture.h"

#include "engine/physics/Collider.h"
#include "engine/view/Renderer.h"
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
  if (state && state->clientConnection) return;
  framesOff_ = 0;
  isPutAway_ = false;
  if (!state || !sync_.IsBeingSynced()) return LeaveNetwork(Cause::Disabled);
  if (sync_.preserveChildren) HandleChildren(Cause::Disabled);
  if (IsEnding()) LeaveBehind();  // not all its values can be read any more when it is destroyed
}

void SyncDeparture::HandleDestroyed() {
  Updater::DeregisterForLateUpdate(this);
  if (sync_.Owner().GetScene().IsLoaded()) ThrowAway();
  const bool wasOff = sync_.EntityState() && sync_.IsBeingSynced();
  if (wasOff && !sync_.HasStateAuthority()) LeaveBehind();
  if (sync_.IsUnique() && sync_.QuellinBridge()) {
    sync_.QuellinBridge()->uniquenessManager()->OnUniqueObjectDestroyed(sync_);
  }
  LeaveNetwork(Cause::Destroyed);
  if (sync_.wasTemplateLoaded) sync_.quellinSyncConfig->objectProvider->Release();
}

bool SyncDeparture::CanBeOwn() const {
  return isMadeInRun && !isStandIn_ && sync_.IsUnique() &&
         sync_.lifetimeType == LifetimeType::Persistent;  // others can't have the rest
}

void SyncDeparture::SetOwn(bool isOwn) {
  claim_ = isOwn && CanBeOwn() ? std::max(claim_, Claim::Own) : Claim::None;
}

void SyncDeparture::SetJustMade(bool isJustMade) {
  if (IsOwn()) claim_ = isJustMade ? Claim::New : Claim::Own;
}

void SyncDeparture::ThrowAway() {
  const IQuellinBridge* bridge = sync_.QuellinBridge();
  // What this client has only looked after ends for its maker, too, once he is back.
  const auto& state = sync_.EntityState();
  const bool isInCare = isMadeInRun && state && state->HasStateAuthority() &&
                        sync_.lifetimeType == LifetimeType::Persistent &&
                        UniquenessManager::IsOfRun(sync_.quellinUUID);
  if ((IsOwn() || isInCare) && bridge) bridge->entitiesManager()->EndOnceBack(sync_);
  claim_ = Claim::None;
}

/// Nobody has switched it off.
bool SyncDeparture::IsEnding() const {
  bool isOn = sync_.IsEnabled();
  for (const auto* each = &sync_.GetTransform(); each; each = each->Parent()) {
    isOn = isOn && each->Owner().IsActive();
  }
  return isOn || !sync_.Owner().GetScene().IsLoaded();
}

/// The others go on with it, and so does the next object here that has its id.
void SyncDeparture::LeaveBehind() {
  const bool isClosing = !sync_.Owner().GetScene().IsLoaded(), isOwn = sync_.HasStateAuthority();
  const bool canGoOn = sync_.lifetimeType == LifetimeType::Persistent && !IsJustMade();
  const bool goesOn = isOwn ? isClosing && canGoOn : isClosing || IsOfScene();
  if (!goesOn) return;
  if (isOwn) sync_.AbandonAuthority();
  if (sync_.IsUnique()) sync_.QuellinBridge()->entitiesManager()->LeaveBehind(sync_);
}

bool SyncDeparture::IsOff() const {
  return !sync_.IsActiveAndEnabled();
}

void SyncDeparture::StayOff() {
  constexpr int kMoment = 3;  // frames: it may be on its way out
  if (++framesOff_ < kMoment) return;
  framesOff_ = 0;
  if (IsTakenAway()) return LeaveNetwork(Cause::Disabled);
  const bool isWanted = sync_.lifetimeType == LifetimeType::Persistent &&
                        sync_.orphanedBehavior == OrphanedBehavior::AutoAdopt;
  if (isWanted && IsOfScene()) sync_.AbandonAuthority();
}

bool SyncDeparture::IsOfScene() const {
  return sync_.IsUnique() && !isMadeInRun;
}

/// Whether somebody has switched off what is only there for this visit, and not just a part of the
/// scene around it.
bool SyncDeparture::IsTakenAway() const {
  for (const auto* each = &sync_.GetTransform(); each; each = each->Parent()) {
    const auto* found = each->Owner().Get<QuellinSync>();
    const bool isOff = found && !(found->IsEnabled() && each->Owner().IsActive());
    if (isOff && found->HasStateAuthority() && found->lifetimeType != LifetimeType::Persistent) {
      return true;
    }
  }
  return false;
}

void SyncDeparture::LeaveNetwork(Cause cause) {
  sync_.ResetBridge();
  if (const auto state = sync_.EntityState(); state && sync_.IsBeingSynced()) {
    const IQuellinBridge& bridge = *sync_.QuellinBridge();
    if (bridge.IsConnected() && !state->HasStateAuthority() &&
        sync_.Owner().GetScene().IsLoaded()) {
      sync_.logger().Warning(log::Warning::ToolkitSyncDestroyNonAuthority,
                             sync_.Owner().name +
                                 " was destroyed by non-authority while connected, updates will "
                                 "not be correctly applied.",
                             {{"entity", state->entityID}});
    }
    bridge.entitiesManager()->DestroyAuthorityNetworkEntityState(*state);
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
  return sync_.HasStateAuthority() || IsOfScene() || IsOwn();
}

void SyncDeparture::LeaveParentThatGoes() {
  const QuellinSync* above = sync_.parent.ConnectedEntity();
  if (!above || above->departure.OutlivesConnection() || !OutlivesConnection()) return;
  sync_.parent.SetParent(nullptr);
}

void SyncDeparture::EndConnection() {
  if (claim_ == Claim::Own) claim_ = Claim::Old;
  if (!OutlivesConnection()) return Release();
  const bool hadState = sync_.HasStateAuthority(), hadInput = sync_.HasInputAuthority();
  HandleDisconnected();
  if (!sync_.Owner().GetScene().IsLoaded()) return;  // it goes after all, with everything around it
  sync_.ConstructObjectName();
  if (IsOff()) return LeaveNetwork(Cause::Disabled);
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
  const bool wasActive = object.IsActive();
  object.SetActive(active);
  if (active) return;
  isPutAway_ = isPutAway_ || wasActive;
  if (sync_.Updater()) LeaveNetwork(Cause::Disabled);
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
  claim_ = Claim::None;  // it isn't thrown away, but has gone already
  if (sync_.preserveChildren) UnparentChildren();
  // A connection's object does not leave when it is switched off, as it is in a pool.
  if (const auto state = sync_.EntityState(); state && state->clientConnection) {
    state->clientConnection->sync = nullptr;
    LeaveNetwork(Cause::Destroyed);
  }
  if (isStandIn_) return engine::Destroy(&sync_.Owner());  // no pool has a use for it
  sync_.quellinSyncConfig->ReleaseInstance(sync_);
}

void SyncDeparture::HideStandIn() {
  isStandIn_ = true;
  const engine::SceneObject& object = sync_.Owner();
  for (auto* each : object.GetAllDownwards<engine::Renderer>(Seen::All)) each->SetEnabled(false);
  for (auto* each : object.GetAllDownwards<engine::Collider>(Seen::All)) each->SetEnabled(false);
}

bool SyncDeparture::CanStandInFor(const SpawnInfo& info) const {
  // One of another template would leave the entity to the next object that joins.
  const bool isLikeIt = sync_.quellinSyncConfig->id == info.assetId;
  return isLikeIt && (sync_.Updater() || isPutAway_ || sync_.Owner().IsActive());
}

void SyncDeparture::ComeAgain() {
  const engine::Transform* above = sync_.GetTransform().Parent();
  if (!isPutAway_ || !IsOfScene() || !above || above->Owner().IsActiveInHierarchy()) return;
  isPutAway_ = false;
  sync_.Owner().SetActive(true);  // that is seen once the part is on again
}

void SyncDeparture::InitializeReplacedUniqueObject(const SpawnInfo& info) {
  release_.Cancel();
  sync_.GetTransform().SetPosition(info.position);
  if (info.rotation) sync_.GetTransform().SetRotation(*info.rotation);
  // One that is off may have an entity of its own, which came too late.
  if (sync_.Owner().IsActiveInHierarchy() || sync_.Updater()) {
    // One that was on its way out has left its bridge.
    if (sync_.Updater() && !sync_.IsBeingSynced()) sync_.DropUpdater();
    sync_.Initialize();
    return;
  }
  sync_.Owner().SetActive(true);
  sync_.quellinSyncConfig->objectInstantiator->OnUniqueObjectReplaced(sync_);
}

}  // namespace quellin::sync
