#include "player/InputAxisEventTrigger.h"

namespace zevrin::player {

void InputAxisEventTrigger::EachFrame() {
  const float value = playerInput->actions->FindAction(actionName, true)->Read<float>();
  onInputPerformed.Raise(value);
  const bool isTriggered = value > 0;
  if (std::exchange(isTriggered_, isTriggered) == isTriggered) return;
  onInputTriggered.Raise(isTriggered);
  if (isTriggered) onInputButton.Raise();
}

}  // namespace zevrin::player
