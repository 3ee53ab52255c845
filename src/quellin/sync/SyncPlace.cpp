#include "quellin/sync/SyncPlace.h"

#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

engine::Vector3 SyncPlace::Position() const {
  const auto& transform = sync_.GetTransform();
  return sync_.HasParentWithQuellinSync() ? transform.LocalPosition() : transform.Position();
}
engine::Quaternion SyncPlace::Rotation() const {
  const auto& transform = sync_.GetTransform();
  return sync_.HasParentWithQuellinSync() ? transform.LocalRotation() : transform.Rotation();
}

void SyncPlace::SetPosition(const engine::Vector3& position) {
  if (sync_.HasParentWithQuellinSync()) {
    sync_.GetTransform().SetLocalPosition(position);
  } else {
    sync_.GetTransform().SetPosition(position);
  }
}
void SyncPlace::SetRotation(const engine::Quaternion& rotation) {
  if (sync_.HasParentWithQuellinSync()) {
    sync_.GetTransform().SetLocalRotation(rotation);
  } else {
    sync_.GetTransform().SetRotation(rotation);
  }
}

}  // namespace quellin::sync
