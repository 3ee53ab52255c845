#pragma once
#include "engine/animation/Animator.h"
#include "engine/physics/LayerMask.h"
#include "player/GroundDistanceUtility.h"

namespace zevrin::player {

/// Base of the components that tell a locomotion animator how a pawn moves: "IsGrounded",
/// "GroundVelocityX" and "-Y", "GroundSpeed", "DeltaRotationY", "Height", "Jump" and "ActionID".
class PawnAnimationController : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator;
  /// What "forward" means for the velocity; none: as the animator's object is turned.
  engine::Ref<engine::Transform> characterForward;
  engine::LayerMask groundLayerMask = engine::LayerMask::Of(0);
  float skinWidth = 0.1f;  // metres

  void OnJump();
  void SetActionID(int id);

 protected:
  void WhenStarted() override;
  void EachFrame() override;

  virtual const engine::Transform& Pawn() const = 0;
  virtual engine::Vector3 GroundVelocity() const = 0;
  /// Sets the two fields below, which the animator hears in the next frame.
  virtual void CheckGround(float seconds) = 0;

  bool isGrounded_ = false;
  float distanceToGround_ = 0;

 private:
  engine::Vector3 lastForward_;
};
BOOST_DESCRIBE_STRUCT(PawnAnimationController, (),
                      (animator, characterForward, groundLayerMask, skinWidth, OnJump, SetActionID))

}  // namespace zevrin::player
