/*
 * Resizes and recolours a menu entry as its collider enters or leaves the trigger; both callbacks
 * end in Show.
 */
#include "games/race/MainMenuPoint.h"

#include "engine/ui/Image.h"

namespace zevrin::games::race {

using engine::Ref;

void DetectMainMenuPoint::WhenTriggerEntered(Ref<engine::Collider2D> other) {
  Show(other->Owner(), true);
}

void DetectMainMenuPoint::WhenTriggerLeft(Ref<engine::Collider2D> other) {
  Show(other->Owner(), false);
}

void DetectMainMenuPoint::Show(engine::SceneObject& entry, bool chosen) const {
  entry.GetTransform().SetLocalScale(engine::Vector3::one * (chosen ? deltaSize : 1));
  const Ref holder = entry.Get<SkrUIElementsHolder>();
  // An entry that is still to come changes its size, but keeps its colour and its play button
  // stays as it is.
  if (holder->GetComingSoon()->IsActive()) return;
  Ref(entry.Get<engine::Image>())->color = chosen ? greenColor : whiteColor;
  holder->GetPlayButton()->SetActive(chosen);
}

}  // namespace zevrin::games::race
