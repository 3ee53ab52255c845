#pragma once
#include "engine/scene/SceneObject.h"

namespace engine {

/// Activates or deactivates an object, or that of a component, if the scene has set one.
template <class T>
void SetShown(const Ref<T>& thing, bool isShown) {
  if (!thing) return;
  if constexpr (std::is_same_v<T, SceneObject>) {
    thing->SetActive(isShown);
  } else {
    thing->Owner().SetActive(isShown);
  }
}

}  // namespace engine
