#pragma once
#include <boost/describe/enum.hpp>
#include <vector>

#include "engine/input/InputDevice.h"
#include "engine/scene/Event.h"

namespace engine {

/// Where a tracked device is worn.
enum class XRNode { Head, LeftHand, RightHand };
BOOST_DESCRIBE_ENUM(XRNode, Head, LeftHand, RightHand)

/// What can be pressed, touched or pushed on a controller.
enum class XRButton {
  None,
  MenuButton,
  Trigger,
  Grip,
  TriggerButton,
  GripButton,
  PrimaryButton,
  PrimaryTouch,
  SecondaryButton,
  SecondaryTouch,
  Primary2DAxisTouch,
  Primary2DAxisClick,
  PrimaryAxis2DUp,
  PrimaryAxis2DDown,
  PrimaryAxis2DLeft,
  PrimaryAxis2DRight,
};
BOOST_DESCRIBE_ENUM(XRButton, None, MenuButton, Trigger, Grip, TriggerButton, GripButton,
                    PrimaryButton, PrimaryTouch, SecondaryButton, SecondaryTouch,
                    Primary2DAxisTouch, Primary2DAxisClick, PrimaryAxis2DUp, PrimaryAxis2DDown,
                    PrimaryAxis2DLeft, PrimaryAxis2DRight)

/// The headset and its controllers among the input devices.
class XRDevices {
 public:
  static std::vector<InputDevice*> All();
  static Event<Ref<InputDevice>>& OnConnected();

  static bool IsAt(const InputDevice& device, XRNode node);
  /// The one that came last; none when there is none.
  static InputDevice* At(XRNode node);

  /// Nothing is pressed on no device.
  static bool IsPressed(const InputDevice* device, XRButton button);
};

}  // namespace engine
