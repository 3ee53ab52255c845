#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Button.h"
#include "voice/ZevAgoraManager.h"

namespace zevrin::voice {

/// The menu's entries for what others see of the player: those are there that would change it.
class StreamingUI : public engine::Component {
 public:
  engine::Ref<ZevAgoraManager> manager;
  engine::Ref<engine::SceneObject> end;  // while he shows something
  engine::Ref<engine::SceneObject> screen;
  engine::Ref<engine::SceneObject> camera;  // in place of the screen
  engine::Ref<engine::Button> addSound;  // while his screen is on a stage: only there it is heard
  engine::Ref<engine::Button> endSound;  // in place of that
  engine::Ref<engine::SceneObject> stage;
  engine::Ref<engine::SceneObject> allStages;  // of the space, in all its rooms
  engine::Ref<engine::SceneObject> aboveHim;
  bool mayUseAllStages = false;

 protected:
  void EachFrame() override;

 private:
  void OfferSound(bool isOnStage);
};
BOOST_DESCRIBE_STRUCT(StreamingUI, (),
                      (manager, end, screen, camera, addSound, endSound, stage, allStages, aboveHim,
                       mayUseAllStages))

}  // namespace zevrin::voice
