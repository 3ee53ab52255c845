#pragma once
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace zevrin::player::touch {

/// Turns its object towards another, about the vertical only.
class TargetLookRotationY : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  bool findMainCamera = false;  // while there is no target
  bool lookAway = false;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(TargetLookRotationY, (), (target, findMainCamera, lookAway))

}  // namespace zevrin::player::touch
