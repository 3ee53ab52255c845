#pragma once
#include "player/CharacterControllerPawn.h"
#include "player/PawnAnimationController.h"

namespace zevrin::player {

/// Shows how a CharacterControllerPawn moves, and finds out whether it stands. Must be on the
/// object of the pawn's controller to hear of jumps.
class CapsulePawnAnimationController : public PawnAnimationController {
 public:
  engine::Ref<CharacterControllerPawn> pawn;

  /// The clip of a landing calls this when the feet touch the ground.
  void LandingEvent() { pawn->OnGrounded(); }

 protected:
  const engine::Transform& Pawn() const override { return pawn->GetTransform(); }
  engine::Vector3 GroundVelocity() const override { return pawn->GroundVelocity(); }
  void CheckGround(float seconds) override;

 private:
  float withoutGround_ = 0;  // seconds
};
BOOST_DESCRIBE_STRUCT(CapsulePawnAnimationController, (PawnAnimationController),
                      (pawn, LandingEvent))

}  // namespace zevrin::player
