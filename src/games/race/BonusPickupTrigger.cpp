/*
 * When the player enters, hangs a copy of the effect on him in place of older ones, then raises
 * onPickup, with or without an effect.
 */
#include "games/race/BonusPickupTrigger.h"

#include "engine/core/Console.h"

namespace zevrin::games::race {

namespace {

void GiveEffect(const engine::SceneObject& effect, engine::Transform& player) {
  bool isOlderThere = false;
  // Goes over a copy of the list, since switching a child off can run code that changes the
  // children.
  for (const engine::Transform* child : std::vector(player.Children())) {
    if (child->Owner().name != effect.name) continue;
    child->Owner().SetActive(false);
    isOlderThere = true;
  }
  if (isOlderThere) {
    engine::LogWarning("[BonusPickupTrigger] Old effect with name " + effect.name +
                       " already exists!");
  }
  const auto& place = effect.GetTransform();
  // The name is set because the next pickup finds older effects by it.
  engine::Copy(effect, place.Position(), place.Rotation(), &player).name = effect.name;
}

}  // namespace

void BonusPickupTrigger::WhenPlayerEntered(engine::Collider& player) {
  if (bonusEffectTemplate) GiveEffect(*bonusEffectTemplate, player.GetTransform());
  onPickup.Raise();
}

}  // namespace zevrin::games::race
