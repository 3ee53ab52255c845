/*
 * Switches the pawn's walkSpeed between sprintSpeed and the value found at start, which must have
 * been read before the first switch.
 */
#include "player/PawnSprintAbility.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::player {

void PawnSprintAbility::WhenStarted() {
  pawn_ = Owner().Get<CharacterControllerPawn>();
  originalSpeed_ = pawn_->walkSpeed;
}

void PawnSprintAbility::Sprint(bool sprinting) {
  // A repeated state is ignored here, whereas StartSprint and StopSprint write the speed again.
  if (sprinting != isSprinting) Walk(sprinting);
}

void PawnSprintAbility::StartSprint() {
  Walk(true);
}

void PawnSprintAbility::StopSprint() {
  Walk(false);
}

void PawnSprintAbility::Walk(bool sprinting) {
  isSprinting = sprinting;
  pawn_->walkSpeed = sprinting ? sprintSpeed : originalSpeed_;
}

}  // namespace zevrin::player
