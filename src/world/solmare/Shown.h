#pragma once
#include "engine/scene/SceneObject.h"

namespace zevrin::world::solmare {

/// Activates or deactivates an object, or that of a component, if the scene has set one.
template <class T>
void SetShown(const engine::Ref<T>& thing, bool isShown) {
  if (!thing) return;
  if constexpr (std::is_same_v<T, engine::SceneObject>) {
    thing->SetActive(isShown);
  } else {
    thing->Owner().SetActive(isShown);
  }
}

}  // namespace zevrin::world::solmare
