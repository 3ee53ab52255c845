#pragma once
#include "avatar/IStateEventsReceiver.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "player/AbstractPawn.h"

namespace zevrin::avatar {

/// Drives the animator of an avatar's model from what its pawn does, on the object below the pawn's
/// that has the animator. It is told the pawn's state each frame and makes the animator's
/// parameters of it; from the tags "Turn", "Landing", "Jump", "WalkRun" and "Climb" of the base
/// layer's states it knows what the model is doing. It finds ledges to climb if there is a state
/// for that, and tells the other components of the model and of its parent when the model climbs,
/// stands or lands.
///
/// The travel of the clips doesn't move the model: listeners get it.
class AnimatorStatesHandler : public engine::Component, public IStateEventsReceiver {
 public:
  engine::Ref<engine::Animator> animator;  // none: that of its own object
  /// Strafing: angles count from where the player looks, not from where the model faces.
  bool applyRootMotion = false;
  engine::Event<engine::Vector3> onRootMotionDelta;
  engine::Event<engine::Quaternion> onRootMotionDeltaRotation;
  engine::Event<engine::Animator*> animatorMoveListeners;
  bool syncAnimSpeed = false;      // play a walk as fast as the pawn goes
  bool lookMoveSync = false;       // the model looks where it goes
  float amgularSpeedModifier = 2;  // from the look angle to "AngularSpeed"
  float walkSpeedLerp = 0.5f;      // seconds in which the speed settles, while walking
  float runSpeedLerp = 0.15f;      // and otherwise
  engine::LayerMask climbLayerMask;
  float maxClimbHeight = 4;  // metres
  float characterControllerRadius = 0.3f;
  float dampTime = 0.15f;       // seconds
  float jumpStepOffset = 0.1f;  // a foot so far behind the model counts as back
  engine::Vector3 customUp = engine::Vector3::up;
  float jumpSpeed = 5;  // m/s, of a model with a body of its own
  player::Space moveDirSpace = player::Space::World;

  // What the pawn does.
  engine::Quaternion lookRot;
  float groundDistance = 0;
  void SetLookRot(const engine::Quaternion& rotation) { lookRot = rotation; }
  void SetMoveDir(const engine::Vector3& direction) { moveDir_ = direction; }
  void SetDesiredSpeed(float speed) { desiredSpeed_ = speed; }
  void SetIsGrounded(bool isGrounded) { isGrounded_ = isGrounded; }
  void SetIsSitting(bool isSitting) { isSitting_ = isSitting; }
  void SetSittingMode(int mode) { sittingMode_ = mode; }
  void SetIsRunning(bool isRunning) { isRunning_ = isRunning; }
  void SetGroundDistance(float distance) { groundDistance = distance; }
  void ApplyRootMotion(bool applies) { applyRootMotion = applies; }

  const engine::Vector3& LookDirOnGround() const { return lookDirOnGround_; }
  const engine::Vector3& MoveDirOnGround() const { return moveDirOnGround_; }
  /// To the right and forward, of length 1 or zero.
  engine::Vector2 MoveDir2D() const { return moveDir2D_; }
  /// A ledge within reach, with room on it, at the moment of a jump, or one that it climbs.
  bool CanClimb() const { return canClimb_; }

  /// Takes another animator; none: that of its own object.
  void Initialize(engine::Animator* driven);
  /// After bones came or went.
  void RebindAnimator();
  /// As soon as it can; up a ledge if there is one.
  void SetJump();
  /// Finds out anew where the model goes and looks. Happens by itself each frame; again after
  /// `lookRot` was changed.
  void UpdateState(float seconds);

  // Messages.
  void OnJump();
  void OnEnterLanding();
  void OnExitLanding();
  void OnEnterTurn();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;
  void EachFrame() override;

 private:
  struct States {
    engine::AnimatorStateInfo current, next;
    bool Any(engine::NameHash tag) const { return current.IsTag(tag) || next.IsTag(tag); }
  };

  void UpdateAnimParams(float seconds);
  void FollowStates(const States& states);
  void TellSpeed(const States& states, float speed, float seconds);
  void TellTurn(float seconds);
  void TellGround(float seconds);
  void TellFeet();
  float ContinuedTurn(float last) const;

  void Climb(float seconds);
  bool FindLedge();
  std::optional<engine::CastHit> FindStep() const;
  std::vector<engine::CastHit> Probe(const engine::Vector3& origin,
                                     const engine::Vector3& direction, float length) const;
  void SendUp(engine::OwnName message);
  void WhenAnimatorMoves(engine::Animator* animator);

  engine::Vector3 moveDir_;
  float desiredSpeed_ = 0;
  bool isGrounded_ = false;
  bool isSitting_ = false;
  int sittingMode_ = 0;
  bool isRunning_ = false;

  engine::Vector3 moveDirOnGround_;
  engine::Vector3 oldMoveDirOnGround_;  // follows slowly
  engine::Vector3 lookDirOnGround_;
  engine::Vector2 moveDir2D_;
  float lookAngle_ = 0;
  engine::Vector3 lastPosition_;
  engine::Vector3 velocity_;  // of the model, as measured

  bool isLanding_ = false;
  bool isClimbing_ = false;
  bool isJumping_ = false;
  bool jumpRequested_ = false;  // stays while a step is in the way

  bool isInTurn_ = false;
  engine::Vector3 forwardBeforeTurn_;
  float plannedTurnAngle_ = 0;

  std::optional<engine::CastHit> step_;  // what is in the way
  bool canClimb_ = false;
  engine::Ref<engine::Transform> ledge_;
  engine::Vector3 grabPoint_;  // in the ledge's space
  engine::Quaternion grabRotation_ = engine::Quaternion::identity;

  engine::Ref<engine::Rigidbody> body_;
  double lastMove_ = 0;
};
BOOST_DESCRIBE_STRUCT(AnimatorStatesHandler, (),
                      (animator, applyRootMotion, onRootMotionDelta, onRootMotionDeltaRotation,
                       syncAnimSpeed, lookMoveSync, amgularSpeedModifier, walkSpeedLerp,
                       runSpeedLerp, climbLayerMask, maxClimbHeight, characterControllerRadius,
                       dampTime, jumpStepOffset, customUp, jumpSpeed, moveDirSpace, SetLookRot,
                       SetMoveDir, SetDesiredSpeed, SetIsGrounded, SetIsSitting, SetSittingMode,
                       SetIsRunning, SetGroundDistance, ApplyRootMotion, Initialize, RebindAnimator,
                       SetJump, OnJump, OnEnterLanding, OnExitLanding, OnEnterTurn))

}  // namespace zevrin::avatar
