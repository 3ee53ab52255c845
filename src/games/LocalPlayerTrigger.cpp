#include "games/LocalPlayerTrigger.h"

namespace zevrin::games {

Steered HowSteered(const engine::SceneObject& object) {
  if (object.tag != kPlayerTag) return Steered::ByNobody;
  const auto* input = object.GetTransform().Find("Controls/Local Input");
  if (!input) return Steered::ByNobody;
  return input->Owner().IsActiveInHierarchy() ? Steered::Here : Steered::Elsewhere;
}

void LocalPlayerTrigger::WhenTriggerEntered(engine::Collider& other) {
  if (HowSteered(other.Owner()) == Steered::Here) WhenPlayerEntered(other);
}

}  // namespace zevrin::games
