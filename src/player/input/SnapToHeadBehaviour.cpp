/*
 * Moves an object to a humanoid's head bone, with the offset turned by the head's rotation;
 * without a head bone it stays where it is.
 */
#include "player/input/SnapToHeadBehaviour.h"

#include "engine/scene/Transform.h"

namespace zevrin::player::input {

void SnapToHeadBehaviour::SnapToHumanoidHead() {
  if (!animator || !animator->IsActiveAndEnabled() || !animator->IsHuman()) return;
  if (const engine::Transform* head = animator->Bone("Head")) {
    GetTransform().SetPosition(head->Position() + head->ToWorldDirection(offset));
  }
}

}  // namespace zevrin::player::input
