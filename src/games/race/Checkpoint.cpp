/*
 * Moves the respawn point here and sets wasReached before raising onReached, so that listeners
 * find both changed already.
 */
#include "games/race/Checkpoint.h"

#include "engine/core/Console.h"

namespace zevrin::games::race {

void Checkpoint::WhenPlayerEntered(engine::Collider&) {
  if (wasReached) return;
  engine::LogInfo("Checkpoint reached", this);
  spawnPointToMove->SetPosition(GetTransform().Position());
  wasReached = true;
  onReached.Raise();
}

}  // namespace zevrin::games::race
