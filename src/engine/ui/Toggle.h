#pragma once
#include "engine/ui/Selectable.h"

namespace engine {

/// Something to be switched on and off.
class Toggle : public Selectable, public ClickHandler, public SubmitHandler {
 public:
  Event<bool> OnValueChanged;
  Ref<Graphic> mark;  // seen while it is on

  bool IsOn() const { return isOn_; }
  /// Raises the event when that is new.
  void SetIsOn(bool on);
  void SetSilently(bool on);

  void OnPointerClick(const PointerEvent& event) override {
    if (event.button == MouseButton::Left) OnSubmit();
  }
  void OnSubmit() override {
    if (IsInteractable()) SetIsOn(!isOn_);
  }

 protected:
  void WhenEnabled() override { SetSilently(isOn_); }

 private:
  bool isOn_ = false;
};
BOOST_DESCRIBE_STRUCT(Toggle, (Selectable), (OnValueChanged, mark))

}  // namespace engine
