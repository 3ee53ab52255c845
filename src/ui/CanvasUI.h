#pragma once
#include "ui/BaseCanvasUI.h"
#include "ui/InputLock.h"

namespace zevrin::ui {

/// A canvas whose panels the scene names. The player stands still while one is shown, if so asked.
class CanvasUI : public BaseCanvasUI {
 public:
  std::vector<engine::Ref<BasePanelUI>> setupPanels;
  std::vector<std::string> setupIds;  // one for each panel
  engine::Ref<InputLock> inputLocker;
  bool isUseInputLocker = false;
  bool isHideAllOnInit = false;

  /// Takes over the panels above. None is shown until the scene calls it.
  void Construct();

  void Show(std::string id) override;
  void Hide(std::string id) override;
};
BOOST_DESCRIBE_STRUCT(CanvasUI, (),
                      (setupPanels, setupIds, inputLocker, isUseInputLocker, isHideAllOnInit,
                       Construct, Show, ShowSingle, ShowPrevious, Hide, HideAll, RemovePanel))

}  // namespace zevrin::ui
