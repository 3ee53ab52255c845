#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Button.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

/// The control that switches the player's microphone on and off. The scene wires the button to
/// ToggleAgoraMic(), and what the AgoraMainBehaviour tells to the two others.
class MicUI : public engine::Component {
 public:
  engine::Ref<AgoraMainBehaviour> agoraMainBehaviour;
  engine::Ref<engine::Button> button;
  engine::Ref<engine::SceneObject> redMute;  // seen while the microphone is off

  void ToggleAgoraMic();
  void UpdateMicUseState(bool isEnable);
  void UpdateMicBlockState(bool isBlock);
};
BOOST_DESCRIBE_STRUCT(MicUI, (),
                      (agoraMainBehaviour, button, redMute, ToggleAgoraMic, UpdateMicUseState,
                       UpdateMicBlockState))

}  // namespace zevrin::voice
