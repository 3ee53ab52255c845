#pragma once
#include <string>

#include "engine/input/PlayerInput.h"
#include "player/AbstractPawn.h"

namespace zevrin::player {

/// Turns the actions "Look" and "Move" into where the player looks and wants to go, once a frame,
/// and hands both to the pawn that he controls.
class PawnInput : public engine::Component {
 public:
  engine::Event<engine::Vector3> OnMoveDirectionUpdate;
  engine::Event<engine::Quaternion> OnLookRotationUpdate;

  engine::Ref<AbstractPawn> controlledPawn;
  /// While set, the player looks along this object, a headset's camera for instance.
  engine::Ref<engine::Transform> rotationReference;
  engine::Ref<engine::PlayerInput> playerInput;  // none: that of its own object
  std::string lookActionName = "Look";
  std::string moveActionName = "Move";
  float clampPitchMax = 70;  // looking down, degrees
  float clampPitchMin = -25;
  float lookRotationSmoothRate = 0;  // per second; 0: at once
  bool mouseMustBeLocked = false;    // a mouse whose pointer is free doesn't turn the view

  const engine::Quaternion& GetLookRotation() const { return lookRotation_; }
  virtual engine::Vector3 GetMoveDirection() const { return moveDirection_; }

  /// From now on, no look input means looking the pawn in the face.
  void ResetLookRotation();
  /// To where the pawn has been turned.
  void LookAhead();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;

  /// Degrees to the right and up since the last frame.
  virtual engine::Vector2 GetLookInputDelta();
  virtual engine::Vector2 GetMoveInputDelta();
  virtual void UpdateLookMoveControls();

 private:
  engine::Vector2 Read(const std::string& action) const;
  void Turn(engine::Vector2 look);

  engine::Quaternion startRotation_;
  float yaw_ = 0;  // from there, in degrees; grows without end
  float pitch_ = 0;
  engine::Quaternion lookRotation_;
  engine::Vector3 moveDirection_;
};
BOOST_DESCRIBE_STRUCT(PawnInput, (),
                      (OnMoveDirectionUpdate, OnLookRotationUpdate, controlledPawn,
                       rotationReference, playerInput, lookActionName, moveActionName,
                       clampPitchMax, clampPitchMin, lookRotationSmoothRate, mouseMustBeLocked,
                       ResetLookRotation))

}  // namespace zevrin::player
