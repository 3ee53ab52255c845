/*
 * Moves the respawn point when an avatar enters the zone.
 */
#include "games/race/Win.h"

#include "player/interaction/PlayerSigns.h"

namespace zevrin::games::race {

void Win::WhenTriggerEntered(engine::Collider& other) {
  if (!player::interaction::HasPlayerTag(other.Owner())) return;
  // Moved before the event is raised, so listeners already find it at the restart.
  spawnPointToMove->SetPositionAndRotation(restartSpawnPoint->Position(),
                                           restartSpawnPoint->Rotation());
  OnTriggered.Raise(&other);
}

}  // namespace zevrin::games::race
