#include "player/CapsulePawnAnimationController.h"

#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player {

using namespace engine;

void CapsulePawnAnimationController::CheckGround(float seconds) {
  constexpr float kGraceSeconds = 0.08f;
  const Ref<Collider> body = pawn->Controller().Owner().Get<Collider>();
  const auto ground = GroundDistanceUtility::CheckGroundDistance(*body, skinWidth, groundLayerMask,
                                                                 Physics::Gravity());
  distanceToGround_ = ground.distance;
  if (ground.isGrounded || !isGrounded_) {
    isGrounded_ = ground.isGrounded;
    withoutGround_ = 0;
  } else {
    isGrounded_ = withoutGround_ <= kGraceSeconds;
    withoutGround_ += seconds;
  }
}

}  // namespace zevrin::player
