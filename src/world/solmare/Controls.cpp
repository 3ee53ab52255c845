/*
 * Turns pointer, mouse and keys into motion. For the stick, a drag sets the raw deflection, and
 * each frame eases a second value towards it, which is the one handed out and shown by the knob.
 * The floating player looks before it moves, so a step already follows the new heading. The
 * trigger widens its base's test to such players.
 */
#include "world/solmare/Controls.h"

#include "engine/core/Console.h"
#include "engine/input/Cursor.h"
#include "engine/input/LegacyInput.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/ui/ScreenPoint.h"
#include "player/interaction/InputLocks.h"

namespace zevrin::world::solmare {

using namespace engine;

void JoystickController::OnDrag(const PointerEvent& eventData) {
  if (!joystickBackground) return;
  const auto point =
      ToLocalPoint(*joystickBackground, eventData.position, eventData.pressCamera.Get());
  const Vector2 reach = joystickBackground->Size() / 2;
  if (!point || reach.x == 0 || reach.y == 0) return;
  // With a ring of 200 by 200 the reach is 100: a point at (50, 0) gives (0.5, 0), and one at
  // (100, 100) gives (1, 1), which is shortened to about (0.71, 0.71).
  inputVector = ClampLength(Vector2{point->x / reach.x, point->y / reach.y}, 1);
  PutKnobAt(inputVector);
}

void JoystickController::EachFrame() {
  // Keys count only while the finger gives exactly zero, so a drag outranks them.
  const Vector2 pushed = inputVector == Vector2() ? PushedByKeys() : inputVector;
  smoothInput = Lerp(smoothInput, pushed, FrameSeconds() * smoothSpeed);
  PutKnobAt(smoothInput);
}

Vector2 JoystickController::PushedByKeys() const {
  if (!player::interaction::LockInputManager::AreKeysFree()) return {};
  return {hearsHorizontal ? LegacyInput::RawAxis("Horizontal") : 0,
          hearsVertical ? LegacyInput::RawAxis("Vertical") : 0};
}

void JoystickController::PutKnobAt(Vector2 deflection) {
  if (!joystickHandle || !joystickBackground) return;
  joystickHandle->SetAnchoredPosition(Scale(deflection, joystickBackground->Size() / 2));
}

void PlayerController::SetControlEnabled(bool isEnabled) {
  isControlEnabled = isEnabled;
  Cursor::SetLock(isEnabled ? CursorLock::Locked : CursorLock::None);
  Cursor::SetVisible(!isEnabled);
  LogInfo(std::string("🎮 Spielersteuerung: ") + (isEnabled ? "AKTIV" : "DEAKTIVIERT"));
}

void PlayerController::EachFrame() {
  if (!isControlEnabled) return;
  Look();
  Move();
}

void PlayerController::Look() {
  // The pitch is kept in a field so that it can be held between straight up and straight down. The
  // camera takes the pitch, the body the turn to the sides.
  rotationX = std::clamp(rotationX - LegacyInput::Axis("Mouse Y") * lookSpeed, -90.f, 90.f);
  if (playerCamera)
    playerCamera->GetTransform().SetLocalRotation(Quaternion::Euler(rotationX, 0, 0));
  GetTransform().Turn({0, LegacyInput::Axis("Mouse X") * lookSpeed, 0});
}

void PlayerController::Move() {
  const Transform& eye = playerCamera ? playerCamera->GetTransform() : GetTransform();
  // Without their height, the axes keep walking level when the camera looks up or down.
  const auto level = [](const Vector3& axis) { return Normalized(Vector3{axis.x, 0, axis.z}); };
  // Normalizing keeps diagonals from being faster: (1, 1) would be 1.41 long. Rising and sinking
  // are added afterwards and don't shorten the level part.
  Vector3 way = Normalized(level(eye.Right()) * LegacyInput::Axis("Horizontal") +
                           level(eye.Forward()) * LegacyInput::Axis("Vertical"));
  if (LegacyInput::IsHeld(KeyCode::Space)) way.y += 0.5f;
  if (LegacyInput::IsHeld(KeyCode::LeftControl)) way.y -= 0.5f;
  GetTransform().Move(way * moveSpeed * FrameSeconds());
}

bool VisitorTrigger::Counts(const Collider& other) const {
  const bool isVisitor = HasPlayerTag(other.Owner()) && other.Owner().Get<PlayerController>();
  return isVisitor || OwnPlayerTrigger::Counts(other);
}

}  // namespace zevrin::world::solmare
