#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Button.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

/// The control that switches the player's microphone on and off. The scene wires the button to
/// ToggleAgoraMic(), and what the AgoraMainBehaviour tells to the others.
class MicUI : public engine::Component {
 public:
  engine::Ref<AgoraMainBehaviour> agoraMainBehaviour;
  engine::Ref<engine::Button> button;
  engine::Ref<engine::SceneObject> redMute;  // seen while the microphone is off
  engine::Ref<engine::SceneObject> missing;  // seen while it is on and there is none

  void ToggleAgoraMic();
  void UpdateMicUseState(bool isEnable);
  void UpdateMicBlockState(bool isBlock);
  void UpdateMicMissingState(bool isMissing);
};
BOOST_DESCRIBE_STRUCT(MicUI, (),
                      (agoraMainBehaviour, button, redMute, missing, ToggleAgoraMic,
                       UpdateMicUseState, UpdateMicBlockState, UpdateMicMissingState))

}  // namespace zevrin::voice
