#pragma once
#include <string>

#include "engine/animation/Animator.h"
#include "engine/input/PlayerInput.h"
#include "engine/physics/CharacterController.h"

namespace zevrin::player {

/// A character in one component, without a pawn: follows the player's actions, moves its character
/// controller, turns the model towards where it looks or goes, and tells the model's animator how
/// it moves.
class ParagonCharacterMotor : public engine::Component {
 public:
  engine::Ref<engine::PlayerInput> playerInput;  // none: that of its own object
  std::string lookActionName = "Look";
  std::string moveActionName = "Move";
  engine::Ref<engine::Animator> animator;             // none: the first at or below its object
  engine::Ref<engine::Transform> lookArrowTransform;  // turns after the look, if set
  engine::Ref<engine::CharacterController> characterController;  // none: that of its own object
  float maxSpeed = 5;                                            // m/s
  float jumpSpeed = 5;                                           // m/s
  float velocityChangeRate = 20;                                 // m/s²
  // Only handed to the animator.
  float lookAngle = 0;
  float moveAngle = 0;
  float heightAboveGround = 0;

  /// As soon as it stands.
  void Jump() { jumps_ = true; }

 protected:
  void WhenCreated() override;
  void EachFrame() override;
  void EachFrameLate() override;
  virtual void UpdateAnimParams(float seconds);

 private:
  void ReadInput();
  void TurnModel(float seconds);
  void Accelerate(float seconds);
  void TellDirection();

  bool jumps_ = false;
  engine::Quaternion lookRotation_;
  engine::Vector3 lookOnGround_;
  engine::Vector3 moveDirection_;  // in the world

  engine::Vector3 velocity_;
  engine::Vector3 localVelocity_;  // to the model
  engine::Vector3 groundVelocity_;
  float groundSpeed_ = 0;
  float groundAcceleration_ = 0;   // m/s since the last frame
  float lookToVelocityAngle_ = 0;  // 0 to 90: backward counts like forward

  engine::Vector3 lastPosition_;
  engine::Vector3 lastVelocity_;  // as measured
  float angularSpeed_ = 0;
};
BOOST_DESCRIBE_STRUCT(ParagonCharacterMotor, (),
                      (playerInput, lookActionName, moveActionName, animator, lookArrowTransform,
                       characterController, maxSpeed, jumpSpeed, velocityChangeRate, lookAngle,
                       moveAngle, heightAboveGround, Jump))

}  // namespace zevrin::player
