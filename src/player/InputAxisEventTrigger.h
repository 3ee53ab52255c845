#pragma once
#include <string>

#include "engine/input/PlayerInput.h"

namespace zevrin::player {

/// Tells a scene each frame how far a button or axis of the player's input is pressed.
class InputAxisEventTrigger : public engine::Component {
 public:
  engine::Ref<engine::PlayerInput> playerInput;
  std::string actionName = "Sprint";
  float axisValue = 0;                    // as of the last frame
  engine::Event<float> onInputPerformed;  // each frame
  engine::Event<bool> onInputTriggered;   // when it comes above 0, and when it is there again
  engine::Event<> onInputButton;          // only when it comes above 0

  /// Is only there for old scenes, and says so.
  void SetLocked(bool);

 protected:
  void EachFrame() override;

 private:
  bool isTriggered_ = false;
};
BOOST_DESCRIBE_STRUCT(InputAxisEventTrigger, (),
                      (playerInput, actionName, onInputPerformed, onInputTriggered, onInputButton,
                       axisValue, SetLocked))

}  // namespace zevrin::player
