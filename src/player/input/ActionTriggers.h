#pragma once
#include <string>

#include "engine/input/PlayerInput.h"

// Components by which a scene hears of input actions. See InputAxisEventTrigger, too.

namespace zevrin::player::input {

/// Reads one action of the player's input each frame.
class InputActionEventTriggerBase : public engine::Component {
 public:
  engine::Ref<engine::PlayerInput> playerInput;
  std::string actionName;

 protected:
  /// Throws when there is none.
  engine::InputAction& Action() const {
    return *playerInput->actions->FindAction(actionName, true);
  }
};
BOOST_DESCRIBE_STRUCT(InputActionEventTriggerBase, (), (playerInput, actionName))

/// For a button. Without a `playerInput` it takes the nearest above it. It warns and switches
/// itself off when the action is missing, or shows at its first use that it is no button.
class InputActionEventTriggerButton : public InputActionEventTriggerBase {
 public:
  engine::Event<float> onInputPerformed;  // each frame
  engine::Event<bool> onInputPressed;     // each frame in which it is; never with false
  float buttonPressed = 0;
  bool isPressed = false;  // all the way

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Routine WaitForActionReady();
  void GiveUp(const std::string& why);
};
BOOST_DESCRIBE_STRUCT(InputActionEventTriggerButton, (InputActionEventTriggerBase),
                      (onInputPerformed, onInputPressed, buttonPressed, isPressed))

/// For a stick or a motion.
class InputActionEventTriggerVector : public InputActionEventTriggerBase {
 public:
  engine::Event<engine::Vector2> onInputPerformed;  // each frame
  engine::Vector2 axisValue;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(InputActionEventTriggerVector, (InputActionEventTriggerBase),
                      (onInputPerformed, axisValue))

/// Tells each time an action is performed, while it is enabled. It doesn't enable the action.
class InputActionReferenceListener : public engine::Component {
 public:
  engine::Ref<engine::InputAction> inputActionReference;
  engine::Event<> onPerformed;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
  virtual void WhenPerformed(const engine::ActionContext&) { onPerformed.Raise(); }
};
BOOST_DESCRIBE_STRUCT(InputActionReferenceListener, (), (inputActionReference, onPerformed))

/// Tells the value as well.
class InputActionReferenceListenerVector2 : public InputActionReferenceListener {
 public:
  engine::Event<engine::Vector2> onPerformedVector2;

 protected:
  void WhenPerformed(const engine::ActionContext& context) override;
};
BOOST_DESCRIBE_STRUCT(InputActionReferenceListenerVector2, (InputActionReferenceListener),
                      (onPerformedVector2))

/// Tells each time an action is performed, from its creation on, also while it is switched off.
class InputActionEventPrimaryButton : public engine::Component {
 public:
  engine::Event<> OnPrimaryButtonPressed;
  engine::Ref<engine::InputAction> actionProperty;

 protected:
  void WhenCreated() override;

 private:
  void WhenPerformed(const engine::ActionContext& context);
};
BOOST_DESCRIBE_STRUCT(InputActionEventPrimaryButton, (), (OnPrimaryButtonPressed, actionProperty))

/// Sets how fast the mouse turns the view, for this run.
class MouseSensController : public engine::Component {
 public:
  engine::Ref<engine::InputAsset> inputActions;

  /// 0.5 is as the asset has it.
  void SwitchSense(float newValue);
};
BOOST_DESCRIBE_STRUCT(MouseSensController, (), (inputActions, SwitchSense))

}  // namespace zevrin::player::input
