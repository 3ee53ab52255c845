#pragma once
#include "engine/scene/SharedVariable.h"
#include "games/course/Respawn.h"
#include "player/GlidelCapsulePawn.h"

// Bonuses sit on a player or below him. How many he has left stands in shared variables.

namespace zevrin::games::course {

/// Shortens each countdown to a respawn with the best bonus that is left.
class RespawnBonus : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> fastRespawnCount;
  engine::Ref<engine::SharedInt> superRespawnCount;
  engine::Ref<engine::SharedInt> instantRespawnCount;
  engine::Event<> onFastRespawnUsed;
  engine::Event<> onSuperRespawnUsed;
  engine::Event<> onInstantRespawnUsed;
  engine::Ref<RespawnBehaviour> respawnBehaviour;  // none: the nearest above
  // Seconds.
  float fastRespawnDelay = 5;
  float superRespawnDelay = 2;
  float instantRespawnDelay = 0;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Shorten();
  bool Use(const engine::Ref<engine::SharedInt>& count, float delay, engine::Event<>& onUsed);
  void Restore() { respawnBehaviour->respawnTime = originalValue_; }

  float originalValue_ = 10;
};
BOOST_DESCRIBE_STRUCT(RespawnBonus, (),
                      (fastRespawnCount, superRespawnCount, instantRespawnCount, onFastRespawnUsed,
                       onSuperRespawnUsed, onInstantRespawnUsed, respawnBehaviour, fastRespawnDelay,
                       superRespawnDelay, instantRespawnDelay))

/// Makes each jump a high one, as long as there are some left.
class JumpBonus : public engine::Component {
 public:
  bool permanentBonus = false;  // they aren't counted
  engine::Ref<engine::SharedInt> superJumpsCount;
  float superJumpHeight = 5;  // metres
  engine::Event<> onUsed;
  engine::Ref<player::GlidelCapsulePawn> capsulePawn;  // none: the nearest above

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Heighten();
  void Restore() { capsulePawn->jumpHeight = originalValue_; }

  float originalValue_ = 0;
};
BOOST_DESCRIBE_STRUCT(JumpBonus, (),
                      (permanentBonus, superJumpsCount, superJumpHeight, onUsed, capsulePawn))

}  // namespace zevrin::games::course
