#pragma once
#include <boost/describe/class.hpp>

#include "voice/ZevAgoraManager.h"

namespace zevrin::voice {

/// The menu's entries for what others see of the player: those are there that would change it.
class StreamingUI : public engine::Component {
 public:
  engine::Ref<ZevAgoraManager> manager;
  engine::Ref<engine::SceneObject> end;  // while he shows something
  engine::Ref<engine::SceneObject> screen;
  engine::Ref<engine::SceneObject> camera;  // in place of the screen
  engine::Ref<engine::SceneObject> stage;
  engine::Ref<engine::SceneObject> aboveHim;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(StreamingUI, (), (manager, end, screen, camera, stage, aboveHim))

}  // namespace zevrin::voice
