#include "games/course/PlayerTriggers.h"

#include "engine/core/Console.h"
#include "engine/input/PlayerInput.h"
#include "games/LocalPlayerTrigger.h"
#include "player/interaction/InteractionManager.h"

namespace zevrin::games::course {

bool OnTriggerEvent::IsPlayer(const engine::SceneObject& object) const {
  if (anyPlayer && object.tag == kPlayerTag) return true;
  const auto* input = object.GetDownwards<engine::PlayerInput>();
  return input && input->IsEnabled();
}

void OnTriggerEvent::WhenTriggerEntered(engine::Collider& other) {
  if (!IsPlayer(other.Owner())) return OnTriggerNotPlayer.Raise();
  OnTriggerPlayerEntered.Raise(&other.GetTransform());
}

void OnTriggerEvent::WhenTriggerLeft(engine::Collider& other) {
  if (IsPlayer(other.Owner())) OnTriggerPlayerExit.Raise();
}

void TrigerNextScene::WhenTriggerEntered(engine::Collider& other) {
  const auto* manager = other.Owner().Get<player::interaction::InteractionManager>();
  if (!manager || !manager->IsActiveAndEnabled()) return;
  if (showControl->Send("ChangeSkybox") == 0) {
    engine::LogError(showControl->name + " controls no show", this);
  }
}

}  // namespace zevrin::games::course
