#pragma once
#include "engine/scene/Scene.h"

namespace engine {

/// From now on the bodies and colliders of a scene meet each other alone. Casts and overlaps find
/// them while the scene is the active one, and then nothing else. Laws and steps are those of all.
void GiveOwnPhysics(Scene scene);

/// Whether an object is in the same physics as another one, or as the active scene.
bool SharesPhysics(const SceneObject& a, const SceneObject& b);
bool SharesPhysicsWithActiveScene(const SceneObject& object);

}  // namespace engine
