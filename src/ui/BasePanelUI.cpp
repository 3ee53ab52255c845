/*
 * Switches a panel's canvas group, raises the matching event and, if so set, switches the object
 * as well.
 */
#include "ui/BasePanelUI.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::ui {

engine::Ref<engine::CanvasGroup> BasePanelUI::Group() const {
  return Owner().Get<engine::CanvasGroup>();
}

void BasePanelUI::SetPanel(bool isActive) {
  Group()->Show(isActive);
  (isActive ? OnPanelEnabled : OnPanelDisabled).Raise();
  if (isDisableOrEnableGameObject) Owner().SetActive(isActive);
}

bool BasePanelUI::IsPanelEnabled() const {
  // When objects are switched, a panel under an inactive parent counts as hidden, too.
  return isDisableOrEnableGameObject ? Owner().IsActiveInHierarchy() : Group()->interactable;
}

void BasePanelUI::TogglePanel() {
  SetPanel(!Group()->interactable);
}

}  // namespace zevrin::ui
