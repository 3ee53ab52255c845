#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// The first active component of a class in the open scenes; none if there is none. Objects that
/// are kept across scenes don't count.
template <class T>
T* FindInScenes() {
  for (const Scene& scene : Scenes::All()) {
    for (const SceneObject* root : scene.Roots()) {
      if (T* found = root->GetDownwards<T>()) return found;
    }
  }
  return nullptr;
}

}  // namespace engine
