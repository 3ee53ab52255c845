#include "games/race/Win.h"

#include "games/LocalPlayerTrigger.h"

namespace zevrin::games::race {

void Win::WhenTriggerEntered(engine::Collider& other) {
  if (other.Owner().tag != kPlayerTag) return;
  spawnPointToMove->SetPositionAndRotation(restartSpawnPoint->Position(),
                                           restartSpawnPoint->Rotation());
  OnTriggered.Raise(&other);
}

}  // namespace zevrin::games::race
