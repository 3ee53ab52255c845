#pragma once
#include <optional>

#include "engine/input/InputAction.h"
#include "engine/scene/Types.h"
#include "engine/ui/Camera.h"
#include "engine/xr/XRDevices.h"

namespace engine {

/// The floor of the tracked space. Its camera, a child of its object, goes with the headset.
class XROrigin : public Component {
 public:
  Ref<Camera> camera;

  /// Turns the person about his own axis, to the right.
  void Turn(float degrees);

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(XROrigin, (), (camera))

/// A hand's controller, or the bare hand. Its object, a child of the origin, goes with it, and
/// tells the interactor there what the hand does.
class XRController : public Component {
 public:
  XRNode node = XRNode::RightHand;
  /// It is where the palm is, as a held thing would be. Otherwise it looks where the hand points.
  bool followsPalm = false;
  /// Switched off, it is still tracked, but neither selects nor activates.
  bool enableInputActions = true;

  /// Each by its action, which is enabled with this, or without one by a button of the device.
  Ref<InputAction> selectAction, activateAction;
  XRButton selectUsage = XRButton::Grip;
  XRButton activateUsage = XRButton::Trigger;

  InputDevice* Device() const { return XRDevices::At(node); }
  bool IsSelecting() const { return IsHeld(selectAction, selectUsage); }
  bool IsActivating() const { return IsHeld(activateAction, activateUsage); }

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  bool IsHeld(const Ref<InputAction>& action, XRButton usage) const;
};
BOOST_DESCRIBE_STRUCT(XRController, (),
                      (node, followsPalm, enableInputActions, selectAction, activateAction,
                       selectUsage, activateUsage))

/// OwnAction: the reader switches its action on and off. SharedAction: somebody else does.
enum class XRReaderMode { Unused, OwnAction, SharedAction, Manual };
BOOST_DESCRIBE_ENUM(XRReaderMode, Unused, OwnAction, SharedAction, Manual)

/// A field that says where a component gets a button from.
struct XRButtonReader {
  XRReaderMode mode = XRReaderMode::SharedAction;
  Ref<InputAction> action;
  float manualValue = 0;

  /// How far it is pressed, 0 to 1.
  float ReadValue() const;
  void EnableOwnAction(bool enable) const;
};
BOOST_DESCRIBE_STRUCT(XRButtonReader, (), (mode, action, manualValue))
std::string ToText(const XRButtonReader& reader);

/// Base of what moves the XROrigin of its object.
class LocomotionProvider : public Component {
 protected:
  void WhenStarted() override;
  /// None before the start, and where the origin or its camera is missing.
  Transform* Head() const;

  Ref<XROrigin> xrOrigin_;
};

/// How somebody stands after a teleport: upright in the world, upright as the destination is, also
/// looking where that looks, or as before.
enum class MatchOrientation { WorldSpaceUp, TargetUp, TargetUpAndForward, None };

struct TeleportRequest {
  Vector3 destinationPosition;
  Quaternion destinationRotation = Quaternion::identity;
  double requestTime = 0;  // not before then
  MatchOrientation matchOrientation = MatchOrientation::WorldSpaceUp;
};

/// Puts the floor under the person's head at a destination.
class TeleportationProvider : public LocomotionProvider {
 public:
  Event<> OnTeleported;

  /// For its next frame step. Takes the place of one that still waits.
  void QueueTeleportRequest(const TeleportRequest& request) { request_ = request; }

 protected:
  void EachFrame() override;

 private:
  void Orient(const TeleportRequest& request);

  std::optional<TeleportRequest> request_;
};
BOOST_DESCRIBE_STRUCT(TeleportationProvider, (), (OnTeleported))

}  // namespace engine
