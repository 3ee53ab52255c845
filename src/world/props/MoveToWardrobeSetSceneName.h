#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "session/ZevConfig.h"

namespace zevrin::world::props {

/// Beside a button that leads to the wardrobe: the way out of there then leads back here.
class MoveToWardrobeSetSceneName : public engine::Component {
 public:
  // None: those of its own object.
  engine::Ref<engine::Button> _btn;
  engine::Ref<session::ZevConfig> _zevConfig;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Remember();

  std::string sceneName_;
};
BOOST_DESCRIBE_STRUCT(MoveToWardrobeSetSceneName, (), (_btn, _zevConfig))

}  // namespace zevrin::world::props
