/*
 * Reads one action each frame, passes its value on, and raises the other events only when it
 * changes between above 0 and not.
 */
#include "player/InputAxisEventTrigger.h"

#include "engine/core/Console.h"

namespace zevrin::player {

void InputAxisEventTrigger::SetLocked(bool) {
  engine::LogError("Deprecated call: SetLocked on InputAxisEventTrigger", this);
}

void InputAxisEventTrigger::EachFrame() {
  axisValue = playerInput->actions->FindAction(actionName, true)->Read<float>();
  onInputPerformed.Raise(axisValue);
  const bool isTriggered = axisValue > 0;
  // Stores the new state and compares the old, so holding goes no further.
  if (std::exchange(isTriggered_, isTriggered) == isTriggered) return;
  onInputTriggered.Raise(isTriggered);
  if (isTriggered) onInputButton.Raise();
}

}  // namespace zevrin::player
