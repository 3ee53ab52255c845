#pragma once
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::app {

/// Lets the player see himself from the front, near by and in good light, to choose his clothes.
class Fitting : public engine::Component {
 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  engine::Ref<engine::SceneObject> camera_;
};

}  // namespace zevrin::app
