/*
 * Swaps two cameras when the own player enters and when something leaves. followCamera_ holds the
 * one to restore and also marks the swap as active, which keeps a second entry from repeating it.
 */
#include "world/venues/CameraModvik.h"

#include "world/FollowCamera.h"

namespace zevrin::world::venues {

using namespace engine;

void CameraModvik::ChangeToPhotoCamera() {
  followCamera_->Owner().SetActive(false);
  vcam->Owner().SetActive(true);
}

void CameraModvik::WhenTriggerEntered(Collider& other) {
  if (followCamera_ || !EnabledManagerOn(other.Owner())) return;
  followCamera_ = other.GetTransform().Find(kFollowCameraPath);
  // Without a camera at that path nothing is switched, and Enter is not raised.
  if (!followCamera_) return;
  ChangeToPhotoCamera();
  Enter.Raise();
}

void CameraModvik::WhenTriggerLeft(Collider&) {
  if (!followCamera_) return;
  followCamera_->Owner().SetActive(true);
  vcam->Owner().SetActive(false);
  followCamera_ = nullptr;
  Exit.Raise();
}

}  // namespace zevrin::world::venues
