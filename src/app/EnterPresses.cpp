/*
 * Decides at the moment of Enter whether to submit the button or keep the field on its own object
 * in typing.
 */
#include "app/EnterPresses.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/InputField.h"

namespace zevrin::app {

void EnterPresses::Press() {
  if (button->IsInteractable()) {
    button->OnSubmit();
  } else {
    Owner().Need<engine::InputField>().TypeOn();
  }
}

}  // namespace zevrin::app
