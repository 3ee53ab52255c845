#pragma once
#include "engine/ui/Camera.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/RectTransform.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::solmare {

/// A stick on the screen, whose value follows the finger softly.
class JoystickController : public engine::Component,
                           public engine::PressHandler,
                           public engine::DragHandler {
 public:
  engine::Ref<engine::RectTransform> joystickBackground, joystickHandle;  // ring and knob
  // Whether the keys and sticks for walking push it, too, to its sides or up and down.
  bool hearsHorizontal = false, hearsVertical = false;

  /// No longer than 1.
  engine::Vector2 GetJoystickInput() const { return smoothInput; }

  void OnPointerDown(const engine::PointerEvent& eventData) override { OnDrag(eventData); }
  void OnDrag(const engine::PointerEvent& eventData) override;
  void OnPointerUp(const engine::PointerEvent&) override { inputVector = {}; }

 protected:
  void EachFrame() override;
  void WhenDisabled() override { inputVector = smoothInput = {}; }  // it won't hear the release

 private:
  static constexpr float smoothSpeed = 10;

  void PutKnobAt(engine::Vector2 deflection);
  engine::Vector2 PushedByKeys() const;

  engine::Vector2 inputVector, smoothInput;
};
BOOST_DESCRIBE_STRUCT(JoystickController, (),
                      (joystickBackground, joystickHandle, hearsHorizontal, hearsVertical))

/// Somebody who looks about with the mouse and floats with the keys: Space up, left Control down.
class PlayerController : public engine::Component {
 public:
  float moveSpeed = 5;  // metres a second
  float lookSpeed = 2;
  engine::Ref<engine::Camera> playerCamera;  // below it

  /// The mouse pointer is free and seen while the controls are off.
  void SetControlEnabled(bool isEnabled);

 protected:
  void EachFrame() override;

 private:
  void Look();
  void Move();

  float rotationX = 0;
  bool isControlEnabled = true;
};
BOOST_DESCRIBE_STRUCT(PlayerController, (), (moveSpeed, lookSpeed, playerCamera, SetControlEnabled))

/// Is set off by the player of this client, be it his avatar or a PlayerController.
class VisitorTrigger : public OwnPlayerTrigger {
 private:
  bool Counts(const engine::Collider& other) const override;
};

}  // namespace zevrin::world::solmare
