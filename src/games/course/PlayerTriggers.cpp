/*
 * Turns trigger crossings into events and messages, depending on whether the one who crosses
 * counts as a player. An enabled player input is enough for OnTriggerEvent, a tag only with
 * anyPlayer.
 */
#include "games/course/PlayerTriggers.h"

#include "engine/core/Console.h"
#include "engine/physics/Collider.h"
#include "player/interaction/PlayerSigns.h"

namespace zevrin::games::course {

using player::interaction::HasEnabledPlayerInput, player::interaction::HasPlayerTag;

bool OnTriggerEvent::IsPlayer(const engine::SceneObject& object) const {
  return (anyPlayer && HasPlayerTag(object)) || HasEnabledPlayerInput(object);
}

void OnTriggerEvent::WhenTriggerEntered(engine::Collider& other) {
  if (!IsPlayer(other.Owner())) return OnTriggerNotPlayer.Raise();
  OnTriggerPlayerEntered.Raise(&other.GetTransform());
}

void OnTriggerEvent::WhenTriggerLeft(engine::Collider& other) {
  // IsPlayer is asked afresh here, so the answer can differ from the one given on entry.
  if (IsPlayer(other.Owner())) OnTriggerPlayerExit.Raise();
}

void TrigerNextScene::WhenTriggerEntered(engine::Collider& other) {
  if (!player::interaction::EnabledManagerOn(other.Owner())) return;
  if (showControl->Send("ChangeSkybox") == 0) {
    engine::LogError(showControl->name + " controls no show", this);
  }
}

}  // namespace zevrin::games::course
