#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::games::race {

/// Brings its object back some time after it was deactivated.
class ReActivateTimer : public engine::Component {
 public:
  float reactivationDelay = 10;  // seconds of game time

 protected:
  void WhenDisabled() override { Reactivate(&Owner(), reactivationDelay).Forget(); }

 private:
  static engine::Task<> Reactivate(engine::Ref<engine::SceneObject> object, float delay);
};
BOOST_DESCRIBE_STRUCT(ReActivateTimer, (), (reactivationDelay))

}  // namespace zevrin::games::race
