#include "quellin/sync/SyncDeparture.h"

#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/SpawnInfo.h"

namespace quellin::sync {

void SyncDeparture::HandleDisabled() {
  sync_.ResetBridge();
  if (sync_.IsBeingSynced() && sync_.EntityState()) {
    sync_.QuellinBridge()->entitiesManager()->DestroyAuthorityNetworkEntityState(
        *sync_.EntityState());
  }
  sync_.DropUpdater();
  HandleDisconnected();
}

void SyncDeparture::HandleDestroyed() {
  HandleDisabled();
}

void SyncDeparture::HandleNetworkedDestruction(bool destroyedByParent) {
  if (!sync_.Updater() || sync_.Updater()->taggedForNetworkedDestruction) return;
  sync_.Raise("OnNetworkedDestruction", sync_.OnNetworkedDestruction, &sync_);
  sync_.ResetBridge();
  sync_.Updater()->taggedForNetworkedDestruction = true;
  if (!destroyedByParent) sync_.quellinSyncConfig->ReleaseInstance(sync_);
}

void SyncDeparture::HandleDisconnected() {
  sync_.ClearEntityState();
  for (const auto& binding : sync_.Bindings()) {
    binding->MarkAsReadyToSend();
    binding->ResetInterpolation();
  }
  sync_.parent.Reset();
}

void SyncDeparture::DestroyAsDuplicate() {
  engine::Destroy(&sync_.Owner());
}

void SyncDeparture::InitializeReplacedUniqueObject(const SpawnInfo& info) {
  sync_.GetTransform().SetPosition(info.position);
  if (info.rotation) sync_.GetTransform().SetRotation(*info.rotation);
  if (sync_.Owner().IsActiveInHierarchy()) {
    sync_.Initialize();
  } else {
    sync_.Owner().SetActive(true);
  }
}

void SyncDeparture::SetActive(bool active) {
  sync_.Owner().SetActive(active);
}

}  // namespace quellin::sync
