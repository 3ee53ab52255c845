/*
 * Carries input actions to scene events in two ways. The triggers look their action up by name and
 * poll it each frame, raising its value whether or not it changed. The listeners subscribe to an
 * action's OnPerformed and raise their events only when it fires. The button trigger also runs a
 * routine beside its polling that checks the action and switches the component off if it doesn't
 * fit. The mouse setting instead changes how a binding's values are scaled.
 */
#include "player/input/ActionTriggers.h"

#include "engine/core/Console.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::player::input {

using namespace engine;

namespace {

/// Of the type that values of a kind are read as.
std::string TypeName(std::optional<InputKind> kind) {
  // An empty name differs from "float", so an action without a kind is turned down by the button's
  // check, too.
  if (!kind) return "";
  switch (*kind) {
    case InputKind::Integer:
      return "int";
    case InputKind::Vector2:
      return "engine::Vector2";
    case InputKind::Vector3:
      return "engine::Vector3";
    case InputKind::Quaternion:
      return "engine::Quaternion";
    default:
      return "float";
  }
}

}  // namespace

// Each failed check gives up and returns, so the routine starts only with a player input to look
// in.
void InputActionEventTriggerButton::WhenStarted() {
  const std::string& name = Owner().name;
  if (actionName.empty()) return GiveUp(name + ": The action name is not set");
  if (!playerInput) {
    playerInput = Owner().GetUpwards<PlayerInput>();
    if (!playerInput) return GiveUp(name + ": No PlayerInput was found among its ancestors");
    LogWarning(name + ": No PlayerInput is set; found one on " + playerInput->Owner().name, this);
  }
  StartRoutine(WaitForActionReady());
}

/// What kind of value an action has shows only when a control drives it.
Routine InputActionEventTriggerButton::WaitForActionReady() {
  const std::string name = playerInput->Owner().name;
  const Ref<InputAction> action =
      playerInput->actions ? playerInput->actions->FindAction(actionName) : nullptr;
  const auto isIdle = [](ActionPhase phase) {
    return phase == ActionPhase::Waiting || phase == ActionPhase::Disabled;
  };
  while (action && isIdle(action->Phase())) co_await NextFrame();
  if (!action) {
    GiveUp(name + ": The asset has no action '" + actionName + "'");
  } else if (const auto type = TypeName(action->ActiveKind()); type != "float") {
    GiveUp(Format("{0}: Action '{1}' does not use float value type. {2} Actual type: '{3}'", name,
                  actionName, action->Describe(), type));
  }
}

void InputActionEventTriggerButton::GiveUp(const std::string& why) {
  LogWarning(why, this);
  SetEnabled(false);
}

void InputActionEventTriggerButton::EachFrame() {
  buttonPressed = Action().Read<float>();
  onInputPerformed.Raise(buttonPressed);
  // Cuts off the fraction: 0.99 gives 0 and is not pressed, 1 is.
  isPressed = std::trunc(buttonPressed) == 1;
  if (!isPressed) return;
  // Lives to the end of the method, so the listeners run while it exists.
  const PersonsAct act(PersonsAct::Kind::Hold);
  onInputPressed.Raise(true);
}

void InputActionEventTriggerVector::EachFrame() {
  axisValue = Action().Read<Vector2>();
  onInputPerformed.Raise(axisValue);
}

void InputActionReferenceListener::WhenEnabled() {
  inputActionReference->OnPerformed.Add(this, &InputActionReferenceListener::WhenPerformed);
}

void InputActionReferenceListener::WhenDisabled() {
  // Without an action there is nothing to unsubscribe from.
  if (!inputActionReference) return;
  inputActionReference->OnPerformed.Remove(this, &InputActionReferenceListener::WhenPerformed);
}

void InputActionReferenceListenerVector2::WhenPerformed(const ActionContext& context) {
  // Raised for a value of whatever kind, before the check, so a mismatch costs only the event with
  // the value.
  onPerformed.Raise();
  if (context.kind == InputKind::Vector2) {
    onPerformedVector2.Raise(context.Read<Vector2>());
  } else {
    LogWarning(TypeName(context.kind) + " is not Vector2 type!", this);
  }
}

void InputActionEventPrimaryButton::WhenCreated() {
  actionProperty->OnPerformed.Add(this, &InputActionEventPrimaryButton::WhenPerformed);
}

void InputActionEventPrimaryButton::WhenPerformed(const ActionContext& context) {
  LogInfo("[InputActionEventPrimaryButton] " + context.action->Describe() + " performed", this);
  OnPrimaryButtonPressed.Raise();
}

void MouseSensController::SwitchSense(float newValue) {
  InputAction& look = *inputActions->FindAction("Look", true);
  for (const InputBinding* binding : look.Bindings()) {
    // Parts of composites and other devices are passed over. The first plain mouse binding gets
    // the scale and ends the search; 0.5 becomes a factor of 0.1, 1 becomes 0.2.
    if (binding->isPartOfComposite || !binding->path.starts_with("<Mouse>")) continue;
    return look.OverrideProcessors(*binding, Format("ScaleVector2(x={0},y={0})", newValue / 5));
  }
}

}  // namespace zevrin::player::input
