#pragma once
#include "engine/xr/XRInteraction.h"
#include "engine/xr/XRRig.h"

// How a stick takes the person through the world, and what else a controller's buttons do.

namespace engine {

/// Turns the person about his own axis, a step at each push of the stick to a side; back: half way
/// round.
class TurnProvider : public LocomotionProvider {
 public:
  Ref<InputAction> turn;  // a stick. Somebody else enables it
  float degrees = 45;

 protected:
  void EachFrame() override;

 private:
  bool hasTurned_ = false;  // since the stick was last at rest
};
BOOST_DESCRIBE_STRUCT(TurnProvider, (), (turn, degrees))

/// Beside an XRRayInteractor: when that is switched off, the person goes to where it pointed, if
/// one can stand there. Who is kept from aiming meanwhile, by an open menu for instance, goes
/// nowhere: switched off itself, this ends the aim.
class TeleportAim : public Component {
 public:
  Ref<TeleportationProvider> provider;
  Ref<InputAction> cancel;  // performed in that moment, he stays
  float steepest = 40;      // degrees

 protected:
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  bool wasAiming_ = false;
};
BOOST_DESCRIBE_STRUCT(TeleportAim, (), (provider, cancel, steepest))

/// Tells when a button of a controller is pressed, whichever actions are enabled.
class XRButtonListener : public Component {
 public:
  XRNode node = XRNode::RightHand;
  XRButton button = XRButton::PrimaryButton;
  Event<> onPressed;

 protected:
  void EachFrame() override;

 private:
  bool wasPressed_ = false;
};
BOOST_DESCRIBE_STRUCT(XRButtonListener, (), (node, button, onPressed))

}  // namespace engine
