/*
 * Recognises avatars by separate signs: the tag with its input branch, the input component, and
 * the interaction manager. Each question is put to the object as it is now, and no answer is kept.
 */
#include "player/interaction/PlayerSigns.h"

#include "engine/input/PlayerInput.h"

namespace zevrin::player::interaction {

using engine::SceneObject;

namespace {

// Null without the tag as well as without the branch, so the questions for active and for inactive
// input can both be answered no.
const engine::Transform* LocalInputOf(const SceneObject& object) {
  return HasPlayerTag(object) ? object.GetTransform().Find("Controls/Local Input") : nullptr;
}

// Takes null too, since a lookup may find no manager.
InteractionManager* IfEnabled(InteractionManager* manager) {
  return manager && manager->IsActiveAndEnabled() ? manager : nullptr;
}

}  // namespace

bool HasPlayerTag(const SceneObject& object) {
  return object.tag == "Player";
}

bool HasActiveLocalInput(const SceneObject& object) {
  const auto* input = LocalInputOf(object);
  return input && input->Owner().IsActiveInHierarchy();
}

bool HasInactiveLocalInput(const SceneObject& object) {
  const auto* input = LocalInputOf(object);
  return input && !input->Owner().IsActiveInHierarchy();
}

bool HasEnabledPlayerInput(const SceneObject& object) {
  const auto* input = object.GetDownwards<engine::PlayerInput>();
  return input && input->IsEnabled();
}

InteractionManager* EnabledManagerOn(const SceneObject& object) {
  return IfEnabled(object.Get<InteractionManager>());
}

InteractionManager* EnabledManagerOnOrBelow(const SceneObject& object) {
  return IfEnabled(object.GetDownwards<InteractionManager>());
}

}  // namespace zevrin::player::interaction
