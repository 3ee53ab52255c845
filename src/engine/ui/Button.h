#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// Raises its event when it is clicked, or when Enter is pressed while it is selected. Code may
/// raise it at any time.
class Button : public Selectable, public ClickHandler, public SubmitHandler, public Weighty {
 public:
  Event<> OnClick;
  /// A click costs, sends, deletes or leads away: it doesn't count if the button has only just come
  /// under the pointer that pressed there before.
  bool mustBeSeen = false;

  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == MouseButton::Left) OnSubmit();
  }
  void OnSubmit() override {
    if (IsInteractable()) OnClick.Raise();
  }
  bool MustBeSeen() const override { return mustBeSeen; }
};
BOOST_DESCRIBE_STRUCT(Button, (Selectable), (OnClick, mustBeSeen, OnSubmit))

}  // namespace engine
