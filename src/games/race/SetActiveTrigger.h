/*
 * Offers switching without arguments, so that an event in a scene can call it by name.
 */
#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::games::race {

/// Switches another object on and off.
class SetActiveTrigger : public engine::Component {
 public:
  // Has to be set before either method is called.
  engine::Ref<engine::SceneObject> jumpTrigger;

  void Active() { jumpTrigger->SetActive(true); }
  void DeActive() { jumpTrigger->SetActive(false); }
};
BOOST_DESCRIBE_STRUCT(SetActiveTrigger, (), (jumpTrigger, Active, DeActive))

}  // namespace zevrin::games::race
