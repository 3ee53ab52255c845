/*
 * Works out how a pawn would like to move and turns its body, without moving it over the ground.
 * Once a frame it picks the rotation to turn to, then brings the ground velocity nearer to what
 * the player asks for, and only then turns the body. The vertical speed is kept apart, late in the
 * frame, by whether the controller stands.
 */
#include "player/CharacterControllerPawn.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player {

using namespace engine;

void CharacterControllerPawn::WhenCreated() {
  controller_ = Owner().Get<CharacterController>();
}

void CharacterControllerPawn::WhenStarted() {
  targetRotation_ = controller_->GetTransform().Rotation();
}

void CharacterControllerPawn::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  if (seconds <= 0) return;
  Transform& body = controller_->GetTransform();
  // CurrentSpeed() is still that of the last frame here, since Accelerate() comes later.
  const auto turn = TurnToLook(body, CurrentSpeed() <= 0.1f, snapRotationAngle);
  if (turn) targetRotation_ = *turn;
  Accelerate(seconds);
  if (MoveDirection() != Vector3::zero) {
    body.SetLocalRotation(Lerp(body.Rotation(), targetRotation_, 10 * seconds));
  }
}

void CharacterControllerPawn::Accelerate(float seconds) {
  const bool isGrounded = controller_->IsGrounded();
  Vector3 way = GetTransform().ToLocalDirection(WantedDirection());
  if (way.z < 0) {
    isSprinting_ = false;
    way.z *= 0.9f;
  }
  if (Clock::Now() < landedAt_ + landingDelay || SquaredLength(way) <= 0.1f) {
    isSprinting_ = false;
    const float rate = isGrounded ? walkSpeed / groundDecelerationTime : 2;
    groundVelocity_ = MoveTowards(groundVelocity_, Vector3::zero, rate * seconds);
    return;
  }
  const bool leadsForward = way.z >= std::abs(way.x);
  const float speed = isSprinting_ && leadsForward ? sprintSpeed : walkSpeed;
  // Sprinting is measured by walkSpeed too: 5.5 / 0.02 gives 275 m/s per second, so 8.8 m/s takes
  // 0.032 s.
  const float rate = walkSpeed / (isGrounded ? groundAccelerationTime : inAirAccelerationTime);
  const Vector3 wanted = GetTransform().ToWorldDirection(way) * speed;
  groundVelocity_ = MoveTowards(groundVelocity_, wanted, rate * seconds);
}

void CharacterControllerPawn::EachFrameLate() {
  if (controller_->IsGrounded()) {
    // Only a falling speed is cleared, so a jump just begun outlives a frame in which the
    // controller still stands.
    verticalSpeed_ = std::max(verticalSpeed_, 0.f);  // the fall is over
  } else {
    verticalSpeed_ -= downwardAcceleration * static_cast<float>(Clock::Delta());
  }
}

void CharacterControllerPawn::Jump() {
  LogInfo("Try Jump", this);
  if (!controller_->IsGrounded()) return;
  // With 1 m and 9.81 this is the root of 19.62, about 4.43 m/s.
  verticalSpeed_ = std::sqrt(std::max(jumpHeight * 2 * downwardAcceleration, 0.f));
  LogInfo("Do Jump verticalSpeed = " + ToText(verticalSpeed_), this);
  controller_->Owner().Send("OnJump");
}

void CharacterControllerPawn::Sprint(bool begins) {
  if (begins) isSprinting_ = true;
}

void CharacterControllerPawn::OnGrounded() {
  groundVelocity_ = Vector3::zero;
  landedAt_ = Clock::Now();
}

}  // namespace zevrin::player
