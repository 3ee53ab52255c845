/*
 * Puts an object back at a target, either at once or when a countdown ends in the same Respawn.
 * The trigger reaches it by message name, so it needs no knowledge of the receiver's type.
 */
#include "games/course/Respawn.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Numbers.h"

namespace zevrin::games::course {

using engine::Clock, engine::OwnName, engine::Ref, engine::Transform;

void RespawnBehaviour::Respawn(Ref<Transform> target) {
  // This goes out even when the component is disabled, and a receiver that disables it here
  // prevents the move.
  Owner().Send("OnRespawn");
  if (!IsEnabled()) return;
  GetTransform().SetPositionAndRotation(target->Position(), target->Rotation());
  OnRespawned.Raise();
}

void RespawnBehaviour::RespawnWithDelay(Ref<Transform> target) {
  if (IsEnabled()) StartRoutine(CountDown(target));
}

engine::Routine RespawnBehaviour::CountDown(Ref<Transform> target) {
  OnRespawnTimerStarted.Raise();
  respawnStartTime = Clock::Now();
  // The target time is worked out anew each round, so a changed respawnTime still counts. With 2.5
  // s the updates tell about 2.5, 1.5 and 0.5, and the respawn comes after about 3 s.
  while (Clock::Now() < RespawnTargetTime()) {
    const auto left = static_cast<float>(RespawnTargetTime() - Clock::Now());
    engine::LogInfo("Respawn in " + engine::ToText(left) + "s");
    OnRespawnTimerUpdate.Raise(left);
    co_await engine::Delay(1);
  }
  Respawn(target);
}

void RespawnTrigger::WhenTriggerEntered(engine::Collider& other) {
  if (other.Owner().tag != triggerTag) return;
  const OwnName message = delayedRespawn ? OwnName("RespawnWithDelay") : OwnName("Respawn");
  if (other.Owner().Send(message, {targetTransform}) == 0) {
    engine::LogError("Nothing on " + other.Owner().name + " takes " + std::string(message.Text()),
                     this);
  }
  OnTriggered.Raise(&other.GetTransform());
}

}  // namespace zevrin::games::course
