#include "player/input/PlayerInputTypes.h"

#include "player/input/ActionTriggers.h"
#include "player/input/KeyDownTriggers.h"

namespace zevrin::player::input {

using engine::Types;

void RegisterPlayerInputTypes() {
  Types::Add<GetKeyDownEventTrigger>();
  Types::Add<KeyDownController>();
  Types::Add<InputActionEventTriggerButton>();
  Types::Add<InputActionEventTriggerVector>();
  Types::Add<InputActionReferenceListener>();
  Types::Add<InputActionReferenceListenerVector2>();
  Types::Add<InputActionEventPrimaryButton>();
  Types::Add<MouseSensController>();
}

}  // namespace zevrin::player::input
