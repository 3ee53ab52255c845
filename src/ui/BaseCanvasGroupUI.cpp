/*
 * Switches the canvas group first, so listeners of either event find it changed.
 */
#include "ui/BaseCanvasGroupUI.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::ui {

void BaseCanvasGroupUI::SetActive(bool isActive) {
  engine::Ref(Owner().Get<engine::CanvasGroup>())->Show(isActive);
  (isActive ? OnEnabled : OnDisabled).Raise();
}

}  // namespace zevrin::ui
