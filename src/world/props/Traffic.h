#pragma once
#include "engine/animation/SplineAnimate.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::world::props {

/// These send up to six cars, or people, along their paths, spread out.
class CarController : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SplineAnimate>> Cars;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(CarController, (), (Cars))

class NPCController : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SplineAnimate>> NPC;

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(NPCController, (), (NPC))

}  // namespace zevrin::world::props
