#pragma once
#include <array>

#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterMover.h"
#include "engine/physics/GroundDetector.h"
#include "player/AbstractPawn.h"
#include "player/GroundSurface.h"
#include "player/IMovingPlatform.h"

namespace zevrin::player {

/// How a pawn turns its body. None leaves that to CapsuleRotate().
enum class PawnRotationMode {
  None,
  RotateAlongMoveDirection,
  RotateAlongLookDirectionOnGround,
  RotateToLookRotation
};
BOOST_DESCRIBE_ENUM(PawnRotationMode, None, RotateAlongMoveDirection,
                    RotateAlongLookDirectionOnGround, RotateToLookRotation)

/// The motor of the player's avatar: a capsule that walks, sprints, jumps and falls, rides on
/// platforms, is thrown by impulses, and pushes what it walks into. Metres, seconds, degrees.
class GlidelCapsulePawn : public AbstractPawn {
 public:
  engine::Event<> OnJumpStarted;  // before the height of the jump is read
  engine::Event<> OnGrounded;
  engine::Event<> OnSprintStarted;
  engine::Event<> OnSprintEnded;

  // None: those of its own object.
  engine::Ref<engine::CapsuleCollider> capsule;
  engine::Ref<engine::CharacterMover> mover;
  engine::Ref<engine::GroundDetector> groundDetector;

  bool isKinematic = false;            // somebody else moves it
  bool moveAlongMoveDirection = true;  // or else CapsuleMove() moves it over the ground
  float walkSpeed = 5.5f;
  float sprintSpeed = 8.8f;
  /// A pawn that stands turns only once the player looks so far aside.
  float snapRotationAngle = 45;
  PawnRotationMode rotationMode = PawnRotationMode::RotateAlongLookDirectionOnGround;
  float walkRotationRate = 5;  // per second
  float runRotationRate = 10;
  float jumpHeight = 1.2f;
  float fallAcceleration = 9.81f;  // the sign doesn't count
  bool jumpQuickRotation = false;  // a jump goes where the player wants to go, at once
  // From rest to walking speed, and back.
  float groundAccelerationTime = 0.02f;
  float groundDecelerationTime = 0.25f;
  float inAirAccelerationTime = 0.5f;
  float pushForceStrength = 10;
  float airDrag = 0.1f;  // the share of its inertia that it loses in a second of flight

  bool isSprinting = false;  // other players' pawns are told; Sprint() is for the player's own
  int actionId = 0;          // the gesture that it plays; 0: none

  /// What it wants to reach, in any direction; 0 when the player doesn't want to move.
  float CurrentSpeed() const { return currentTargetSpeed_; }
  /// Over the ground, without falls and inertia.
  const engine::Vector3& GroundVelocity() const { return planarVelocity_; }
  float VerticalSpeed() const { return verticalSpeed_; }
  bool IsGrounded() const { return isGrounded_; }
  bool IsOnMovingPlatform() const { return isGrounded_ && isOnMovingPlatform_; }
  /// None where it stands on none.
  engine::Transform* Platform() const {
    return IsOnMovingPlatform() ? platformPlace_.Get() : nullptr;
  }
  float DistanceToGround() const { return distanceToGround_; }
  /// Where it wants to go in the world: of length 1, or zero.
  engine::Vector3 MoveDirectionWS() const { return engine::Normalized(WantedDirection()); }

  void Jump();
  void JumpDelayed(float seconds);
  /// Above 0 it sprints. Works on the ground only, and raises its event each time.
  void Sprint(float axisValue);
  void SetRotationMode(PawnRotationMode mode) { rotationMode = mode; }
  void SetKinematic(bool kinematic) { isKinematic = kinematic; }
  void SetFallAcceleration(float acceleration) { fallAcceleration = acceleration; }
  /// Changes its velocity, in m/s.
  void AddImpulse(const engine::Vector3& impulse);
  /// Moves it by a way, or turns it, where it doesn't do that itself.
  void CapsuleMove(const engine::Vector3& way);
  void CapsuleRotate(const engine::Quaternion& turn);
  /// To be told when it was put somewhere else to start again.
  void OnRespawn();
  /// As one that has just been put where this one is.
  void StandStill();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenStarted() override;
  void EachPhysicsStep() override;
  void EachFrame() override;
  void EachFrameLate() override;

 private:
  void PushBodies();
  bool MustFindGround() const;
  void FindGround();
  void SetOnMovingPlatform(bool isOn);
  void Accelerate(float seconds);
  float Acceleration(float targetSpeed) const;
  void TakeUpwardInertia();
  void Move(const engine::Vector3& way);
  void TurnBody(float seconds);
  void FollowPlatform(float seconds);

  std::array<engine::MoveContact, engine::CharacterMover::kMostContacts> contacts_;
  std::size_t contactCount_ = 0;
  engine::Vector3 lastWay_;

  double groundSoughtAt_ = -1;
  float groundSoughtFrom_ = 0;  // its height then
  double groundedUntil_ = -1;
  bool isGrounded_ = false;
  float distanceToGround_ = 0;
  float maxFloorAngle_ = 0;  // of the mover, on common ground
  engine::Ref<IGroundSurface> groundSurface_;

  engine::Vector3 planarVelocity_;
  engine::Vector3 smoothGroundVelocity_;
  float verticalSpeed_ = 0;
  float currentTargetSpeed_ = 0;
  engine::Vector3 inertialVelocity_;
  engine::Vector3 thrown_;  // of that, what has come since the last frame: landing leaves it

  engine::Quaternion targetRotation_;
  engine::Quaternion lastValidRotation_;

  bool isOnMovingPlatform_ = false;
  engine::Ref<IMovingPlatform> platform_;
  engine::Ref<engine::Transform> platformPlace_;
  engine::Vector3 platformVelocity_;
};
BOOST_DESCRIBE_STRUCT(GlidelCapsulePawn, (AbstractPawn),
                      (OnJumpStarted, OnGrounded, OnSprintStarted, OnSprintEnded, capsule, mover,
                       groundDetector, isKinematic, moveAlongMoveDirection, walkSpeed, sprintSpeed,
                       snapRotationAngle, rotationMode, walkRotationRate, runRotationRate,
                       jumpHeight, fallAcceleration, jumpQuickRotation, groundAccelerationTime,
                       groundDecelerationTime, inAirAccelerationTime, pushForceStrength, airDrag,
                       Jump, JumpDelayed, Sprint, SetRotationMode, SetKinematic,
                       SetFallAcceleration, AddImpulse, CapsuleMove, CapsuleRotate, OnRespawn))

}  // namespace zevrin::player
