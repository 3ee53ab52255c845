#pragma once
#include <string>

#include "engine/input/InputDevice.h"
#include "engine/scene/Component.h"
#include "engine/scene/Types.h"

namespace engine {

/// The base of controls that are drawn on the screen or stand in the world. They move the control
/// that the path names ("<Gamepad>/leftStick") of a device that exists for them alone, so that
/// actions can't tell them from the real thing.
class OnScreenControl : public Component {
 public:
  std::string controlPath;

  /// Counts from the next frame on. Nothing happens while the component is disabled.
  void SendValue(const InputValue& value);

 protected:
  /// Lets go.
  void WhenDisabled() override;

 private:
  const InputControl* FindControl() const;
};
BOOST_DESCRIBE_STRUCT(OnScreenControl, (), (controlPath))

}  // namespace engine
