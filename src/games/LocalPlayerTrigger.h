#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::games {

/// A piece of a course that only the player of this client sets off, not the copies of others. It
/// sits beside a trigger.
class LocalPlayerTrigger : public engine::Component, public engine::TriggerListener {
 protected:
  virtual void WhenPlayerEntered(engine::Collider& player) = 0;

 private:
  void WhenTriggerEntered(engine::Collider& other) final;
};

}  // namespace zevrin::games
