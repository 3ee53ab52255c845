/*
 * Turns what the setters were told into animator parameters each frame. `UpdateState` works out
 * directions, the look angle and the measured velocity; `UpdateAnimParams` then reads the states,
 * notes turns, landings and climbs, and writes the parameters. The order counts: `moveDir2D_`
 * carries the speed as its length between the two, and a step that `Climb` finds stops the model
 * only in the next frame. Apart from this, the animator's move event sets its playing speed and
 * hands the clip's travel to listeners.
 */
#include "avatar/AnimatorStatesHandler.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using namespace engine;

namespace {

constexpr NameHash kTurn = "Turn", kLanding = "Landing", kJump = "Jump", kWalkRun = "WalkRun",
                   kClimb = "Climb", kLookAngle = "LookAngle", kIsGrounded = "isGrounded";

float Sign(float value) {
  return value < 0 ? -1 : 1;
}

// Zero degrees lies along y and 90 along x: 90 degrees with length 2 gives (2, 0).
Vector2 Towards(float degrees, float length) {
  const float angle = degrees * kDegreesToRadians;
  return {std::sin(angle) * length, std::cos(angle) * length};
}

/// Whether the base layer has a state in which the model climbs.
bool CanEverClimb(const Animator& animator) {
  const auto& controller = animator.Controller();
  return controller && !controller->layers.empty() &&
         std::ranges::count(controller->layers[0].states, "Climb", &AnimatorState::tag) > 0;
}

}  // namespace

void AnimatorStatesHandler::WhenCreated() {
  body_ = Owner().GetUpwards<Rigidbody>();
}

void AnimatorStatesHandler::WhenEnabled() {
  // Otherwise the first velocity would count the way made while this was disabled.
  lastPosition_ = GetTransform().Position();
  Initialize(animator.Get());
}

void AnimatorStatesHandler::WhenDisabled() {
  if (animator) animator->OnMove.Remove(this, &AnimatorStatesHandler::WhenAnimatorMoves);
}

void AnimatorStatesHandler::Initialize(Animator* driven) {
  // `WhenEnabled` comes here with the animator already in use, so the listener is taken off before
  // it is added again.
  if (animator) animator->OnMove.Remove(this, &AnimatorStatesHandler::WhenAnimatorMoves);
  animator = driven ? driven : Owner().Get<Animator>();
  if (animator) {
    animator->OnMove.Add(this, &AnimatorStatesHandler::WhenAnimatorMoves);
  } else {
    LogError("NO ANIMATOR ATTACHED", this);
    SetEnabled(false);
  }
}

void AnimatorStatesHandler::EachFrame() {
  // `UpdateState` divides by this, so a frame without any time must not give 0.
  const float seconds = std::max(static_cast<float>(Clock::Delta()), 0.001f);
  UpdateState(seconds);
  UpdateAnimParams(seconds);
}

void AnimatorStatesHandler::UpdateState(float seconds) {
  const Transform& model = GetTransform();
  const Vector3 forward = model.Forward(), up = model.Up();
  const bool isRelative = moveDirSpace == player::Space::Self;
  const Vector3 move = isRelative ? model.ToWorldVector(moveDir_) : moveDir_;
  moveDirOnGround_ = Normalized(ProjectOnPlane(move, customUp));
  oldMoveDirOnGround_ = Lerp(oldMoveDirOnGround_, moveDirOnGround_, 2 * seconds);

  if (!lookMoveSync) {
    lookDirOnGround_ = Normalized(ProjectOnPlane(lookRot * Vector3::forward, up));
  } else {
    lookDirOnGround_ = SquaredLength(moveDir_) > 0 ? moveDirOnGround_ : forward;
  }
  const Vector3 level = ProjectOnPlane(forward, customUp);
  // With root motion this is the angle from the model's front to the look direction. Without it,
  // it is how far the movement has turned from its slow follower, and it fades as that catches up.
  lookAngle_ = applyRootMotion ? SignedAngle(level, lookDirOnGround_, customUp)
                               : SignedAngle(oldMoveDirOnGround_, moveDirOnGround_, customUp);
  const Vector3 front = applyRootMotion ? lookDirOnGround_ : forward;
  moveDir2D_ = Towards(SignedAngle(front, moveDirOnGround_, customUp), desiredSpeed_);

  const Vector3 position = model.Position();
  velocity_ = (position - std::exchange(lastPosition_, position)) / seconds;
}

void AnimatorStatesHandler::UpdateAnimParams(float seconds) {
  const float size = GetTransform().Scale().z;
  // Measured in the model's own size: speed 3 at scale 2 gives 1.5. It must be read before the
  // next line drops the length.
  const float speed = size == 0 ? 0 : Length(moveDir2D_) / size;
  moveDir2D_ = Normalized(moveDir2D_);

  const States states{animator->CurrentState(), animator->NextState()};
  FollowStates(states);
  animator->SetFloat("StateTime", std::fmod(states.current.normalizedTime, 1.f));
  animator->SetBool("isSitting", isSitting_);
  animator->SetFloat("SittingMode", static_cast<float>(sittingMode_), dampTime, seconds);
  animator->SetFloat("MoveDirX", moveDir2D_.x, dampTime, seconds);
  animator->SetFloat("MoveDirY", moveDir2D_.y, dampTime, seconds);
  TellSpeed(states, speed, seconds);
  Climb(seconds);
  TellTurn(seconds);
  TellGround(seconds);
  if (!animator->IsSlowed()) TellFeet();
}

void AnimatorStatesHandler::FollowStates(const States& states) {
  const bool wasInTurn = std::exchange(isInTurn_, states.Any(kTurn));
  if (isInTurn_ && !wasInTurn) OnEnterTurn();

  isLanding_ = states.Any(kLanding);
  animator->SetBool("isLanding", isLanding_);
  // The next state counts too, so a jump isn't over while the animator is still fading into it.
  // `OnExitLanding` goes up once, as the flag is cleared first.
  if (isJumping_ && !isLanding_ && !states.Any(kJump)) {
    isJumping_ = false;
    SendUp("OnExitLanding");
    LogInfo("End Jumping", this);
  }
  const bool climbs = states.current.IsTag(kClimb);
  if (std::exchange(isClimbing_, climbs) != climbs) Owner().Send("OnClimbing", {climbs});
}

void AnimatorStatesHandler::TellSpeed(const States& states, float speed, float seconds) {
  // Looking within 30 degrees of straight into the step counts as blocked; along a wall the model
  // keeps its speed.
  const bool isBlocked = step_ && Angle(lookDirOnGround_, -step_->normal) < 30;
  if (isBlocked) speed = 0;
  const float settling = states.current.IsTag(kWalkRun) ? walkSpeedLerp : runSpeedLerp;
  animator->SetFloat("TravelingSpeed", speed, settling, seconds);
  animator->SetFloat("DesiredSpeed", speed);
  animator->SetBool("isWalking", speed > 0.1f);
  animator->SetBool("isRunning", isRunning_);
  animator->SetFloat("RealSpeed", Length(velocity_), isLanding_ ? 1 : 0.05f, seconds);
}

void AnimatorStatesHandler::TellTurn(float seconds) {
  if (isInTurn_) lookAngle_ = ContinuedTurn(animator->GetFloat(kLookAngle));
  animator->SetFloat(kLookAngle, lookAngle_);
  // With a modifier of 2, a look angle of 60 gives 120, while 120 would give 240 and is cut to
  // 180.
  const float turning = std::clamp(amgularSpeedModifier * lookAngle_, -180.f, 180.f);
  animator->SetFloat("AngularSpeed", isInTurn_ ? 0 : turning, 0.33f, seconds);
}

// The angle of a turn on the spot goes on past 180 degrees and doesn't tremble.
float AnimatorStatesHandler::ContinuedTurn(float last) const {
  float angle = SignedAngle(forwardBeforeTurn_, lookDirOnGround_, customUp);
  const float side = Sign(plannedTurnAngle_);
  // For a turn planned at 170 degrees, an angle of -170 means it has gone past the back, and
  // becomes 190. Within 10 degrees of the start, a change of sign is left as it is.
  if (Sign(angle) != side && std::abs(angle) > 10) angle = side * (360 - std::abs(angle));
  // The angle changes only when it grows by at least 5 degrees: after 170, 172 still gives 170,
  // but 176 is taken.
  return std::abs(angle) < std::abs(last) + 5 ? last : angle;
}

void AnimatorStatesHandler::TellGround(float seconds) {
  // The parameter itself remembers what was told last, so the message goes out only on a change.
  if (animator->GetBool(kIsGrounded) != isGrounded_) {
    animator->SetBool(kIsGrounded, isGrounded_);
    Owner().Send("OnGrounded", {isGrounded_});
  }
  const Vector3 up = GetTransform().Up();
  const Vector3 velocity = ProjectOnPlane(velocity_, up);
  const float angle = SignedAngle(GetTransform().Forward(), velocity, up);
  const Vector2 relative = Towards(angle, Length(velocity));
  animator->SetFloat("RealSpeedX", relative.x, 0.05f, seconds);
  animator->SetFloat("RealSpeedY", relative.y, 0.05f, seconds);
  animator->SetFloat("Height", std::clamp(groundDistance, 0.f, 4.f), 0.04f, seconds);
}

void AnimatorStatesHandler::TellFeet() {
  const Transform* left = animator->Bone("LeftFoot");
  const Transform* right = animator->Bone("RightFoot");
  if (!left || !right) return;
  const Transform& model = GetTransform();
  const Vector3 forward = model.Forward();
  // Feet are measured from a point behind the model: at an offset of 0.1, a foot 0.05 m behind
  // doesn't count as back, one 0.15 m behind does.
  const Vector3 behind = model.Position() - forward * jumpStepOffset;
  const Vector3 foot = ProjectOnPlane(left->Position() - behind, model.Up());
  animator->SetBool("LeftFootBack", Dot(foot, forward) < 0);
  animator->SetBool("LeftFootLower", left->Position().y < right->Position().y);
}

void AnimatorStatesHandler::Climb(float seconds) {
  // A request lasts only while the step found in an earlier frame is there, so a jump in the open
  // can't become a climb later.
  if (!step_) jumpRequested_ = false;
  if (!isClimbing_) {
    // `FindLedge` isn't called while the animator is slowed, and without this an old step would go
    // on holding the speed at 0.
    step_.reset();
    canClimb_ = !animator->IsSlowed() && FindLedge();
    return;
  }
  GetTransform().SetRotation(Lerp(GetTransform().Rotation(), grabRotation_, 3 * seconds));
  if (animator->IsInTransition() || !ledge_) return;
  canClimb_ = true;
  // The point is turned into world space anew each frame, so the hand stays on a ledge that moves.
  animator->MatchTarget("RightHand", ledge_->ToWorldPoint(grabPoint_), Vector3::one,
                        animator->GetFloat("MatchStart"), animator->GetFloat("MatchEnd"));
}

// Looks for something in front of the model, and for a level top of it with room above.
bool AnimatorStatesHandler::FindLedge() {
  // Kept even when no climb comes of it, because `TellSpeed` needs the step for models that can't
  // climb as well.
  step_ = FindStep();
  if (!step_ || !CanEverClimb(*animator)) return false;
  const Vector3 position = GetTransform().Position(), up = GetTransform().Up();
  const Vector3& normal = step_->normal;
  const float reach = maxClimbHeight * (isGrounded_ && !isJumping_ ? 1 : 0.5f);

  // Going back along the ray from the hit gives its origin; from there the wall is probed again,
  // this time square to its surface.
  const Vector3 eye = step_->point - Normalized(lookDirOnGround_) * step_->distance;
  const auto walls = Probe(eye, -normal, 4 * characterControllerRadius);
  if (walls.empty()) return false;
  const Vector3 toWall = ProjectOnPlane(walls[0].point - position, up);
  const Vector3 above = position + toWall + 0.3f * Cross(normal, up) + up * reach - normal * 0.06f;
  // The sweep starts 0.06 m behind the wall's face to come down on its top. It ends 1 m above the
  // model's position in either case: 3 m down from 4 on the ground, 1 m down from 2 in the air.
  const auto top = Physics::SphereCast(above, 0.1f, -up, reach - 1, climbLayerMask);
  if (!top || Angle(top->normal, up) > 15) return false;

  ledge_ = &top->collider->GetTransform();
  grabPoint_ = ledge_->ToLocalPoint(top->point + Vector3::up * 0.06f + normal * 0.1f);
  const Vector3 inward = ProjectOnPlane(-walls[0].normal, up);
  // A wall normal along `up` leaves no level direction to face, so the model keeps its rotation.
  grabRotation_ = Same(inward, Vector3::zero) ? GetTransform().Rotation()
                                              : Quaternion::LookRotation(inward, up);

  const Vector3 chest = position + up * 0.5f;
  const Vector3 overhead = top->point + ProjectOnPlane(position - top->point, up) - chest;
  // One ray goes straight up to the height of the top, the other towards the point above the ledge
  // and on without end. A hit on either means there is no room.
  const bool hasRoom = Probe(chest, overhead, Length(overhead)).empty() &&
                       Probe(chest, above - chest, Physics::kEndless).empty();
  if (!hasRoom || !jumpRequested_) return false;
  const float height = Length(Project(top->point - position, up));
  LogInfo("Climb height " + ToText(height), this);
  return true;
}

// A surface that faces the model, between its knees and its eyes.
std::optional<CastHit> AnimatorStatesHandler::FindStep() const {
  const Vector3 direction = Normalized(lookDirOnGround_);
  // Tries heights from 0.8 to 1.648 m. Each ray starts one radius behind the model and is four
  // long, so with 0.3 it reaches 0.9 m ahead.
  for (int i = 0; i < 5; ++i) {
    const Vector3 height = GetTransform().Up() * (0.8f + 0.212f * static_cast<float>(i));
    const Vector3 origin =
        GetTransform().Position() + height - lookDirOnGround_ * characterControllerRadius;
    const auto hits = Probe(origin, direction, 4 * characterControllerRadius);
    const auto isOther = [](const CastHit& hit) { return hit.collider->Owner().tag != "Player"; };
    const auto first = std::ranges::find_if(hits, isOther);
    // Only the first hit that isn't the player's is judged at each height. It must face the model
    // within 60 degrees, or the next height is tried.
    if (first != hits.end() && Dot(-first->normal, direction) > 0.5f) return *first;
  }
  return std::nullopt;
}

std::vector<CastHit> AnimatorStatesHandler::Probe(const Vector3& origin, const Vector3& direction,
                                                  float length) const {
  return Physics::RaycastAll(origin, direction, length, climbLayerMask);
}

void AnimatorStatesHandler::WhenAnimatorMoves(Animator* moved) {
  const Vector3& way = moved->DeltaPosition();
  const double now = Clock::Now();
  const auto seconds = static_cast<float>(now - std::exchange(lastMove_, now));
  float speed = 1;
  if (syncAnimSpeed && moved->CurrentState().IsTag(kWalkRun)) {
    // What the clip would have travelled at its own speed.
    const float travelled = Length(way) / moved->speed;
    const float wanted = desiredSpeed_ * seconds;
    // Keeps 0 / 0 out of the division. Wanting 0.2 m where the clip makes 0.1 plays it at 2; a
    // clip that doesn't travel gives infinity, which is clamped to 3.
    if (seconds > 0 && (wanted > 0 || travelled > 0)) {
      speed = std::clamp(wanted / travelled, 0.5f, 3.f);
    }
  }
  moved->speed = speed;
  animatorMoveListeners.Raise(moved);
  onRootMotionDelta.Raise(way);
  onRootMotionDeltaRotation.Raise(moved->DeltaRotation());
}

void AnimatorStatesHandler::SetJump() {
  jumpRequested_ = true;
  if (animator) animator->SetTrigger("DoJump");
}

void AnimatorStatesHandler::RebindAnimator() {
  if (animator) animator->Rebind();
}

void AnimatorStatesHandler::OnJump() {
  // `FollowStates` needs this flag to report the end of the jump, so the parent gets an
  // `OnExitLanding` for the message sent here.
  isJumping_ = true;
  SendUp("OnEnterLanding");
  if (!body_) return;
  body_->AddForce(-customUp * jumpSpeed, ForceMode::VelocityChange);
  LogInfo("Jump speed " + ToText(Length(body_->Velocity())), this);
}

void AnimatorStatesHandler::OnEnterLanding() {
  SendUp("OnEnterLanding");
}

void AnimatorStatesHandler::OnExitLanding() {
  SendUp("OnExitLanding");
}

void AnimatorStatesHandler::OnEnterTurn() {
  // The model's front moves during the turn, so `ContinuedTurn` measures from this one, and takes
  // its side from the planned angle.
  forwardBeforeTurn_ = GetTransform().Forward();
  plannedTurnAngle_ = SignedAngle(forwardBeforeTurn_, lookDirOnGround_, GetTransform().Up());
}

void AnimatorStatesHandler::SendUp(OwnName message) {
  if (const Transform* parent = GetTransform().Parent()) parent->Owner().Send(message);
}

}  // namespace zevrin::avatar
