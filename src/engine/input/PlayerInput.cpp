#include "engine/input/PlayerInput.h"

#include "engine/core/Console.h"

namespace engine {

InputMap* PlayerInput::FindMap() const {
  return actions ? actions->FindMap(map) : nullptr;
}

void PlayerInput::WhenEnabled() {
  if (InputMap* found = FindMap()) {
    found->Enable();
  } else if (actions) {
    LogWarning("The player has no input: " + actions->name + " has no map " + map, this);
  }
}

void PlayerInput::WhenDisabled() {
  if (InputMap* found = FindMap()) found->Disable();
}

}  // namespace engine
