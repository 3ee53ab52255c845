/*
 * Gathers look and move input into a rotation and a direction, gives them to the pawn if there is
 * one, and then raises both events, pawn or not. The look is a level start rotation with yaw and
 * pitch summed on top, unless a reference object dictates it.
 */
#include "player/PawnInput.h"

#include "engine/core/Console.h"
#include "engine/input/Cursor.h"
#include "engine/input/Mouse.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::player {

using namespace engine;

namespace {

// Drops the tilt, so that pitch counts from the horizon.
Quaternion LevelRotation(const Vector3& forward) {
  return Quaternion::LookRotation(ProjectOnPlane(forward, Vector3::up));
}

}  // namespace

void PawnInput::ResetLookRotation() {
  LogInfo("RotationReset", this);
  if (controlledPawn) startRotation_ = LevelRotation(-controlledPawn->GetTransform().Forward());
}

void PawnInput::WhenCreated() {
  if (!playerInput) playerInput = Owner().Get<PlayerInput>();
}

void PawnInput::WhenEnabled() {
  startRotation_ = LevelRotation(GetTransform().Forward());
}

// Clearing the sums matters as much as the new start: a leftover yaw of 90 would look to the right
// of the new heading.
void PawnInput::LookAhead() {
  WhenEnabled();
  yaw_ = pitch_ = 0;
}

void PawnInput::EachFrame() {
  UpdateLookMoveControls();
  if (controlledPawn) {
    controlledPawn->SetLookRotation(lookRotation_);
    controlledPawn->SetMoveDirection(moveDirection_);
  }
  OnMoveDirectionUpdate.Raise(moveDirection_);
  OnLookRotationUpdate.Raise(lookRotation_);
}

void PawnInput::UpdateLookMoveControls() {
  const Vector2 look = GetLookInputDelta();
  const Vector2 move = GetMoveInputDelta();
  // With a reference, yaw and pitch keep their sums and the look input of this frame is dropped.
  if (rotationReference) {
    lookRotation_ = rotationReference->Rotation();
  } else {
    Turn(look);
  }
  moveDirection_ = {move.x, 0, move.y};
}

void PawnInput::Turn(Vector2 look) {
  const float yaw = yaw_ + look.x, pitch = pitch_ - look.y;
  // One infinite or NaN input would stay in the sums for good, so such a frame is left out.
  if (std::isfinite(yaw) && std::isfinite(pitch)) {
    yaw_ = yaw;
    // The clamped value is what is kept: 68 plus 5 downwards stops at 70, and moving back up takes
    // effect at once.
    pitch_ = std::max(clampPitchMin, std::min(clampPitchMax, pitch));
  }
  const Quaternion target = startRotation_ * Quaternion::Euler(pitch_, yaw_, 0);
  // A rate of 10 at 60 frames a second closes about a sixth of the gap each frame.
  const float share = lookRotationSmoothRate * static_cast<float>(Clock::Delta());
  lookRotation_ = lookRotationSmoothRate > 0 ? Lerp(lookRotation_, target, share) : target;
}

Vector2 PawnInput::GetLookInputDelta() {
  if (lookActionName.empty()) return Vector2::zero;
  const auto& look = *playerInput->actions->FindAction(lookActionName, true);
  const auto* control = look.ActiveControl();
  // Only input from a mouse is held back; a gamepad turns the view whatever the cursor does.
  const bool isPointing = mouseMustBeLocked && Cursor::Lock() != CursorLock::Locked && control &&
                          dynamic_cast<const Mouse*>(&control->Device());
  return isPointing ? Vector2::zero : look.ReadMotion();
}

Vector2 PawnInput::GetMoveInputDelta() {
  return Read(moveActionName);
}

Vector2 PawnInput::Read(const std::string& action) const {
  return playerInput->actions->FindAction(action, true)->Read<Vector2>();
}

}  // namespace zevrin::player
