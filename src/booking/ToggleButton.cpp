/*
 * Keeps whether one hour is chosen and tells CalendarManager of each change, so that the total
 * follows the choice.
 */
#include "booking/ToggleButton.h"

#include "booking/CalendarManager.h"

namespace zevrin::booking {

void ToggleButton::WhenCreated() {
  if (!calendarManager) calendarManager = Owner().GetUpwards<CalendarManager>();
  image_ = Owner().Get<engine::Image>();
  originalColor_ = image_->color;
}

void ToggleButton::WhenStarted() {
  calendarManager->AddToggleButtons(this);
}

void ToggleButton::SetChecked(bool checked) {
  // Without this, setting the same value twice would count the price twice.
  if (checked == checked_) return;
  checked_ = checked;
  UpdateVisual();
}

void ToggleButton::UpdateVisual() {
  image_->color = checked_ ? checkedColor : originalColor_;
  if (checked_) {
    calendarManager->AddPrice();
  } else {
    calendarManager->MinusPrice();
  }
}

void ToggleButton::EnableButton() {
  // An enabled hour may be chosen and keeps its colour.
  if (IsEnabled()) return;
  image_->color = originalColor_;
  SetEnabled(true);
}

/// What can't be had any more isn't paid for either.
void ToggleButton::Close(const engine::Color& color) {
  // Goes before the colour, because giving up the choice repaints the button in its original one.
  SetChecked(false);
  image_->color = color;
  SetEnabled(false);
}

}  // namespace zevrin::booking
