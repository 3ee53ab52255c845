/*
 * Moves spawnPointToMove to the restart point when the player enters, before OnTriggered tells the
 * listeners.
 */
#include "games/Win.h"

#include "games/LocalPlayerTrigger.h"

namespace zevrin::games {

void Win::WhenTriggerEntered(engine::Collider& other) {
  if (other.Owner().tag != kPlayerTag) return;
  spawnPointToMove->SetPositionAndRotation(restartSpawnPoint->Position(),
                                           restartSpawnPoint->Rotation());
  OnTriggered.Raise(&other);
}

}  // namespace zevrin::games
