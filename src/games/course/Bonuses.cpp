/*
 * Changes one number of a player for a while, the respawn time or the jump height, and pays for it
 * from a shared count. Both bonuses keep the original value, listen to the player's events while
 * they are enabled, and put the value back when the moment is over or they are disabled.
 */
#include "games/course/Bonuses.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::games::course {

using engine::Ref, engine::SharedInt;

namespace {

// A missing count is the same as an empty one, so a bonus that isn't set up is passed over.
bool TakeOne(const Ref<SharedInt>& count) {
  if (!count || count->Get() <= 0) return false;
  count->Set(count->Get() - 1);
  return true;
}

}  // namespace

void RespawnBonus::WhenEnabled() {
  if (!respawnBehaviour) respawnBehaviour = Owner().GetUpwards<RespawnBehaviour>();
  // Read anew each time. That works because WhenDisabled has put the original back; a shortened
  // time read here would become the lasting one.
  originalValue_ = respawnBehaviour->respawnTime;
  respawnBehaviour->OnRespawnTimerStarted.Add(this, &RespawnBonus::Shorten);
  respawnBehaviour->OnRespawned.Add(this, &RespawnBonus::Restore);
}

void RespawnBonus::WhenDisabled() {
  if (!respawnBehaviour) return;
  respawnBehaviour->OnRespawnTimerStarted.Remove(this, &RespawnBonus::Shorten);
  respawnBehaviour->OnRespawned.Remove(this, &RespawnBonus::Restore);
  Restore();  // or the bonus of a running countdown would last for ever
}

// The shortest delay goes first, and at most one bonus is spent. With instant 0, super 0 and fast
// 3, the time becomes 5 seconds and fast falls to 2. With none left, the original time returns.
void RespawnBonus::Shorten() {
  if (Use(instantRespawnCount, instantRespawnDelay, onInstantRespawnUsed)) return;
  if (Use(superRespawnCount, superRespawnDelay, onSuperRespawnUsed)) return;
  if (Use(fastRespawnCount, fastRespawnDelay, onFastRespawnUsed)) return;
  Restore();
}

bool RespawnBonus::Use(const Ref<SharedInt>& count, float delay, engine::Event<>& onUsed) {
  if (!TakeOne(count)) return false;
  respawnBehaviour->respawnTime = delay;
  onUsed.Raise();
  return true;
}

void JumpBonus::WhenCreated() {
  if (!capsulePawn) capsulePawn = Owner().GetUpwards<player::GlidelCapsulePawn>(engine::Seen::All);
  originalValue_ = capsulePawn->jumpHeight;
}

void JumpBonus::WhenEnabled() {
  capsulePawn->OnJumpStarted.Add(this, &JumpBonus::Heighten);
  capsulePawn->OnGrounded.Add(this, &JumpBonus::Restore);
}

void JumpBonus::WhenDisabled() {
  if (!capsulePawn) return;
  capsulePawn->OnJumpStarted.Remove(this, &JumpBonus::Heighten);
  capsulePawn->OnGrounded.Remove(this, &JumpBonus::Restore);
  Restore();  // he may be in the air
}

void JumpBonus::Heighten() {
  // With the permanent bonus the count isn't even looked at. Without a jump left the height stays
  // as it is, which landing has already restored.
  if (!permanentBonus && !TakeOne(superJumpsCount)) return;
  capsulePawn->jumpHeight = superJumpHeight;
  onUsed.Raise();
}

}  // namespace zevrin::games::course
