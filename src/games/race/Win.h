#pragma once
#include "engine/physics/Collider.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Types.h"

namespace zevrin::games::race {

/// The end zone of a course, for everybody's avatar: takes the respawn point back to where the next
/// round begins.
class Win : public engine::Component, public engine::TriggerListener {
 public:
  engine::Event<engine::Ref<engine::Collider>> OnTriggered;  // by whom
  engine::Ref<engine::Transform> spawnPointToMove;
  engine::Ref<engine::Transform> restartSpawnPoint;

 private:
  void WhenTriggerEntered(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(Win, (), (OnTriggered, spawnPointToMove, restartSpawnPoint))

}  // namespace zevrin::games::race
