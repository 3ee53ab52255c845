#pragma once
#include <vector>

#include "engine/ui/Button.h"

namespace zevrin::ui::widgets {

/// Buttons of which the one that was clicked last is marked: the animator on its object has
/// "IsSelected" set. What a click does is up to the buttons' own listeners.
class TabGroup : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Button>> buttons;

  const std::vector<engine::Ref<engine::Button>>& Buttons() const { return buttons; }
  bool IsGroupEmpty() const { return buttons.empty(); }
  /// Those that are interactable and whose object is switched on.
  std::vector<engine::Ref<engine::Button>> GetActiveButtons();

  /// Marks one and raises its click. Throws std::out_of_range beyond the last.
  void SelectN(int N);
  /// Only marks it; beyond the last, none.
  void HighlightN(int N);

  /// Makes those on its object and the active ones below it the group's buttons.
  void FindChildrenButtons();

 protected:
  void WhenStarted() override { Initialize(); }

 private:
  void Initialize();
  void Mark(const engine::Button* marked);

  bool isInitialized_ = false;
};
BOOST_DESCRIBE_STRUCT(TabGroup, (), (buttons, SelectN, HighlightN, FindChildrenButtons))

struct TabGroupWithButton {
  engine::Ref<TabGroup> Group;
  engine::Ref<engine::Button> Button;  // opens it
};
BOOST_DESCRIBE_STRUCT(TabGroupWithButton, (), (Group, Button))

}  // namespace zevrin::ui::widgets
