#pragma once
#include <boost/describe/class.hpp>

#include "engine/physics/Contacts.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::games::course {

/// Beside a trigger: tells the player, who has a PlayerInput at work, from all else that comes in.
class OnTriggerEvent : public engine::Component, public engine::TriggerListener {
 public:
  engine::Event<engine::Ref<engine::Transform>> OnTriggerPlayerEntered;
  engine::Event<> OnTriggerPlayerExit;
  engine::Event<> OnTriggerNotPlayer;
  bool anyPlayer = false;  // whatever is tagged "Player" counts as well

 private:
  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;
  bool IsPlayer(const engine::SceneObject& object) const;
};
BOOST_DESCRIBE_STRUCT(OnTriggerEvent, (),
                      (OnTriggerPlayerEntered, OnTriggerPlayerExit, OnTriggerNotPlayer, anyPlayer))

/// Beside a trigger: when the player comes in, a show goes on to its next stage.
class TrigerNextScene : public engine::Component, public engine::TriggerListener {
 public:
  engine::Ref<engine::SceneObject> showControl;  // is sent "ChangeSkybox"

 private:
  void WhenTriggerEntered(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(TrigerNextScene, (), (showControl))

}  // namespace zevrin::games::course
