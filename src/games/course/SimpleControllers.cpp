/*
 * Drives simple runners and cameras straight from keys and mouse. The runners read their direction
 * in EachFrame and keep it in a field, from which EachPhysicsStep moves the body. The cameras turn
 * mouse motion into angles or an offset, and CameraController does so late in the frame. The body
 * and the camera's offset are set in WhenStarted, which has to come before the other steps.
 */
#include "games/course/SimpleControllers.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/input/Cursor.h"
#include "engine/input/LegacyInput.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/media/AudioSource.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::games::course {

using engine::Cursor, engine::CursorLock, engine::ForceMode, engine::LegacyInput, engine::Physics;
using engine::Quaternion, engine::Transform, engine::Vector2, engine::Vector3;

namespace {

constexpr float kGroundReach = 0.2f;  // metres
constexpr float kFallenOut = -10;     // a height
constexpr int kRightButton = 1;

float Seconds() {
  return static_cast<float>(engine::Clock::Delta());
}

// Normalizing keeps diagonals from being faster: (1, 0, 1) becomes about (0.71, 0, 0.71). The
// callers take a zero vector as no wish to move.
Vector3 WantedDirection() {
  return Normalized(Vector3{LegacyInput::Axis("Horizontal"), 0, LegacyInput::Axis("Vertical")});
}

Vector2 MouseMotion() {
  return {LegacyInput::Axis("Mouse X"), LegacyInput::Axis("Mouse Y")};
}

}  // namespace

void VimbroMove::WhenStarted() {
  startPosition_ = GetTransform().Position();
  body_ = Owner().Get<engine::Rigidbody>();
}

void VimbroMove::EachFrame() {
  // The ground is felt first, so that the jump below goes by this frame's answer.
  FeelGround();
  if (isGrounded && LegacyInput::WentDown(engine::KeyCode::Space)) {
    body_->AddForce(Vector3::up * jumpSpeed, ForceMode::Impulse);
    Animate("Jump", true);
    Play(jumpAudioClip);
  }
  direction_ = GetTransform().ToWorldDirection(WantedDirection());
  if (GetTransform().Position().y < kFallenOut) {
    GetTransform().SetPosition(startPosition_);
    // Without this the speed gathered in the fall would carry on at the start position.
    body_->SetVelocity(Vector3::zero);
  }
  Animate("Run", direction_ != Vector3::zero);
}

void VimbroMove::FeelGround() {
  const auto hit = Physics::Raycast(rayOrigin->Position(), -GetTransform().Up(), kGroundReach);
  // The flag is cleared only on the change from air to ground. Just after a jump the ray may still
  // hit, but isGrounded is still true then, so the jump animation isn't cut off.
  if (hit && !isGrounded) Animate("Jump", false);
  isGrounded = hit.has_value();
}

void VimbroMove::EachPhysicsStep() {
  if (direction_ == Vector3::zero) return;
  body_->MovePosition(body_->Position() + direction_ * speed * Seconds());
  if (slide) body_->AddForce(direction_ * slideForce, ForceMode::Impulse);
}

void VimbroMove::EachStepInContact(const engine::Contact& contact) {
  // The contact reported last decides, and its answer holds until the next report.
  slide = contact.Object().tag == "slide";
}

void VimbroMove::WhenTriggerEntered(engine::Collider& other) {
  if (other.Owner().tag == "plate") Destroy(&other.Owner());
  if (other.Owner().tag == "CheckPoint") startPosition_ = GetTransform().Position();
}

void VimbroMove::StepFoot() {
  // The exchange marks the foot as down and tells whether it already was, so repeated events stay
  // silent until LiftFoot. An empty list has no index to draw.
  if (std::exchange(stepped, true) || stepAudioClips.empty()) return;
  Play(stepAudioClips[engine::Random::Range(0, static_cast<int>(stepAudioClips.size()))]);
}

void VimbroMove::Animate(const char* flag, bool value) {
  if (auto* animator = Owner().Get<engine::Animator>()) animator->SetBool(flag, value);
}

void VimbroMove::Play(const engine::Ref<engine::AudioClip>& clip) {
  auto* source = Owner().Get<engine::AudioSource>();
  if (source && clip) source->PlayOneShot(clip);
}

void PlayerLookVimbro::EachFrame() {
  Cursor::SetLock(CursorLock::Locked);
  GetTransform().Turn({0, MouseMotion().x * mouseSense, 0}, true);
}

void OrvandMove::WhenStarted() {
  body_ = Owner().Get<engine::Rigidbody>();
}

void OrvandMove::EachFrame() {
  movement_ = WantedDirection();
}

void OrvandMove::EachPhysicsStep() {
  // Standing still keeps the last heading, as a zero vector gives no direction to look in.
  if (movement_ == Vector3::zero) return;
  body_->MovePosition(body_->Position() + movement_ * speed * Seconds());
  const Quaternion ahead = Quaternion::LookRotation(movement_);
  // Each step turns by a share of the angle that is left: 10 per second and 0.02 s make 0.2, so of
  // 90 degrees it turns 18, then 14.4 of the remaining 72.
  body_->MoveRotation(Slerp(body_->Rotation(), ahead, turnSpeed * Seconds()));
}

void Movement::WhenStarted() {
  if (cursorLock) Cursor::SetLock(CursorLock::Locked);
}

void Movement::EachFrame() {
  currentMouseDelta_ =
      SmoothDamp(currentMouseDelta_, MouseMotion(), currentMouseDeltaVelocity_, mouseSmoothTime,
                 std::numeric_limits<float>::infinity(), Seconds());
  const Vector2 turn = currentMouseDelta_ * mouseSensitivity;
  // Moving the mouse up lowers the angle, so the camera looks up: a smoothed 2 times 3.5 takes it
  // from 0 to -7. The clamp stops it from tipping over backwards.
  cameraCap = std::clamp(cameraCap - turn.y, -90.f, 90.f);
  playerCamera->SetLocalRotation(Quaternion::Euler(cameraCap, 0, 0));
  GetTransform().Turn({0, turn.x, 0});
  isGrounded = !Physics::OverlapSphere(groundCheck->Position(), kGroundReach, {ground}).empty();
}

void CameraController::WhenStarted() {
  offset_ = GetTransform().Position() - target->Position();
}

void CameraController::EachFrameLate() {
  isRotating = LegacyInput::IsHeld(kRightButton);
  Cursor::SetLock(isRotating ? CursorLock::Locked : CursorLock::None);
  Cursor::SetVisible(!isRotating);
  if (isRotating) {
    const Vector2 turn = MouseMotion() * rotationSpeed;
    offset_ = Quaternion::Euler(-turn.y, 0, 0) * Quaternion::Euler(0, turn.x, 0) * offset_;
  }
  Transform& camera = GetTransform();
  // Only the direction of offset_ matters here, since distance sets the length; the offset must
  // therefore not be zero.
  const Vector3 wanted = target->Position() + Normalized(offset_) * distance + Vector3::up * height;
  camera.SetPosition(Lerp(camera.Position(), wanted, Seconds() * rotationSpeed));
  if (isRotating) {
    // This looks from the position just set, so it has to follow SetPosition.
    camera.SetRotation(Quaternion::LookRotation(target->Position() - camera.Position()));
  }
}

}  // namespace zevrin::games::course
