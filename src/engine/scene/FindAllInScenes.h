#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// All components of a class on active objects of the open scenes. Objects that are kept across
/// scenes don't count.
template <class T>
std::vector<T*> FindAllInScenes() {
  std::vector<T*> all;
  for (const Scene& scene : Scenes::All()) {
    for (const SceneObject* root : scene.Roots()) {
      const auto below = root->GetAllDownwards<T>();
      all.insert(all.end(), below.begin(), below.end());
    }
  }
  return all;
}

}  // namespace engine
