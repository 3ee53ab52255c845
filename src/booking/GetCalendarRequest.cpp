#include "booking/GetCalendarRequest.h"

#include "booking/CalendarManager.h"
#include "booking/PostCalendarRequest.h"
#include "engine/core/Console.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"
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
}

void GetCalendarRequest::SendRequest() {
  if (!Owner().IsActiveInHierarchy()) return;
  LoadingScreenOn();
  StartRoutine(Read());
}

engine::Routine GetCalendarRequest::Read() {
  const auto& space = calendarManager->postCalendarRequest->RoomName;
  const auto request =
      session::BearerGet(session::ApiUrl(path + "?prefix=" + engine::PercentEncode(space)));
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  const auto outcome = session::Outcome::OfRecord(request);
  if (!outcome.IsDone()) {  // without its hours the screen is of no use
    session::ShowFailure(outcome, ui::AppConstants::Error);
    co_return Owner().SetActive(false);
  }

  const auto listed = engine::FromJson<CalendarResponse>(session::ObjectIn(request)).data;
  if (!listed.empty()) {
    constexpr int kHoursBefore = 29;
    const std::string& first = listed.front().time;
    for (int hours = 1; hours <= kHoursBefore; ++hours) DisablePreviousDates(first, hours);
    LogInfo("-------------------------------");
    LogInfo(first + " first time");
    LogInfo("-------------------------------");
  }
  for (const auto& [time, isFree, isMine] : listed) {
    LogInfo(engine::Format("/ time {0}/ is_free {1}/ is_mine {2}", time, isFree, isMine));
    calendarManager->DisableButtonsTime(time, isFree, isMine);
  }
  LoadingScreenOff();
}

void GetCalendarRequest::DisablePreviousDates(const std::string& time, int hours) {
  const auto date = engine::ParseDate(time, kTimeForm);
  if (!date) return;
  const auto before = *date - std::chrono::hours(hours);
  calendarManager->DisableButtonsTime(FormatDate(before, kTimeForm), false, false);
}

}  // namespace zevrin::booking
