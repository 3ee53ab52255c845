/*
 * Registers the booking components with the engine and binds some of their fields to the names
 * that scenes use for them, such as "_toggles" for toggles.
 */
#include "booking/BookingTypes.h"

#include "booking/CalendarManager.h"
#include "booking/GetCalendarRequest.h"
#include "booking/PostCalendarRequest.h"
#include "booking/ToggleButtonGroup.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace zevrin::booking {

using engine::Types;

void RegisterBookingTypes() {
  const engine::ForSpaces all;
  Types::Add<CalendarManager>();
  Types::Add<DateController>();
  Types::Add<GetCalendarRequest>().Field<&GetCalendarRequest::calendarManager>("CalendarManager");
  Types::Add<PostCalendarRequest>();
  // Checked is bound through its setter, so a change from outside also recolours the button and
  // moves the price.
  Types::Add<ToggleButton>()
      .Property<&ToggleButton::Checked, &ToggleButton::SetChecked>("Checked")
      .Field<&ToggleButton::checkedColor>("_checkedColor")
      .Field<&ToggleButton::disableColor>("_disableColor")
      .Field<&ToggleButton::isMineColor>("_isMineColor");
  Types::Add<ToggleButtonGroup>().Field<&ToggleButtonGroup::toggles>("_toggles");
}

}  // namespace zevrin::booking
