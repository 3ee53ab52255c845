#include "engine/ui/VirtualCamera.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

/// As far along a way as the camera can go without looking into something solid.
Vector3 Reach(const Vector3& from, const Vector3& way, LayerMask obstacles) {
  constexpr float kRoom = 0.2f;  // around the camera; less than a person keeps from a wall
  const auto hit =
      Physics::SphereCast(from, kRoom, way, Length(way), {obstacles, Triggers::Ignored});
  return from + (hit ? Normalized(way) * hit->distance : way);
}

/// Degrees by which a camera close above somebody looks down, so that he stays in the picture, and
/// what lies at his feet. It goes on seeing what is before him.
float Tilt(const Vector3& toHim) {
  constexpr float kLowest = 22, kMost = 16;
  const float below = std::atan2(-toHim.y, std::max(toHim.z, 0.0f)) * kRadiansToDegrees;
  return std::clamp(below - kLowest, 0.0f, kMost);
}

}  // namespace

VirtualCamera* VirtualCamera::Live() {
  VirtualCamera* live = nullptr;
  for (VirtualCamera* camera : All()) {
    if (!live || camera->priority >= live->priority) live = camera;
  }
  return live;
}

void ThirdPersonFollow::Place(const Transform& followed) {
  const Vector3 eye = followed.Position();
  const Vector3 back = followed.ToWorldDirection(-Vector3::forward * cameraDistance);
  // With a wall at his back one looks over the person's shoulder, not into his head. Below a roof
  // there may be no room over it, but behind him.
  const Vector3 shoulder = Reach(eye, followed.ToWorldDirection(shoulderOffset), obstacles);
  const Vector3 over = Reach(shoulder, back, obstacles), behind = Reach(eye, back, obstacles);
  const bool isOver = Distance(eye, over) >= Distance(eye, behind);
  const Vector3 place = isOver ? over : behind;
  const Quaternion ahead = followed.Rotation() * Quaternion::Euler(pitch, 0, 0);
  const Quaternion down = Quaternion::Euler(Tilt(Inverse(ahead) * (eye - place)), 0, 0);
  GetTransform().SetPositionAndRotation(place, ahead * down);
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
