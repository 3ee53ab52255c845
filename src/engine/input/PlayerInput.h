#pragma once
#include <string>

#include "engine/input/InputAsset.h"
#include "engine/scene/Component.h"
#include "engine/scene/Types.h"

namespace engine {

/// The player's own input: while this is enabled, so is one map of the asset. All who use the asset
/// share it, so the map stays on until the last of them is disabled. Other components find their
/// actions through `actions`. Set it before enabling.
class PlayerInput : public Component {
 public:
  Ref<InputAsset> actions;
  std::string map = "Player";

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  InputMap* FindMap() const;

  InputMap* wanted_ = nullptr;
};
BOOST_DESCRIBE_STRUCT(PlayerInput, (), (actions, map))

}  // namespace engine
