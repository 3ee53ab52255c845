/*
 * Adds the components of this module to the type registry, in two groups: those before the
 * `ForSpaces` object is made and those added while it lives.
 */
#include "player/input/PlayerInputTypes.h"

#include "engine/scene/ForSpaces.h"
#include "player/input/ActionTriggers.h"
#include "player/input/CameraZoom.h"
#include "player/input/InWorldKeyboard.h"
#include "player/input/KeyDownTriggers.h"
#include "player/input/LegacyInputModule.h"
#include "player/input/SnapToHeadBehaviour.h"

namespace zevrin::player::input {

using engine::Types;

void RegisterPlayerInputTypes() {
  Types::Add<LegacyInputModule>();
  Types::Add<InWorldKeyboard>();
  Types::Add<InWorldKeyboardInputHandler>();
  Types::Add<KeyboardKeys>();
  Types::Add<KeyboardKey>();

  // Lives until the function returns, so its place decides which types it covers: a line moved
  // above it leaves the group.
  const engine::ForSpaces rest;
  Types::Add<GetKeyDownEventTrigger>();
  Types::Add<KeyDownController>();
  Types::Add<InputActionEventTriggerButton>();
  Types::Add<InputActionEventTriggerVector>();
  Types::Add<InputActionReferenceListener>();
  Types::Add<InputActionReferenceListenerVector2>();
  Types::Add<InputActionEventPrimaryButton>();
  Types::Add<MouseSensController>().OnlyLent();

  Types::Add<CameraZoomVirtual>();
  // Registered as "AddZoom", though the method behind it is AddZoomByName; the plain AddZoom is
  // static and is called without an object.
  Types::Add<CameraZoomProxy>().Method<&CameraZoomProxy::AddZoomByName>("AddZoom");
  Types::Add<SnapToHeadBehaviour>();
}

}  // namespace zevrin::player::input
