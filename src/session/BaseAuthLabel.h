#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"
#include "ui/BasePanelUI.h"

namespace zevrin::session {

/// One step of the AuthPopUp.
class BaseAuthLabel : public ui::BasePanelUI {
 public:
  /// Lie elsewhere in the pop-up, and come and go with a panel that hides by its object.
  std::vector<engine::Ref<engine::SceneObject>> revealElements;
  bool isUseBottomElements = false;
  engine::Ref<engine::SceneObject> loadingScreen;  // seen while it waits for the backend

  void RevealElements(bool isReveal);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(BaseAuthLabel, (ui::BasePanelUI),
                      (revealElements, isUseBottomElements, loadingScreen, RevealElements))

}  // namespace zevrin::session
