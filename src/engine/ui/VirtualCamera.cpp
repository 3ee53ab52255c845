#include "engine/ui/VirtualCamera.h"

#include "engine/scene/SceneObject.h"

namespace engine {

VirtualCamera* VirtualCamera::Live() {
  VirtualCamera* live = nullptr;
  for (VirtualCamera* camera : All()) {
    if (!live || camera->priority >= live->priority) live = camera;
  }
  return live;
}

void ThirdPersonFollow::Place(const Transform& followed) {
  const Vector3 behind = shoulderOffset - Vector3::forward * cameraDistance;
  GetTransform().SetPositionAndRotation(followed.Position() + followed.ToWorldDirection(behind),
                                        followed.Rotation() * Quaternion::Euler(pitch, 0, 0));
}

void CameraBrain::EachFrameLate() {
  const VirtualCamera* live = VirtualCamera::Live();
  if (!live) return;
  auto* stage = live->Owner().Get<ThirdPersonFollow>();
  if (stage && live->follow) stage->Place(*live->follow);
  const Transform& place = live->GetTransform();
  GetTransform().SetPositionAndRotation(place.Position(), place.Rotation());
}

}  // namespace engine
