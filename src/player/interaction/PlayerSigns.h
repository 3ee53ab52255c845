#pragma once
#include "engine/scene/SceneObject.h"
#include "player/interaction/InteractionManager.h"

// The signs by which a trigger knows an avatar, and that of this client among them. They agree on
// the program's own avatar, but not on every object that a space may bring: a component keeps to
// the one that its scenes rely on.

namespace zevrin::player::interaction {

/// Everybody's avatar has it, not only that of this client.
bool HasPlayerTag(const engine::SceneObject& object);

/// The branch "Controls/Local Input" of a tagged avatar is active where he is steered, and inactive
/// in his copies. What is no such avatar has neither.
bool HasActiveLocalInput(const engine::SceneObject& object);
bool HasInactiveLocalInput(const engine::SceneObject& object);

/// On the object or below it.
bool HasEnabledPlayerInput(const engine::SceneObject& object);

/// Only the player of this client has one.
InteractionManager* EnabledManagerOn(const engine::SceneObject& object);
InteractionManager* EnabledManagerOnOrBelow(const engine::SceneObject& object);

}  // namespace zevrin::player::interaction
