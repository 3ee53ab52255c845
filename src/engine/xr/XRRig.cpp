/*
 * Places the camera and the hands where the devices report them, and moves the floor beneath them
 * to turn or teleport the person. Tracking writes local poses, so a place in the world is the
 * floor's pose combined with the tracked one. Turning and teleporting therefore leave the camera
 * alone and work out from the head's place where the floor has to go.
 */
#include "engine/xr/XRRig.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

/// What is not tracked stays where it was last seen.
void Track(Transform& transform, const InputDevice* device, const char* position,
           const char* rotation) {
  if (!device || !device->Get("isTracked").IsPressed()) return;
  transform.SetLocalPosition(device->Get(position).Read<Vector3>());
  transform.SetLocalRotation(device->Get(rotation).Read<Quaternion>());
}

}  // namespace

void XROrigin::EachFrame() {
  if (!camera) return;
  Track(camera->GetTransform(), XRDevices::At(XRNode::Head), "centerEyePosition",
        "centerEyeRotation");
}

// The floor circles the head, which keeps its place. With the floor at x = 0, the head at x = 1
// and half a turn, the floor ends at x = 2. The camera has to be set.
void XROrigin::Turn(float degrees) {
  Transform& floor = GetTransform();
  const Quaternion way = Quaternion::AngleAxis(degrees, floor.Up());
  const Vector3 head = camera->GetTransform().Position();
  floor.SetPositionAndRotation(head + way * (floor.Position() - head), way * floor.Rotation());
}

void XRController::WhenEnabled() {
  for (const auto& action : {selectAction, activateAction}) {
    if (action) action->Enable();
  }
}

void XRController::EachFrame() {
  const InputDevice* device = Device();
  const bool isHeld = device && device->Get("isTracked").IsPressed();
  // A controller that isn't tracked makes way for the bare hand, and Track still asks whether that
  // one is tracked.
  if (!isHeld) device = XRDevices::BareHandAt(node);
  const bool points = !followsPalm && device && device->Find("pointerPosition");
  Track(GetTransform(), device, points ? "pointerPosition" : "devicePosition",
        points ? "pointerRotation" : "deviceRotation");
}

bool XRController::IsHeld(const Ref<InputAction>& action, XRButton usage) const {
  if (!enableInputActions || !IsActiveAndEnabled()) return false;
  if (!action) return XRDevices::IsPressed(Device(), usage);
  return action->Phase() == ActionPhase::Started || action->Phase() == ActionPhase::Performed;
}

float XRButtonReader::ReadValue() const {
  if (mode == XRReaderMode::Manual) return manualValue;
  return action && mode != XRReaderMode::Unused ? action->Read<float>() : 0;
}

void XRButtonReader::EnableOwnAction(bool enable) const {
  if (mode != XRReaderMode::OwnAction || !action) return;
  enable ? action->Enable() : action->Disable();
}

std::string ToText(const XRButtonReader& reader) {
  return reader.action ? reader.action->Describe() : "Button";
}

void LocomotionProvider::WhenStarted() {
  xrOrigin_ = Owner().Get<XROrigin>();
}

Transform* LocomotionProvider::Head() const {
  return xrOrigin_ && xrOrigin_->camera ? &xrOrigin_->camera->GetTransform() : nullptr;
}

void TeleportationProvider::EachFrame() {
  if (!request_ || !Head() || Clock::Now() < request_->requestTime) return;
  // Emptied before the event is raised, so a listener can queue the next teleport without losing
  // it.
  const TeleportRequest request = *std::exchange(request_, std::nullopt);
  Orient(request);
  Transform& origin = GetTransform();
  // Measured after Orient, which turns the floor about its own origin and so shifts the head. A
  // head 0.3 to one side of the origin puts the origin 0.3 to the other side of the destination.
  const Vector3 toFeet = ProjectOnPlane(Head()->Position() - origin.Position(), origin.Up());
  origin.SetPosition(request.destinationPosition - toFeet);
  OnTeleported.Raise();
}

void TeleportationProvider::Orient(const TeleportRequest& request) {
  using enum MatchOrientation;
  if (request.matchOrientation == None) return;
  Transform& origin = GetTransform();
  const Vector3 up = request.matchOrientation == WorldSpaceUp
                         ? Vector3::up
                         : request.destinationRotation * Vector3::up;
  origin.SetRotation(Quaternion::FromTo(origin.Up(), up) * origin.Rotation());
  if (request.matchOrientation != TargetUpAndForward) return;
  // Flattened first, so looking up or down doesn't count in the turn.
  const float turn = SignedAngle(ProjectOnPlane(Head()->Forward(), up),
                                 request.destinationRotation * Vector3::forward, up);
  origin.SetRotation(Quaternion::AngleAxis(turn, up) * origin.Rotation());
}

}  // namespace engine
