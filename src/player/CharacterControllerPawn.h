#pragma once
#include "engine/physics/CharacterController.h"
#include "player/AbstractPawn.h"

namespace zevrin::player {

/// A pawn that says how it would move, and turns its body; others move the body, by an animation's
/// travel or with a PawnMover. Metres, seconds, degrees.
class CharacterControllerPawn : public AbstractPawn {
 public:
  // From rest to walking speed, and back.
  float groundAccelerationTime = 0.02f;
  float groundDecelerationTime = 0.25f;
  float inAirAccelerationTime = 0.5f;
  /// A pawn that stands turns only once the player looks so far aside.
  float snapRotationAngle = 45;
  float walkSpeed = 5.5f;
  float sprintSpeed = 8.8f;
  float jumpHeight = 1;
  float downwardAcceleration = 9.81f;
  float landingDelay = 0.3f;  // in which it finds its feet again and only slows down

  engine::CharacterController& Controller() const { return *controller_; }
  float VerticalSpeed() const { return verticalSpeed_; }
  /// Over the ground, as wanted.
  const engine::Vector3& GroundVelocity() const { return groundVelocity_; }
  float CurrentSpeed() const { return engine::Length(groundVelocity_); }

  /// Tells the components of its object "OnJump".
  void Jump();
  /// Begins a sprint. It ends by itself when the pawn stands, lands or goes backward.
  void Sprint(bool begins);
  /// To be told when the body lands.
  void OnGrounded();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;
  void EachFrame() override;
  void EachFrameLate() override;

 private:
  void Accelerate(float seconds);

  engine::Ref<engine::CharacterController> controller_;
  float verticalSpeed_ = 0;
  engine::Vector3 groundVelocity_;
  engine::Quaternion targetRotation_;
  bool isSprinting_ = false;
  double landedAt_ = 0;
};
BOOST_DESCRIBE_STRUCT(CharacterControllerPawn, (AbstractPawn),
                      (groundAccelerationTime, groundDecelerationTime, inAirAccelerationTime,
                       snapRotationAngle, walkSpeed, sprintSpeed, jumpHeight, downwardAcceleration,
                       landingDelay, Jump, Sprint, OnGrounded))

}  // namespace zevrin::player
