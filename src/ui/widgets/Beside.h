#pragma once
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::widgets {

/// The component of a kind on the same object. Throws MissingObject when there is none.
template <class T>
T& Beside(const engine::Component& component) {
  return *engine::Ref<T>(component.Owner().Get<T>());
}

}  // namespace zevrin::ui::widgets
