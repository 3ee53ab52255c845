#pragma once
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "ui/BasePanelUI.h"

namespace zevrin::ui {

/// Beside a button: shows whether the panel that the button leads to is the chosen one.
class BasePanelButtonUI : public engine::Component {
 public:
  virtual void SetButton(bool isActive) { currActive_ = isActive; }
  bool IsActive() const { return currActive_; }

  engine::Ref<engine::Button> Button() const { return Owner().Get<engine::Button>(); }

 protected:
  BasePanelButtonUI() = default;

 private:
  bool currActive_ = false;
};
BOOST_DESCRIBE_STRUCT(BasePanelButtonUI, (), (SetButton))

/// Shows it by colours, and by an object for each state where there is one.
class PanelSwitchButtonUI : public BasePanelButtonUI {
 public:
  std::vector<engine::Ref<engine::Label>> texts;
  std::vector<engine::Ref<engine::Image>> images;
  engine::Ref<engine::SceneObject> objectOn, objectOff;
  engine::Color textEnableColor, textDisabledColor;
  engine::Color imageEnableColor, imageDisabledColor;

  void SetButton(bool isActive) override;
};
BOOST_DESCRIBE_STRUCT(PanelSwitchButtonUI, (BasePanelButtonUI),
                      (texts, images, objectOn, objectOff, textEnableColor, textDisabledColor,
                       imageEnableColor, imageDisabledColor))

struct PanelSwithGroup {
  engine::Ref<BasePanelUI> Panel;
  engine::Ref<BasePanelButtonUI> Button;
};
BOOST_DESCRIBE_STRUCT(PanelSwithGroup, (), (Panel, Button))

/// Shows one of several panels: the one whose button was clicked last. It takes the place of all
/// listeners that code has given the buttons before it is created.
class PanelSwitch : public engine::Component {
 public:
  std::vector<PanelSwithGroup> panels;
  int awakeGroupIndex = 0;  // shown at first

  /// The one that is shown already is hidden and shown again.
  void SetGroup(int index);

 protected:
  void WhenCreated() override;

 private:
  void Show(int index, bool shown);

  int currIndex_ = -1;
};
BOOST_DESCRIBE_STRUCT(PanelSwitch, (), (panels, awakeGroupIndex, SetGroup))

}  // namespace zevrin::ui
