/*
 * Each frame this adds the look input to a running rotation, eases the model round, works out a
 * velocity and moves the controller by it. TurnModel runs before Accelerate, so it turns by the
 * ground velocity of the frame before. The late pass then measures how far the object really got,
 * which can be less than was asked when something stands in the way, and tells the animator both
 * the wanted and the measured motion.
 */
#include "player/ParagonCharacterMotor.h"

#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player {

using namespace engine;

void ParagonCharacterMotor::WhenCreated() {
  // Both start from where the object stands, so the first look isn't a turn from nowhere and the
  // first measured velocity isn't a leap from the origin.
  lookRotation_ = GetTransform().Rotation();
  lastPosition_ = GetTransform().Position();
  if (!playerInput) playerInput = Owner().Get<PlayerInput>();
  if (!animator) animator = Owner().GetDownwards<Animator>();
  if (!characterController) characterController = Owner().Get<CharacterController>();
}

void ParagonCharacterMotor::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  ReadInput();
  TurnModel(seconds);
  Accelerate(seconds);
  characterController->Move(velocity_ * seconds);
}

void ParagonCharacterMotor::ReadInput() {
  const auto& actions = *playerInput->actions;
  const auto look = actions.FindAction(lookActionName, true)->ReadMotion();
  // Yaw multiplies from the left and so turns about the world's vertical, pitch from the right and
  // so about the look's own side axis; swapped, the view would roll. Normalizing stops rounding
  // errors from piling up over the frames.
  lookRotation_ = Normalized(Quaternion::Euler(0, look.x, 0) * lookRotation_ *
                             Quaternion::Euler(-look.y, 0, 0));
  // A diagonal of (1, 1) is 1.41 long and becomes (0.71, 0.71), so walking diagonally is no faster
  // than straight ahead.
  const auto move = ClampLength(actions.FindAction(moveActionName, true)->Read<Vector2>(), 1);

  const Vector3 up = GetTransform().Up();
  lookOnGround_ = ProjectOnPlane(lookRotation_ * Vector3::forward, up);
  moveDirection_ = Quaternion::LookRotation(lookOnGround_, up) * Vector3{move.x, 0, move.y};
}

// Towards where it goes if that is nearly where it looks or the opposite, or else to where it
// looks.
void ParagonCharacterMotor::TurnModel(float seconds) {
  // Looking straight up or down leaves no heading on the ground, so the model stays as it is.
  if (Same(lookOnGround_, Vector3::zero)) return;
  const Vector3 up = GetTransform().Up();
  Transform& model = animator->GetTransform();
  Quaternion target = model.Rotation();
  if (!Same(groundVelocity_, Vector3::zero)) {
    target = Quaternion::LookRotation(lookOnGround_);
    lookToVelocityAngle_ = Angle(lookOnGround_, groundVelocity_);
  }
  const bool isBackward = lookToVelocityAngle_ > 90;
  // Folds backward onto forward: at 150 degrees from the look this gives 30, and the model turns
  // its back to where it goes. At 100 it gives 80, over the limit of 60, and the model faces the
  // look.
  if (isBackward) lookToVelocityAngle_ = 180 - lookToVelocityAngle_;
  if (groundSpeed_ > 0.1f && lookToVelocityAngle_ <= 60) {
    target = Quaternion::LookRotation(isBackward ? -groundVelocity_ : groundVelocity_, up);
  }
  // At 60 frames a second this covers about 13 % of the remaining turn each frame.
  model.SetRotation(Lerp(model.Rotation(), target, 8 * seconds));
}

void ParagonCharacterMotor::Accelerate(float seconds) {
  // In the air only gravity changes the velocity: input doesn't steer, and a jump asked for now
  // waits until the controller is grounded.
  if (!characterController->IsGrounded()) {
    velocity_ += Physics::Gravity() * seconds;
    return;
  }
  const Vector3 wanted = moveDirection_ * maxSpeed;
  velocity_ =
      MoveTowards(velocity_, {wanted.x, -5 * seconds, wanted.z}, velocityChangeRate * seconds);
  localVelocity_ = animator->GetTransform().ToLocalDirection(velocity_);
  groundVelocity_ = {velocity_.x, 0, velocity_.z};
  const float speed = Length(groundVelocity_);
  groundAcceleration_ = speed - std::exchange(groundSpeed_, speed);
  // Comes last, or MoveTowards would pull the jump speed down in the same frame. The exchange uses
  // up the request, so one call gives one jump.
  if (std::exchange(jumps_, false)) velocity_.y = jumpSpeed;
}

void ParagonCharacterMotor::EachFrameLate() {
  const auto seconds = static_cast<float>(Clock::Delta());
  // A frame without length would divide by zero below.
  if (seconds <= 0) return;
  const Vector3 position = GetTransform().Position();
  const Vector3 velocity = (position - std::exchange(lastPosition_, position)) / seconds;
  if (lookArrowTransform) {
    lookArrowTransform->SetRotation(Slerp(lookArrowTransform->Rotation(), lookRotation_, 0.5f));
  }
  const float turn = SignedAngle(lastVelocity_, velocity, GetTransform().Up());
  angularSpeed_ = std::clamp(turn * kRadiansToDegrees / 2, -45.f, 45.f);
  lastVelocity_ = velocity;
  TellDirection();
  UpdateAnimParams(seconds);
}

void ParagonCharacterMotor::TellDirection() {
  const Vector3 forward = animator->GetTransform().Forward();
  const float angle = SignedAngle(forward, groundVelocity_, GetTransform().Up());
  animator->SetBool("MovingForward", std::abs(angle) < 60);
  animator->SetBool("MovingRight", angle > 60 && angle < 120);
  animator->SetBool("MovingLeft", angle < -60 && angle > -120);
  animator->SetBool("MovingBackward", std::abs(angle) > 120);
}

void ParagonCharacterMotor::UpdateAnimParams(float seconds) {
  // The whole part counts finished rounds: 2.25 means a quarter into the third, told as 0.25.
  const float rounds = animator->CurrentState().normalizedTime;
  animator->SetFloat("StateTime", rounds - std::floor(rounds));
  animator->SetFloat("TravelingSpeed", groundSpeed_);
  animator->SetBool("isRunning", groundSpeed_ > 3);
  animator->SetFloat("RealSpeed", Length(velocity_));
  animator->SetFloat("LookAngle", lookAngle);
  animator->SetFloat("MoveAngle", moveAngle);
  animator->SetFloat("AngularSpeed", angularSpeed_, 0.33f, seconds);
  animator->SetBool("isGrounded", heightAboveGround > 0.01f);
  animator->SetFloat("RealSpeedX", localVelocity_.x);
  animator->SetFloat("RealSpeedZ", localVelocity_.z);
  animator->SetFloat("Height", heightAboveGround);
  animator->SetFloat("Acceleration", groundAcceleration_);
  // A change within 0.01 either way counts as steady and sets neither flag.
  animator->SetBool("Accelerating", groundAcceleration_ > 0.01f);
  animator->SetBool("Decelerating", groundAcceleration_ < -0.01f);
}

}  // namespace zevrin::player
