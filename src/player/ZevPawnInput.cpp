/*
 * Puts a lock, a focus check and building on top of the base class's pawn input. In each frame the
 * base reads its input first, then the digit keys go out through onActionTriggered. Placing does
 * not wait for the frame: it comes from the input action's own event, so it has checks of its own.
 */
#include "player/ZevPawnInput.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/platform/Application.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Numbers.h"

namespace zevrin::player {

using namespace engine;

// Both switches are needed: isActive stops the reading in EachFrame(), and the disabled
// playerInput makes OnObjectPlace() return. The pawn keeps its last direction, so locking has to
// clear it.
void ZevPawnInput::LockInput(bool locked) {
  LogInfo("[ZevPawnInput] LockInput " + ToText(locked), this);
  isActive = !locked;
  playerInput->SetEnabled(!locked);
  if (!locked || !controlledPawn) return;
  controlledPawn->AddMoveDirection(Vector3::zero);  // in place of another that was added
  controlledPawn->SetMoveDirection(Vector3::zero);
}

void ZevPawnInput::PerformAction(int id) {
  if (Application::IsDevelopmentBuild())
    LogInfo("[ZevPawnInput] perform action " + ToText(id), this);
  onActionTriggered.Raise(id);
}

void ZevPawnInput::WhenCreated() {
  PawnInput::WhenCreated();
  InputAction& place = *playerInput->actions->FindAction(placeObjectActionName, true);
  place.OnPerformed.Add(this, &ZevPawnInput::OnObjectPlace);
}

void ZevPawnInput::EachFrame() {
  if (!isActive || !Application::HasFocus()) return;
  PawnInput::EachFrame();
  ReadDigits();
}

void ZevPawnInput::ReadDigits() {
  const auto* keyboard = Input::Current<Keyboard>();
  if (!keyboard) return;
  for (int id = 1; id <= 10; ++id) {
    // Counts on the digit keys being consecutive: id 1 gives Digit1, and id 10 the key nine places
    // on.
    const auto key = static_cast<Key>(static_cast<int>(Key::Digit1) + id - 1);  // 0 follows 9
    if (!keyboard->WasPressed(key)) continue;
    // Lives until Raise() has returned, so it spans all that the listeners do. The return means
    // one digit for each frame, the lowest id first.
    const PersonsAct act(PersonsAct::Kind::Key);
    return onActionTriggered.Raise(id);
  }
}

Vector2 ZevPawnInput::GetLookInputDelta() {
  const Vector2 look = PawnInput::GetLookInputDelta();
  if (!buildingBehaviour || !buildingBehaviour->IsActiveAndEnabled()) return look;
  const bool isHeld =
      playerInput->actions->FindAction(buildRotateButtonName, true)->Read<float>() > 0;
  // The limit is on the squared length, so he counts as standing still below a speed of about
  // 0.32.
  if (!isHeld || SquaredLength(GetMoveDirection()) >= 0.1f) return look;
  buildingBehaviour->RotateObject(look.x);
  // The look is used up by the turning, so the view stays where it is.
  return Vector2::zero;
}

void ZevPawnInput::OnObjectPlace() {
  if (!playerInput->IsActiveAndEnabled()) return;  // somebody else's may keep the map on
  LogInfo("OnObjectPlace", this);
  if (!buildingBehaviour || !buildingBehaviour->IsActiveAndEnabled()) return;
  // A held thing comes first: with a full hand the same button puts down and does not grab.
  if (buildingBehaviour->HasPlaceableObject()) {
    LogInfo("buildingBehaviour.AccomodateObject", this);
    buildingBehaviour->AccomodateObject();
  } else if (buildingBehaviour->HasTargetedObject() &&
             !buildingBehaviour->IsBuildObjectSelecting()) {
    LogInfo("buildingBehaviour.GrabTargetedObject", this);
    buildingBehaviour->GrabTargetedObject();
  }
}

}  // namespace zevrin::player
