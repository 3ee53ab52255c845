#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace zevrin::app {

/// Lays a ring round that one of its object's children which a variable counts to.
class ChosenMark : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> variable;

 protected:
  void EachFrameLate() override;

 private:
  engine::Ref<engine::SceneObject> ring_;
};
BOOST_DESCRIBE_STRUCT(ChosenMark, (), (variable))

}  // namespace zevrin::app
