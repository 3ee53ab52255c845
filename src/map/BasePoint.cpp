/*
 * Turns a pivot the way the camera looks, pulls it towards the camera and scales it by the
 * camera's height, each frame from the remembered place and size, so that changes don't add up.
 */
#include "map/BasePoint.h"

#include "engine/ui/Camera.h"

namespace zevrin::map {

void BasePoint::WhenStarted() {
  if (!pivot) return;
  pivotLocalPositionStart_ = pivot->GetTransform().LocalPosition();
  startScale_ = pivot->GetTransform().LocalScale().x;
}

void BasePoint::SetNewPivot(engine::SceneObject* other) {
  pivot = other;
  pivotLocalPositionStart_ = pivot->GetTransform().LocalPosition();
}

void BasePoint::EachFrameLate() {
  const auto* camera = engine::Camera::Main();
  if (!isUpdate || !pivot || !camera) return;
  const auto& eye = camera->GetTransform();
  const float height = eye.Position().y - GetTransform().Position().y;
  // At a height of 5100 the default limits give 4900 / 9800 = 0.5, and so 5.5 times the starting
  // size.
  const float share =
      height > minDistance ? (height - minDistance) / (maxDistance - minDistance) : 0;
  auto& place = pivot->GetTransform();
  place.SetRotation(engine::Quaternion::LookRotation(eye.Forward()));
  place.SetLocalPosition(pivotLocalPositionStart_ - eye.Forward() * moveToCamera);
  place.SetLocalScale(engine::Vector3::one * startScale_ * engine::Lerp(1, maxSize, share));
}

}  // namespace zevrin::map
