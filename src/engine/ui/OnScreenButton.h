#pragma once
#include "engine/input/OnScreenControl.h"
#include "engine/ui/PointerEvent.h"

namespace engine {

/// Holds the button that its path names ("<Keyboard>/space") while it is pressed itself.
class OnScreenButton : public OnScreenControl, public PressHandler {
 public:
  void OnPointerDown(const PointerEvent&) override { SendValue(true); }
  void OnPointerUp(const PointerEvent&) override { SendValue(false); }
};
BOOST_DESCRIBE_STRUCT(OnScreenButton, (OnScreenControl), ())

}  // namespace engine
