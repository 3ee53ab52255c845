#pragma once
#include "player/GlidelCapsulePawn.h"
#include "player/PawnAnimationController.h"

namespace zevrin::player {

/// Shows how a GlidelCapsulePawn moves.
class AvatarPawnAnimationController : public PawnAnimationController {
 public:
  engine::Ref<GlidelCapsulePawn> pawn;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
  const engine::Transform& Pawn() const override { return pawn->GetTransform(); }
  engine::Vector3 GroundVelocity() const override { return pawn->GroundVelocity(); }
  void CheckGround(float seconds) override;
};
BOOST_DESCRIBE_STRUCT(AvatarPawnAnimationController, (PawnAnimationController), (pawn))

}  // namespace zevrin::player
