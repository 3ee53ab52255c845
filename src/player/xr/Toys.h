#pragma once
#include "engine/animation/Animator.h"
#include "engine/ui/Label.h"
#include "engine/view/ParticleSystem.h"
#include "engine/xr/XRInteraction.h"

// Things for scenes that show what hands can do.

namespace zevrin::player::xr {

/// Blows bubbles while the hand that holds it keeps the trigger pulled. Its object has an
/// XRGrabInteractable, and an Animator with the triggers "TriggerDown" and "TriggerUp".
class BubbleGun : public engine::Component {
 public:
  engine::Ref<engine::ParticleSystem> bubbleParticleSystem;

  /// One bubble.
  void ShootEvent();

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  void TriggerPulled();
  void TriggerReleased();

  engine::Ref<engine::Animator> animator_;
  bool isTriggerDown_ = false;
  double triggerHeldTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(BubbleGun, (), (bubbleParticleSystem, ShootEvent))

/// Shows by its colour whether its object is held, pointed at, or neither.
class ComplexCube : public engine::Component {
 public:
  static constexpr engine::Color kHoveredColor{0.929f, 0.094f, 0.278f, 1};
  static constexpr engine::Color kSelectedColor{0.019f, 0.733f, 0.827f, 1};

 protected:
  virtual void OnFirstHoverEntered() { UpdateColor(); }
  virtual void OnLastHoverExited() { UpdateColor(); }
  virtual void OnFirstSelectEntered() { UpdateColor(); }
  virtual void OnLastSelectExited() { UpdateColor(); }

  void WhenEnabled() override;
  void WhenDisabled() override { Listen(false); }

 private:
  void Listen(bool listen);
  void UpdateColor();

  engine::Ref<engine::XRInteractable> interactable_;
  engine::Ref<engine::Renderer> renderer_;
};

/// A text that tells the value of a slider or knob, or lights up for a button and fades.
class UpdateControlText : public engine::Component {
 public:
  engine::Ref<engine::Label> textMesh;

  void OnSliderEvent(float value);
  void OnKnobEvent(float value) { OnSliderEvent(value); }
  void OnButtonEvent();

 private:
  engine::Routine Fade();

  engine::RunningRoutine fade_;
};
BOOST_DESCRIBE_STRUCT(UpdateControlText, (), (textMesh, OnSliderEvent, OnKnobEvent, OnButtonEvent))

/// Turns its object as the mouse is dragged, or in full screen as it is moved.
class RotateWithMouse : public engine::Component {
 public:
  float speed = 30;
  float x = 0;  // degrees to the right
  float y = 0;  // degrees down

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(RotateWithMouse, (), (speed, x, y))

/// Marks where an editor would play the controllers. This program is none.
class EditorControllerSimulator : public engine::Component {};

}  // namespace zevrin::player::xr
