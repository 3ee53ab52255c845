/*
 * Sends the chosen hours as one booking and judges the answer. Success marks the hours as his at
 * once; both outcomes raise UpdateBalance and read the calendar anew, so that the screen follows
 * the backend.
 */
#include "booking/PostCalendarRequest.h"

#include "booking/BookingRecords.h"
#include "booking/CalendarManager.h"
#include "booking/GetCalendarRequest.h"
#include "engine/core/Console.h"
#include "engine/text/DateTime.h"
#include "session/Environment.h"

namespace zevrin::booking {

using engine::LogInfo;
using engine::WebRequest;

bool PostCalendarRequest::PostDate(const std::vector<std::string>& dates) {
  // While a booking is under way its own dates must stay, since Succeed marks them and Ordered
  // names them.
  if (!IsBusy()) dates_ = dates;
  if (!MayStart()) return false;
  const auto body = engine::ToJson(BookPostRequestData{.dates = dates, .prefix = RoomName});
  WebRequest request = session::BearerPostJson(session::ApiUrl("/api/v1/events/book"), body,
                                               session::SpacesMay::Send);
  const std::string offset = engine::ToText(engine::LocalBaseOffset());
  request.SetHeader("app-timezone", offset);
  LogInfo("-------------Header------------------");
  LogInfo(offset);
  LogInfo("-------------Header------------------");
  LogInfo(WriteJson(body));
  Start(request);
  return true;
}

void PostCalendarRequest::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  for (const auto& date : dates_) {
    // DisableButtonsTime reads seconds too: "2026-12-18 10:00" becomes "2026-12-18 10:00:00".
    getCalendarRequest->calendarManager->DisableButtonsTime(date + ":00", false, true);
  }
  getCalendarRequest->RentSucOn();
  UpdateBalance.Raise();
  getCalendarRequest->SendRequest();
  LogInfo("PostDate finished");
}

/// Somebody else may have been faster, which the calendar then shows.
void PostCalendarRequest::Fail(const WebRequest& request) {
  UpdateBalance.Raise();
  getCalendarRequest->SendRequest();
  // Must follow SendRequest, which puts the cover up; the other way round it would lie over the
  // messages until the calendar is read.
  getCalendarRequest->LoadingScreenOff();
  session::LogFailure(request);
  if (IsBalanceTooLow()) getCalendarRequest->InsBalOn();
  if (request.Status() == 401) getCalendarRequest->AuthReqOn();
}

/// Some answers don't say that the hours are his.
session::Outcome PostCalendarRequest::Judge(const WebRequest& request) const {
  auto judged = session::Outcome::OfRecord(request);
  const engine::Json answer = session::ObjectIn(request);
  if (judged.IsDone() && answer.Members().empty()) {
    judged.Overrule(session::Outcome::Unknown, "The answer is empty");
  } else if (judged.IsDone() && answer["data"]["result"] == engine::Json("pending")) {
    judged.Overrule(session::Outcome::Unknown, "It is not decided yet");
  }
  return judged;
}

const char* PostCalendarRequest::RefusalKey() const {
  // Asked first, so that this refusal gets its own message instead of the general one.
  if (IsBalanceTooLow()) return ui::AppConstants::InsufficientBalance;
  return session::KeyOfRefusedPurchase(outcome(), MayBeDone(), false);
}

bool PostCalendarRequest::IsBalanceTooLow() const {
  // Rests on the backend's wording: if its beginning changes, both the message and the InsBalOn
  // panel are lost.
  return outcome().reason.starts_with("You have insufficient balance to perform this operation");
}

}  // namespace zevrin::booking
