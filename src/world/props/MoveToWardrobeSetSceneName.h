#pragma once
#include "content/AddressableSceneLoader.h"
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
};
BOOST_DESCRIBE_STRUCT(MoveToWardrobeSetSceneName, (), (_btn, _zevConfig))

/// In the wardrobe: whoever has just come by such a button finds a door back.
class DoorBack : public engine::Component {
 public:
  engine::Ref<content::AddressableSceneLoader> door;  // on an inactive object

 protected:
  void WhenStarted() override;

 private:
  friend class MoveToWardrobeSetSceneName;

  inline static std::string wayBack_;  // as "Inn/Cellar"
  inline static const engine::Space* from_ = nullptr;
};
BOOST_DESCRIBE_STRUCT(DoorBack, (), (door))

}  // namespace zevrin::world::props
