#include "player/AvatarPawnAnimationController.h"

#include "engine/physics/Physics.h"

namespace zevrin::player {

using namespace engine;

void AvatarPawnAnimationController::WhenEnabled() {
  pawn->OnJumpStarted.Add(this, &AvatarPawnAnimationController::OnJump);
}

void AvatarPawnAnimationController::WhenDisabled() {
  if (pawn) pawn->OnJumpStarted.Remove(this, &AvatarPawnAnimationController::OnJump);
}

void AvatarPawnAnimationController::CheckGround(float /*seconds*/) {
  isGrounded_ = pawn->IsGrounded();
  distanceToGround_ = GroundDistanceUtility::CheckGroundDistance(
                          *pawn->capsule, skinWidth, groundLayerMask, Physics::Gravity())
                          .distance;
}

}  // namespace zevrin::player
