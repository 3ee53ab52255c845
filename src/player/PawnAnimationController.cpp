/*
 * Turns a pawn's facing and ground velocity into smoothed animator parameters once a frame. The
 * derived class supplies the pawn, its velocity and the ground check, which runs last.
 */
#include "player/PawnAnimationController.h"

#include "engine/loop/Clock.h"

namespace zevrin::player {

using namespace engine;

void PawnAnimationController::OnJump() {
  animator->SetTrigger("Jump");
}

void PawnAnimationController::SetActionID(int id) {
  animator->SetInteger("ActionID", id);
}

void PawnAnimationController::WhenStarted() {
  // Without this the first frame would report a turn from an unset direction.
  lastForward_ = Pawn().Forward();
}

void PawnAnimationController::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  if (seconds <= 0) return;
  const Vector3 forward = Pawn().Forward();
  const Vector3 level = ProjectOnPlane(forward, Vector3::up);
  const float turn = SignedAngle(std::exchange(lastForward_, forward), level, Vector3::up);

  const Transform& front = characterForward ? *characterForward : animator->GetTransform();
  // Seen from the chosen front, so walking sideways shows up in x and walking ahead in z, which
  // the animator knows as Y.
  const Vector3 velocity = front.ToLocalVector(GroundVelocity());
  const float speed = Length(velocity);

  animator->SetBool("IsGrounded", isGrounded_);
  animator->SetFloat("GroundVelocityX", velocity.x, 0.1f, seconds);
  animator->SetFloat("GroundVelocityY", velocity.z, 0.1f, seconds);
  animator->SetFloat("GroundSpeed", speed, 0.1f, seconds);
  // Degrees per second over five: 3 degrees in a sixtieth of a second are 180 a second, told as
  // 36.
  animator->SetFloat("DeltaRotationY", turn / seconds / 5, 0.128f, seconds);
  // Twice more: the speed follows three times as fast, and in the air it goes.
  for (int i = 0; i < 2; ++i) {
    animator->SetFloat("GroundSpeed", isGrounded_ ? speed : 0, 0.1f, seconds);
  }
  animator->SetFloat("Height", distanceToGround_, 0.1f, seconds);
  CheckGround(seconds);
}

}  // namespace zevrin::player
