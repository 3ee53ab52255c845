/*
 * Drives a capsule by adding up separate velocities: one over the ground, one up or down, and one
 * from impulses that fades. Once a frame it pushes what it hit before, looks for ground, changes
 * its speeds, moves through the mover and turns. Falling, and platforms that move in physics
 * steps, belong to the physics step; platforms that move in frames are followed late in the frame.
 * What the ground search finds decides how fast speeds change, whether the pawn falls and which
 * platform carries it.
 */
#include "player/GlidelCapsulePawn.h"

#include "engine/loop/Clock.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"
#include "player/SittingBehaviour.h"

namespace zevrin::player {

using namespace engine;

namespace {

// A pawn whose feet lose the ground counts as standing for so long.
constexpr double kGraceSeconds = 0.02;
// Nothing throws or moves a pawn faster than this, in m/s.
constexpr float kFastest = 1000;
constexpr float kInfinity = std::numeric_limits<float>::infinity();

Vector3 Flat(const Vector3& v) {
  return {v.x, 0, v.z};
}

/// Whether somebody else moves the pawn, and nothing pulls it down.
bool IsHeld(const GlidelCapsulePawn& pawn) {
  if (pawn.isKinematic) return true;
  const auto* sitting = pawn.Owner().Get<SittingBehaviour>();
  return sitting && sitting->IsCarried();
}

}  // namespace

void GlidelCapsulePawn::WhenCreated() {
  if (!capsule) capsule = Owner().Get<CapsuleCollider>();
  if (!mover) mover = Owner().Get<CharacterMover>();
  if (!groundDetector) groundDetector = Owner().Get<GroundDetector>();
}

void GlidelCapsulePawn::WhenEnabled() {
  // The look and the target both start from how it stands now, so it doesn't turn toward a
  // rotation from before it was enabled.
  SetLookRotation(GetTransform().Rotation());
  targetRotation_ = capsule->GetTransform().Rotation();
  OnRespawn();
}

void GlidelCapsulePawn::StandStill() {
  verticalSpeed_ = 0;
  planarVelocity_ = smoothGroundVelocity_ = platformVelocity_ = Vector3::zero;
  WhenEnabled();
}

void GlidelCapsulePawn::WhenStarted() {
  // Read once, before Accelerate() writes a smaller angle into the mover; read later, the
  // reductions would add up.
  maxFloorAngle_ = mover->maxFloorAngle;
}

void GlidelCapsulePawn::OnRespawn() {
  lastValidRotation_ = capsule->GetTransform().Rotation();
  inertialVelocity_ = thrown_ = Vector3::zero;
}

void GlidelCapsulePawn::EachPhysicsStep() {
  if (IsHeld(*this)) return;
  const auto seconds = static_cast<float>(Clock::FixedDelta());
  if (isOnMovingPlatform_ && platform_ && platform_->isUsingFixedUpdate()) {
    FollowPlatform(seconds);
  } else if (!isGrounded_) {
    verticalSpeed_ -= std::abs(fallAcceleration) * seconds;
  }
}

void GlidelCapsulePawn::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  if (seconds <= 0) return;
  const bool isHeld = IsHeld(*this);
  if (isHeld) verticalSpeed_ = 0;
  // Must come before this frame's move, which overwrites both lastWay_ and the contacts.
  PushBodies();
  const bool isStanding = currentTargetSpeed_ <= 0.1f;
  const auto turn = TurnToLook(capsule->GetTransform(), isStanding, snapRotationAngle);
  if (turn) targetRotation_ = *turn;
  // The ground comes before Accelerate(), which reads isGrounded_ and the surface. thrown_ is
  // cleared only afterwards, because landing puts it back into the inertia.
  if (MustFindGround()) FindGround();
  thrown_ = Vector3::zero;
  Accelerate(seconds);
  TakeUpwardInertia();

  // Where CapsuleMove() drives it over the ground, this adds nothing; in the air it flies on with
  // the smoothed speed it had.
  const Vector3 driven = isGrounded_ ? Vector3::zero : smoothGroundVelocity_;
  const Vector3 planar = moveAlongMoveDirection ? planarVelocity_ : driven;
  lastWay_ = (Vector3::up * verticalSpeed_ + planar + inertialVelocity_) * seconds;
  // In a frame of 0.02 s a pawn on the ground loses a fifth of its inertia. The clamp keeps a long
  // frame of 0.2 s, where 10 * 0.2 is 2, from turning the inertia round.
  inertialVelocity_ *= 1 - Clamp01((isGrounded_ ? 10 : airDrag) * seconds);
  // The speeds and the ground are kept up to date for a held pawn too; only the move and the turn
  // are left out.
  if (isHeld) return;

  Move(lastWay_);
  if (isGrounded_) smoothGroundVelocity_ = Lerp(smoothGroundVelocity_, planarVelocity_, 0.5f);
  TurnBody(seconds);
}

void GlidelCapsulePawn::EachFrameLate() {
  const bool isInFrames = isOnMovingPlatform_ && platform_ && !platform_->isUsingFixedUpdate();
  if (!isInFrames || IsHeld(*this)) return;
  FollowPlatform(static_cast<float>(Clock::Delta()));
}

// What it walked into in the last frame.
void GlidelCapsulePawn::PushBodies() {
  for (std::size_t i = 0; i < contactCount_; ++i) {
    const MoveContact& contact = contacts_[i];
    Rigidbody* body = contact.collider ? contact.collider->Body() : nullptr;
    if (!body || Dot(lastWay_, contact.normal) >= 0) continue;
    const Vector3 push = Project(lastWay_, contact.normal) * pushForceStrength;
    body->AddForceAt(push, contact.position, ForceMode::Impulse);
  }
}

// Others are kept on it by their own clients: who stood and has kept his height still stands.
bool GlidelCapsulePawn::MustFindGround() const {
  if (!isKinematic) return true;
  const bool isLevel = std::abs(GetTransform().Position().y - groundSoughtFrom_) < 0.01f;
  // One that stands level is looked at once a second, the others after 0.06 s; isGrounded_ keeps
  // its value in between.
  return Clock::Now() - groundSoughtAt_ >= (isGrounded_ && isLevel ? 1 : 0.06);
}

void GlidelCapsulePawn::FindGround() {
  groundSoughtAt_ = Clock::Now();
  groundSoughtFrom_ = GetTransform().Position().y;
  const auto ground = groundDetector->Detect();
  if (!ground) {
    groundedUntil_ = -1;
  } else if (ground->isOnFloor && verticalSpeed_ < 0.1f) {
    // A pawn that rises at 0.1 m/s or more gets no new grace, or a jump would land again while its
    // floor is still near.
    groundedUntil_ = Clock::Now() + kGraceSeconds;
  }
  distanceToGround_ = ground ? ground->distance : 0;

  const bool wasGrounded = std::exchange(isGrounded_, Clock::Now() < groundedUntil_);
  mover->isInWalkMode = isGrounded_;
  if (!isGrounded_) return SetOnMovingPlatform(false);
  if (!wasGrounded) {
    OnGrounded.Raise();
    // Landing drops the old inertia and keeps only the impulses since the last frame, so one given
    // just now isn't lost.
    inertialVelocity_ = thrown_;
  }
  verticalSpeed_ = std::max(verticalSpeed_, 0.f);

  // There is a ground here: without one groundedUntil_ is -1, and the method has returned.
  SceneObject& object = ground->collider->Owner();
  auto* platform = object.Get<IMovingPlatform>();
  // Comes before platform_ is replaced, because leaving asks the old platform whether it is
  // sticky.
  SetOnMovingPlatform(platform != nullptr);
  platform_ = platform;
  platformPlace_ = &object.GetTransform();
  groundSurface_ = object.Get<IGroundSurface>();
}

void GlidelCapsulePawn::SetOnMovingPlatform(bool isOn) {
  if (isOn == isOnMovingPlatform_) return;
  isOnMovingPlatform_ = isOn;
  if (isOn) {
    inertialVelocity_ = thrown_;
    return;
  }
  // Unless it is kinematic, a pawn that leaves a platform at 3 m/s flies on at 3 m/s. A sticky
  // platform gives it nothing, and one that is gone counts as not sticky.
  if (!platform_ || !platform_->IsSticky()) AddImpulse(platformVelocity_);
  platformVelocity_ = Vector3::zero;
}

void GlidelCapsulePawn::Accelerate(float seconds) {
  const float slipperiness = groundSurface_ ? groundSurface_->GetSlipperiness() : 0;
  const float share = groundSurface_ ? groundSurface_->GetSpeedModificator() : 1;
  // Scaled from the kept angle, not from the mover's own: 45 degrees at 0.25 gives 33.75, and at 1
  // or above 0.
  mover->maxFloorAngle = maxFloorAngle_ * (1 - Clamp01(slipperiness));

  const float speed = isSprinting ? sprintSpeed : walkSpeed;
  const Vector3 direction = ProjectOnPlane(MoveDirectionWS(), GetTransform().Up());
  const Vector3 target = Normalized(direction) * speed;
  currentTargetSpeed_ = Length(target);

  // The time must be above 0, as EachFrame() sees to: the rate can be infinite, and infinity times
  // 0 is not a number.
  const float step = Acceleration(currentTargetSpeed_) * seconds;
  const Vector3 wanted = ClampLength(MoveTowards(planarVelocity_, target, step), speed * share);
  // The most that the velocity may change in this frame: at 0.5 it is 2 m/s per second, at 0 there
  // is no limit.
  const float grip = slipperiness > 0 ? seconds / slipperiness : kInfinity;
  planarVelocity_ = MoveTowards(planarVelocity_, wanted, grip);
}

float GlidelCapsulePawn::Acceleration(float targetSpeed) const {
  const bool slowsDown = Length(planarVelocity_) > targetSpeed;
  const float onGround = slowsDown ? groundDecelerationTime : groundAccelerationTime;
  const float time = isGrounded_ ? onGround : inAirAccelerationTime;
  return time > 0 ? walkSpeed / time : kInfinity;
}

void GlidelCapsulePawn::TakeUpwardInertia() {
  const Vector3 up = GetTransform().Up();
  const float rise = Dot(inertialVelocity_, up);
  if (rise <= 0) return;
  // Moved rather than copied, so the rise counts once; from now on falling wears it down instead
  // of drag.
  inertialVelocity_ -= up * rise;
  verticalSpeed_ += rise;
}

void GlidelCapsulePawn::Move(const Vector3& way) {
  contactCount_ = mover->Move(way, contacts_);
  const auto contacts = std::span(contacts_).first(contactCount_);
  const auto isCeiling = [](const MoveContact& contact) { return contact.normal.y < -0.7f; };
  if (std::ranges::any_of(contacts, isCeiling)) verticalSpeed_ = std::min(verticalSpeed_, 0.f);
}

void GlidelCapsulePawn::TurnBody(float seconds) {
  Transform& body = capsule->GetTransform();
  Quaternion target;
  switch (rotationMode) {
    case PawnRotationMode::None:
      return;
    case PawnRotationMode::RotateAlongMoveDirection: {
      const Vector3 direction = Normalized(planarVelocity_);
      const bool isMoving = direction != Vector3::zero;
      target = isMoving ? Quaternion::LookRotation(direction) : lastValidRotation_;
      lastValidRotation_ = isMoving ? target : body.Rotation();
      break;
    }
    case PawnRotationMode::RotateAlongLookDirectionOnGround:
      target = Normalized(targetRotation_);
      break;
    case PawnRotationMode::RotateToLookRotation:
      target = Normalized(LookRotation());
      break;
  }
  const float range = sprintSpeed - walkSpeed;
  // Walking gives 0 and a rate of 5, sprinting 1 and a rate of 10. Equal speeds would divide by 0.
  const float share = range == 0 ? 0 : (currentTargetSpeed_ - walkSpeed) / range;
  const float rate = Lerp(walkRotationRate, runRotationRate, share);
  // About its middle: what leans into a wall is pushed back out on the side where it stands.
  const Vector3 middle = body.ToWorldPoint(capsule->Center());
  body.SetRotation(Lerp(body.Rotation(), target, rate * seconds));
  body.Move(middle - body.ToWorldPoint(capsule->Center()));
}

// To where its place on the platform has gone in the platform's last step.
void GlidelCapsulePawn::FollowPlatform(float seconds) {
  const PlatformStep step = platform_->GetDeltaPositionAndRotation();
  const Quaternion rotation = platformPlace_->Rotation();
  // The step's turn is in the platform's own axes; this is the same turn in the world's.
  const Quaternion turn = rotation * step.rotation * Inverse(rotation);
  const Vector3 arm = GetTransform().Position() - (platformPlace_->Position() - step.position);
  // The arm starts where the platform was before its step. If it is 2 m long, half a turn swings
  // it to -2 m: a way of 4 m, besides the platform's own.
  const Vector3 way = step.position + turn * arm - arm;
  if (seconds <= 0 || !IsNumber(way)) return;

  const Vector3 velocity = way / seconds;
  // Only a sticky platform takes the pawn down with it; from others it takes just the level part.
  if (platform_->IsSticky() || way.y > 0) {
    platformVelocity_ = velocity;
    GetTransform().Move(way);
  } else {
    platformVelocity_ = {velocity.x, platformVelocity_.y, velocity.z};
    GetTransform().Move(Flat(way));
  }
  // Only the turn about the upright axis is taken over, so a tilting platform doesn't tip the
  // pawn.
  const float yaw = EulerAngles(step.rotation).y;
  lastValidRotation_ = lastValidRotation_ * Quaternion::Euler(0, yaw, 0);
}

void GlidelCapsulePawn::Jump() {
  if (!isGrounded_) return;
  OnJumpStarted.Raise();
  // Without this the grace left from the last search could ground it again in the next frame.
  groundedUntil_ = -1;
  isGrounded_ = false;
  // 1.2 m at 9.81 gives the root of 23.544, about 4.85 m/s.
  verticalSpeed_ = std::sqrt(2 * std::max(jumpHeight, 0.f) * std::abs(fallAcceleration));
  if (!jumpQuickRotation) return;
  const Vector3 direction = Normalized(ProjectOnPlane(MoveDirectionWS(), GetTransform().Up()));
  if (direction == Vector3::zero) return;
  planarVelocity_ = direction * Length(planarVelocity_);
  capsule->GetTransform().SetRotation(Quaternion::LookRotation(direction));
}

void GlidelCapsulePawn::JumpDelayed(float seconds) {
  // Whether it stands is asked when Jump() runs, not now.
  CallLater(&GlidelCapsulePawn::Jump, seconds);
}

void GlidelCapsulePawn::Sprint(float axisValue) {
  if (!isGrounded_) return;
  isSprinting = axisValue > 0;
  (isSprinting ? OnSprintStarted : OnSprintEnded).Raise();
}

void GlidelCapsulePawn::AddImpulse(const Vector3& impulse) {
  if (isKinematic || !IsNumber(impulse)) return;  // another client throws it
  inertialVelocity_ = ClampLength(inertialVelocity_ + impulse, kFastest);
  thrown_ = ClampLength(thrown_ + impulse, kFastest);
}

void GlidelCapsulePawn::CapsuleMove(const Vector3& way) {
  const auto seconds = static_cast<float>(Clock::Delta());
  if (isKinematic || moveAlongMoveDirection || seconds <= 0 || !IsNumber(way)) return;
  lastWay_ = ClampLength(way, kFastest * seconds);
  if (isGrounded_) smoothGroundVelocity_ = Lerp(smoothGroundVelocity_, lastWay_ / seconds, 0.5f);
  Move(lastWay_);
}

void GlidelCapsulePawn::CapsuleRotate(const Quaternion& turn) {
  // In the other modes TurnBody() sets the rotation and would work against this.
  if (isKinematic || rotationMode != PawnRotationMode::None) return;
  Transform& body = capsule->GetTransform();
  body.SetLocalRotation(body.LocalRotation() * turn);
}

}  // namespace zevrin::player
