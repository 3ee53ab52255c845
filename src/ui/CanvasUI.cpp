/*
 * Fills the canvas from the scene's two lists and ties the input lock to whether a panel is
 * active.
 */
#include "ui/CanvasUI.h"

#include "engine/core/Console.h"

namespace zevrin::ui {

void CanvasUI::Construct() {
  engine::LogInfo("CanvasUI - Constructed!");
  Initialize();
  for (std::size_t i = 0; i < setupIds.size(); ++i) AddPanel(setupIds[i], setupPanels.at(i));
  if (isHideAllOnInit) HideAll();
}

void CanvasUI::Show(std::string id) {
  BaseCanvasUI::Show(id);
  // The base method hides all panels first, which may unlock the input, so the lock is set after
  // it.
  if (isUseInputLocker && !ActivePanels().empty()) inputLocker->LockInput();
}

void CanvasUI::Hide(std::string id) {
  BaseCanvasUI::Hide(id);
  if (isUseInputLocker && ActivePanels().empty()) inputLocker->UnlockInput();
}

}  // namespace zevrin::ui
