/*
 * Passes a trigger's entry on to WhenPlayerEntered only if the entering object has active local
 * input.
 */
#include "games/LocalPlayerTrigger.h"

#include "player/interaction/PlayerSigns.h"

namespace zevrin::games {

void LocalPlayerTrigger::WhenTriggerEntered(engine::Collider& other) {
  if (player::interaction::HasActiveLocalInput(other.Owner())) WhenPlayerEntered(other);
}

}  // namespace zevrin::games
