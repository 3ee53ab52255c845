/*
 * Binds one object's visibility to the pawn's sprint events. It starts hidden, and the handlers
 * are registered only between enabling and disabling.
 */
#include "player/SprintHelper.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::player {

void SprintHelper::WhenCreated() {
  Hide();
}

void SprintHelper::WhenEnabled() {
  avatar->OnSprintStarted.Add(this, &SprintHelper::Show);
  avatar->OnSprintEnded.Add(this, &SprintHelper::Hide);
}

void SprintHelper::WhenDisabled() {
  // The pawn may be gone by now, and its events with it.
  if (!avatar) return;
  avatar->OnSprintStarted.Remove(this, &SprintHelper::Show);
  avatar->OnSprintEnded.Remove(this, &SprintHelper::Hide);
}

void SprintHelper::Show() {
  showSprintModeTestObject->SetActive(true);
}

void SprintHelper::Hide() {
  showSprintModeTestObject->SetActive(false);
}

}  // namespace zevrin::player
