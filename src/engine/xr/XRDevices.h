#pragma once
#include <array>
#include <boost/describe/enum.hpp>
#include <vector>

#include "engine/input/InputDevice.h"
#include "engine/physics/Pose.h"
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

/// A bare hand that the headset sees.
struct XRHand {
  static constexpr int kPalm = 0, kWrist = 1, kThumbTip = 5, kIndexProximal = 7, kIndexTip = 10;

  bool isTracked = false;
  /// In the tracked space. After the wrist each finger from its metacarpal to its tip, the thumb
  /// first.
  std::array<Pose, 26> joints;
};

/// The headset and its controllers among the input devices.
class XRDevices {
 public:
  static std::vector<InputDevice*> All();
  static Event<Ref<InputDevice>>& OnConnected();

  static bool IsAt(const InputDevice& device, XRNode node);
  /// The one that came last; none when there is none.
  static InputDevice* At(XRNode node);
  /// The one that follows a hand which holds nothing.
  static InputDevice* BareHandAt(XRNode node);
  /// Where the loader says how such a hand is, and others learn it.
  static XRHand& Hand(XRNode node);

  /// Nothing is pressed on no device.
  static bool IsPressed(const InputDevice* device, XRButton button);
};

}  // namespace engine
