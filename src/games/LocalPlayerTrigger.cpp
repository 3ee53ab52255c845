#include "games/LocalPlayerTrigger.h"

namespace zevrin::games {

void LocalPlayerTrigger::WhenTriggerEntered(engine::Collider& other) {
  if (other.Owner().tag != kPlayerTag) return;
  const auto* input = other.GetTransform().Find("Controls/Local Input");
  if (input && input->Owner().IsActiveInHierarchy()) WhenPlayerEntered(other);
}

}  // namespace zevrin::games
