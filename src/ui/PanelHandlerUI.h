#pragma once
#include "ui/GenericPanelHandlerUI.h"

namespace zevrin::ui {

/// The handler of any panels.
class PanelHandlerUI : public GenericPanelHandlerUI<BasePanelUI> {};
BOOST_DESCRIBE_STRUCT(PanelHandlerUI, (),
                      (AllowMultiplePanels, panels, isStartWithPanel, startActiveIndex, EnablePanel,
                       DisablePanel, ApplyShowStatus))

/// Hides all panels of a scene at once and brings back those that were shown.
class SceneUIHandler : public engine::Component {
 public:
  std::vector<engine::Ref<PanelHandlerUI>> panelHandlers;

  void HideUI() { Apply(ShowStatus::Hide); }
  void ShowUI() { Apply(ShowStatus::Show); }

 private:
  void Apply(ShowStatus status) {
    for (const auto& handler : panelHandlers) {
      if (handler) handler->ApplyShowStatus(status);
    }
  }
};
BOOST_DESCRIBE_STRUCT(SceneUIHandler, (), (panelHandlers, HideUI, ShowUI))

}  // namespace zevrin::ui
