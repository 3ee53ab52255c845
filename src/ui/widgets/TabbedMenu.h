#pragma once
#include <vector>

#include "engine/ui/Button.h"

namespace zevrin::ui::widgets {

/// Makes a tab bar of the buttons on and below its object that are active when it is created. The
/// selected tab shows one of its button's sprites, one that was left its disabled sprite.
class TabbedMenu : public engine::Component {
 public:
  std::vector<engine::Event<>> buttonEvents;  // one for each tab
  int selectedBtn = 0;
  bool useHighlatedSprite = true;  // otherwise the pressed one

  /// If it is another: sends OnTabSelect(bool) to the object of each tab.
  void Select(int n);
  void SelectAndInvoke(int n);
  void InvokeSelected() { Invoke(selectedBtn); }
  /// As a click does: nothing for the selected one.
  void OnClickEvent(int n);

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  void Invoke(int n);

  std::vector<engine::Ref<engine::Button>> buttons_;
  engine::Ref<engine::Button> activated_;  // that looks selected
};
BOOST_DESCRIBE_STRUCT(TabbedMenu, (),
                      (buttonEvents, selectedBtn, useHighlatedSprite, Select, SelectAndInvoke,
                       InvokeSelected, OnClickEvent))

/// Lets events work the button on its object.
class ButtonUtility : public engine::Component {
 public:
  /// Raises its click, whether or not it is interactable.
  void Invoke();
  void SetButtonInInteractable(bool inactive);
};
BOOST_DESCRIBE_STRUCT(ButtonUtility, (), (Invoke, SetButtonInInteractable))

}  // namespace zevrin::ui::widgets
