#pragma once
#include <concepts>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace quellin::bridge {

struct SceneUtils {
  /// The components of a class in one scene alone, or its objects; parents before their children.
  template <class T = engine::SceneObject>
  static std::vector<T*> FindInScene(engine::Scene scene,
                                     engine::Seen seen = engine::Seen::Active) {
    std::vector<T*> found;
    if constexpr (std::same_as<T, engine::SceneObject>) {
      for (auto* each : FindInScene<engine::Transform>(scene, seen))
        found.push_back(&each->Owner());
    } else {
      for (const engine::SceneObject* root : scene.Roots()) {
        for (T* each : root->GetAllDownwards<T>(seen)) found.push_back(each);
      }
    }
    return found;
  }
};

}  // namespace quellin::bridge
