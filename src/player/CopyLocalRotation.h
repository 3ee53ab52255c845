#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Transform.h"

namespace zevrin::player {

/// Keeps its object at the same place and turn below its parent as another one is below its own.
class CopyLocalRotation : public engine::Component {
 public:
  engine::Ref<engine::Transform> sourceTransform;

 protected:
  void EachFrame() override {
    GetTransform().SetLocalPosition(sourceTransform->LocalPosition());
    GetTransform().SetLocalRotation(sourceTransform->LocalRotation());
  }
};
BOOST_DESCRIBE_STRUCT(CopyLocalRotation, (), (sourceTransform))

}  // namespace zevrin::player
