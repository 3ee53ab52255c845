#pragma once
#include "engine/scene/Types.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

namespace zevrin::booking {

class CalendarManager;

/// An hour on the booking screen. A click chooses it or gives it up, as long as it is free; after
/// that the component is switched off.
class ToggleButton : public engine::Component, public engine::ClickHandler {
 public:
  engine::Ref<CalendarManager> calendarManager;  // none: the one above it
  engine::Color checkedColor;
  engine::Color disableColor;
  engine::Color isMineColor;

  bool Checked() const { return checked_; }
  void SetChecked(bool checked);

  /// Shows whether it is chosen, and adds its price or takes it off.
  void UpdateVisual();
  /// Somebody has it.
  void DisableButton() { Close(disableColor); }
  /// The user himself has it.
  void ShowIsMineButton() { Close(isMineColor); }
  /// It is to be had again.
  void EnableButton();

  void OnPointerClick(const engine::PointerEvent&) override { SetChecked(!checked_); }

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  void Close(const engine::Color& color);

  engine::Ref<engine::Image> image_;
  engine::Color originalColor_;
  bool checked_ = false;
};
BOOST_DESCRIBE_STRUCT(ToggleButton, (),
                      (calendarManager, checkedColor, disableColor, isMineColor, UpdateVisual,
                       DisableButton, ShowIsMineButton))

}  // namespace zevrin::booking
