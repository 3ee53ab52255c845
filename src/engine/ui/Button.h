#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// Raises its event when it is clicked, or when Enter is pressed while it is selected. Code may
/// raise it at any time.
class Button : public Selectable, public ClickHandler, public SubmitHandler {
 public:
  Event<> OnClick;

  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == MouseButton::Left) OnSubmit();
  }
  void OnSubmit() override {
    if (IsInteractable()) OnClick.Raise();
  }
};
BOOST_DESCRIBE_STRUCT(Button, (Selectable), (OnClick, OnSubmit))

}  // namespace engine
