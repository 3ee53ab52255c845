#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/physics/Contacts.h"
#include "engine/scene/Transform.h"

namespace zevrin::games::course {

/// On a player: puts him back at a place, at once or after a countdown. Switched off, it doesn't.
class RespawnBehaviour : public engine::Component {
 public:
  engine::Event<> OnRespawnTimerStarted;      // listeners may still change respawnTime
  engine::Event<float> OnRespawnTimerUpdate;  // the seconds left, once a second
  engine::Event<> OnRespawned;
  float respawnTime = 10;       // seconds
  double respawnStartTime = 0;  // game time; a second countdown moves it for the first, too

  double RespawnTargetTime() const { return respawnStartTime + respawnTime; }
  /// Sends "OnRespawn" to its object first.
  void Respawn(engine::Ref<engine::Transform> target);
  void RespawnWithDelay(engine::Ref<engine::Transform> target);

 private:
  engine::Routine CountDown(engine::Ref<engine::Transform> target);
};
BOOST_DESCRIBE_STRUCT(RespawnBehaviour, (),
                      (OnRespawnTimerStarted, OnRespawnTimerUpdate, OnRespawned, respawnTime,
                       respawnStartTime, Respawn, RespawnWithDelay))

/// Beside a trigger: sends "Respawn" or "RespawnWithDelay" to whoever falls in with the right tag.
class RespawnTrigger : public engine::Component, public engine::TriggerListener {
 public:
  std::string triggerTag;
  engine::Ref<engine::Transform> targetTransform;
  engine::Event<engine::Ref<engine::Transform>> OnTriggered;  // by whom
  bool delayedRespawn = false;

 private:
  void WhenTriggerEntered(engine::Collider& other) override;
};
BOOST_DESCRIBE_STRUCT(RespawnTrigger, (),
                      (triggerTag, targetTransform, OnTriggered, delayedRespawn))

}  // namespace zevrin::games::course
