#pragma once
#include <boost/describe/class.hpp>

#include "engine/core/Ref.h"
#include "engine/scene/Event.h"
#include "engine/ui/CanvasGroup.h"

namespace zevrin::ui {

/// A part of the screen that can be shown and hidden. Its object carries a canvas group.
class BasePanelUI : public engine::Component {
 public:
  engine::Event<> OnPanelEnabled;
  engine::Event<> OnPanelDisabled;
  bool isDisableOrEnableGameObject = false;  // hiding deactivates the object, too

  /// Raises its event before the object is activated or deactivated.
  virtual void SetPanel(bool isActive);
  bool IsPanelEnabled() const;
  void TogglePanel();

 private:
  engine::Ref<engine::CanvasGroup> Group() const;
};
BOOST_DESCRIBE_STRUCT(BasePanelUI, (),
                      (OnPanelEnabled, OnPanelDisabled, isDisableOrEnableGameObject, SetPanel,
                       IsPanelEnabled, TogglePanel))

}  // namespace zevrin::ui
