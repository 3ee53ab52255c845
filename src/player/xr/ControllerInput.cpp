/*
 * Turns raw button readings into states and events, and passes enable and teleport calls on to the
 * input assets and the teleport provider. ControllerInput stores a state per button in each frame
 * for its getters to read, whereas InputButtonListener raises an event only on a change.
 */
#include "player/xr/ControllerInput.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::player::xr {

using namespace engine;

void ControllerInput::WhenCreated() {
  controller_ = Owner().Get<XRController>();
}

bool ControllerInput::GetButtonPressedFromInputDevice(XRButton button) const {
  return controller_ && XRDevices::IsPressed(controller_->Device(), button);
}

void ControllerInput::EachFrame() {
  trigger_ = NextStateOf(XRButton::Trigger);
  grip_ = NextStateOf(XRButton::Grip);
}

ControllerInput::State ControllerInput::StateOf(XRButton button) const {
  if (button == XRButton::Trigger) return trigger_;
  // Buttons that are not tracked get a blank state, so all three getters answer false.
  return button == XRButton::Grip ? grip_ : State();
}

// GetButton still gives the last frame's value here, so this must run before the stored state is
// overwritten. From up to pressed gives {true, true, false}; held on, {true, false, false}; let
// go, {false, false, true}.
ControllerInput::State ControllerInput::NextStateOf(XRButton button) const {
  const bool before = GetButton(button);
  const bool now = provider_ ? provider_(button) : GetButtonPressedFromInputDevice(button);
  return {now, now && !before, before && !now};
}

void MyInputManager::EnableInput() {
  // The loop walks a copy, so a change to the list during these calls cannot upset it.
  for (const auto& asset : std::vector(actionAssets)) {
    if (!asset) continue;
    LogInfo("[InputActionManager] enable " + asset->Describe());
    asset->Enable();
  }
}

void MyInputManager::DisableInput() {
  for (const auto& asset : std::vector(actionAssets)) {
    if (!asset) continue;
    LogError("[InputActionManager] Disable " + asset->Describe());
    asset->Disable();
  }
}

void InputButtonListener::EachFrame() {
  const bool isPressed = inputReader.ReadValue() > 0;
  // Stores the new reading and compares the old one in one step; a button held for ten frames
  // raises onButtonDown once.
  if (std::exchange(wasPressed_, isPressed) == isPressed) return;
  LogInfo(Format("{0} pressed {1}", ToText(inputReader), isPressed), this);
  (isPressed ? onButtonDown : onButtonUp).Raise();
}

void TeleportationProviderHelper::TeleportTo(const Vector3& position, const Quaternion& rotation) {
  if (teleportationProvider) teleportationProvider->QueueTeleportRequest({position, rotation});
}

void TeleportationProviderHelper::TeleportTo(Ref<Transform> target) {
  if (target) TeleportTo(target->Position(), target->Rotation());
}

}  // namespace zevrin::player::xr
