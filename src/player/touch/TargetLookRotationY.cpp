/*
 * Each frame, gives an object the yaw that faces its target, or faces away from it, and leaves its
 * other two angles alone.
 */
#include "player/touch/TargetLookRotationY.h"

#include "engine/ui/Camera.h"

namespace zevrin::player::touch {

using namespace engine;

void TargetLookRotationY::EachFrame() {
  // The main camera is sought until there is one, and then kept as the target.
  if (!target && findMainCamera && Camera::Main()) target = &Camera::Main()->GetTransform();
  if (!target) return;
  Transform& own = GetTransform();
  const Vector3 way = Normalized(target->Position() - own.Position());
  Vector3 angles = own.Angles();
  angles.y = EulerAngles(Quaternion::LookRotation(lookAway ? -way : way, target->Up())).y;
  own.SetRotation(Quaternion::Euler(angles));
}

}  // namespace zevrin::player::touch
