/*
 * Asks the backend for the hours of one space and passes them to
 * CalendarManager::DisableButtonsTime, which marks the buttons. PostCalendarRequest asks for them
 * again after a booking has succeeded or failed.
 */
#include "booking/GetCalendarRequest.h"

#include "booking/CalendarManager.h"
#include "booking/PostCalendarRequest.h"
#include "engine/core/Console.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::booking {

using engine::LogInfo;

namespace {

constexpr char kTimeForm[] = "yyyy-MM-dd HH:mm:ss";

}  // namespace

void GetCalendarRequest::WhenEnabled() {
  AuthReqOff();
  InsBalOff();
  RentSucOff();
  // From here on a failure closes the screen again, until new hours have come.
  areHoursShown_ = false;
}

void GetCalendarRequest::SendRequest() {
  if (!Owner().IsActiveInHierarchy()) return;
  LoadingScreenOn();
  const auto& space = calendarManager->postCalendarRequest->RoomName;
  const bool isFirst = !hours_;
  Read(hours_, *this, &GetCalendarRequest::TakeHours,
       path + "?prefix=" + engine::PercentEncode(space));
  // The request object is kept and sent again. Adding the handler each time would run it several
  // times for one failure.
  if (isFirst) hours_->onError.Add(this, &GetCalendarRequest::TakeFailure);
}

void GetCalendarRequest::TakeFailure() {
  if (areHoursShown_) return LoadingScreenOff();
  session::ShowFailure(hours_->outcome(), ui::AppConstants::Error);
  Owner().SetActive(false);
}

void GetCalendarRequest::TakeHours(const CalendarResponse& answer) {
  const auto& listed = answer.data;
  if (!listed.empty()) {
    constexpr int kHoursBefore = 29;
    const std::string& first = listed.front().time;
    // If the list begins at 10:00, this closes 9:00 back to 5:00 of the day before. Hours outside
    // the seven days are passed over there.
    for (int hours = 1; hours <= kHoursBefore; ++hours) DisablePreviousDates(first, hours);
    LogInfo("-------------------------------");
    LogInfo(first + " first time");
    LogInfo("-------------------------------");
  }
  for (const auto& [time, isFree, isMine] : listed) {
    LogInfo(engine::Format("/ time {0}/ is_free {1}/ is_mine {2}", time, isFree, isMine));
    calendarManager->DisableButtonsTime(time, isFree, isMine);
  }
  areHoursShown_ = true;
  LoadingScreenOff();
}

void GetCalendarRequest::DisablePreviousDates(const std::string& time, int hours) {
  const auto date = engine::ParseDate(time, kTimeForm);
  if (!date) return;
  // Reckoned in UTC, as the list is, and written back in the form that DisableButtonsTime reads.
  const auto before = *date - std::chrono::hours(hours);
  calendarManager->DisableButtonsTime(FormatDate(before, kTimeForm), false, false);
}

}  // namespace zevrin::booking
