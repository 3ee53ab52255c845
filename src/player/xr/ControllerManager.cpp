/*
 * Keeps one of two controllers live for each hand, chosen by the buttons held on that hand's
 * device. Enabling collects the parts, all switched off, and registers the devices already there
 * as well as later ones. Each frame then sets the state of every hand that has a device.
 */
#include "player/xr/ControllerManager.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::player::xr {

using namespace engine;

void ControllerManager::InteractorController::Attach(const Ref<SceneObject>& object) {
  if (!object) return;
  *this = {object->Get<XRController>(), object->Get<XRLineVisual>(), object->Get<XRInteractor>()};
  SetLive(false);
}

void ControllerManager::InteractorController::SetLive(bool live) const {
  if (line) line->SetEnabled(live);
  if (controller) controller->enableInputActions = live;
  if (interactor) interactor->SetEnabled(live);
}

// MAX makes the next SetState act even if it asks for the state the hand was in before.
void ControllerManager::Hand::ClearAll() {
  state = MAX;
  for (const auto& each : interactors) each.SetLive(false);
}

// The next state must be Select or Teleport, as MAX lies past the end of the array.
void ControllerManager::Hand::SetState(ControllerStates next) {
  if (next == state) return;
  if (state != MAX) interactors[state].SetLive(false);
  state = next;
  interactors[next].SetLive(true);
}

void ControllerManager::WhenEnabled() {
  left_ = right_ = {};
  right_.interactors[Select].Attach(rightBaseController);
  right_.interactors[Teleport].Attach(rightTeleportController);
  left_.interactors[Select].Attach(leftBaseController);
  left_.interactors[Teleport].Attach(leftTeleportController);
  XRDevices::OnConnected().Add(this, &ControllerManager::RegisterDevices);
  for (InputDevice* device : XRDevices::All()) RegisterDevices(device);
}

void ControllerManager::WhenDisabled() {
  XRDevices::OnConnected().Remove(this, &ControllerManager::RegisterDevices);
}

void ControllerManager::RegisterDevices(Ref<InputDevice> device) {
  if (!device) return;
  const bool isLeft = XRDevices::IsAt(*device, XRNode::LeftHand);
  // Devices that are at neither hand are ignored.
  if (!isLeft && !XRDevices::IsAt(*device, XRNode::RightHand)) return;
  Hand& hand = isLeft ? left_ : right_;
  hand.device = device;
  hand.ClearAll();
  hand.SetState(Select);
}

void ControllerManager::EachFrame() {
  Follow(left_);
  Follow(right_);
}

void ControllerManager::Follow(Hand& hand) const {
  if (!hand.device) return;
  const auto isPressed = [&](XRButton button) {
    return XRDevices::IsPressed(hand.device.Get(), button);
  };
  const bool isActivated = std::ranges::any_of(activationButtons, isPressed);
  // The flag outlasts the button that set it. Hold activation and tap deactivation: the hand goes
  // to Select and stays there until activation is let go, and the next press aims again.
  if (std::ranges::any_of(deactivationButtons, isPressed)) hand.isTeleportDeactivated = true;
  // Coming second, this also clears a deactivation pressed while nothing is activated, so it
  // cannot block a later aim.
  if (!isActivated) hand.isTeleportDeactivated = false;
  hand.SetState(isActivated && !hand.isTeleportDeactivated ? Teleport : Select);
}

}  // namespace zevrin::player::xr
