/*
 * Copies axes, mouse position and wheel from LegacyInput once a frame, then raises the events of
 * five keys and buttons. The values are stored first, so a handler that asks for them gets those
 * of the same frame.
 */
#include "player/input/LegacyInputModule.h"

#include "engine/input/LegacyInput.h"

namespace zevrin::player::input {

using namespace engine;

namespace {

// The checks are independent, so one frame can raise several phases, with Pressed before Hold and
// Up last.
void TellPhases(KeyCode key, Event<KeyInfo>& event) {
  if (LegacyInput::WentDown(key)) event.Raise({KeyPhase::Pressed});
  if (LegacyInput::IsHeld(key)) event.Raise({KeyPhase::Hold});
  if (LegacyInput::WentUp(key)) event.Raise({KeyPhase::Up});
}

}  // namespace

void LegacyInputModule::EachFrame() {
  if (!IsAllowInput) return;
  move_ = {LegacyInput::Axis("Horizontal"), 0, LegacyInput::Axis("Vertical")};
  look_ = {LegacyInput::Axis("Mouse X"), LegacyInput::Axis("Mouse Y"), 0};
  mousePosition_ = LegacyInput::MousePosition();
  mouseScroll_ = LegacyInput::MouseScroll();
  TellPhases(jumpKeycode, OnJumpKey);
  TellPhases(interactionKeycode, OnInteractionKey);
  TellPhases(sprintKeycode, OnSprintKey);
  TellPhases(KeyCode::Mouse0, OnLeftMouse);
  TellPhases(KeyCode::Mouse1, OnRightMouse);
}

}  // namespace zevrin::player::input
