#include "quellin/sync/SyncParent.h"

#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

void SyncParent::SendConnectedEntity(double) {}
void SyncParent::ValidateConnectedEntity() {}

std::optional<bool> SyncParent::ConnectedEntityChanged(const Entity& newParent) {
  QuellinSync* connected = sync_.QuellinBridge()->GetQuellinSyncForEntity(newParent);
  if (newParent.IsValid() && !connected) return {};
  connectedEntity_ = connected;
  engine::Transform* parent = connected ? &connected->GetTransform() : nullptr;
  if (sync_.GetTransform().Parent() == parent) return false;
  SetParent(parent);
  return true;
}

void SyncParent::SetParent(engine::Transform* parent) {
  sync_.GetTransform().SetParent(parent);
}

void SyncParent::Connected() {}
void SyncParent::Reset() {
  connectedEntity_ = nullptr;
}

}  // namespace quellin::sync
