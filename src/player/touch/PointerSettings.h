#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/Types.h"

namespace zevrin::player::touch {

/// Says at its start whether the first finger counts as the mouse for LegacyInput.
class SimulatePointerSetting : public engine::Component {
 public:
  bool simulateMouseWithTouches = false;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(SimulatePointerSetting, (), (simulateMouseWithTouches))

/// In a browser, sets how far the wheel scrolls for the event system of its object.
class WebGLScrollSpeedFix : public engine::Component {
 public:
  float scrollDeltaPerTick = 12;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(WebGLScrollSpeedFix, (), (scrollDeltaPerTick))

/// On macOS, where the wheel tells much more, slows it down for all event systems.
class InputSystemUIScrollDeltaFix {
 public:
  static constexpr float MacOSScrollDeltaPerTick = 0.3f;

  /// For the scenes that are open, and all that follow. Once is enough.
  static void Begin();
};

}  // namespace zevrin::player::touch
