/*
 * Books hours of an event space and shows the outcome through GetCalendarRequest. PostDate sends
 * the dates with the room's name; Succeed and Fail then switch that object's screens. Both raise
 * UpdateBalance, whatever the outcome.
 */
#include "games/PostCalendarRequest.h"

#include "engine/core/Console.h"
#include "engine/text/DateTime.h"
#include "games/BookingRecords.h"
#include "games/GetCalendarRequest.h"
#include "session/Environment.h"
#include "session/ReadAnswer.h"

namespace zevrin::games {

using engine::LogInfo;
using engine::WebRequest;

void PostCalendarRequest::PostDate(const std::vector<std::string>& dates) {
  if (!MayStart()) return;
  const auto body = engine::ToJson(BookPostRequestData{.dates = dates, .prefix = RoomName});
  WebRequest request = session::BearerPostJson(session::ApiUrl("/api/v1/events/book"), body);
  // The dates are in UTC, so the local offset travels separately in a header.
  const std::string offset = engine::ToText(engine::LocalBaseOffset());
  request.SetHeader("app-timezone", offset);
  LogInfo("-------------Header------------------");
  LogInfo(offset);
  LogInfo("-------------Header------------------");
  LogInfo(WriteJson(body));
  Start(request);
}

void PostCalendarRequest::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  getCalendarRequest->RentSucOn();
  UpdateBalance.Raise();
  // Reads the calendar again, so that it takes in the new booking.
  getCalendarRequest->SendRequest();
  LogInfo("PostDate finished");
}

void PostCalendarRequest::Fail(const WebRequest& request) {
  UpdateBalance.Raise();
  getCalendarRequest->LoadingScreenOff();
  session::LogFailure(request);
  // The reason is taken from the body. Only the start of the message is compared, so whatever
  // follows it may vary. The check for a missing login below is independent of this one.
  const auto answer = session::ReadAnswer<RentResponseError>(request);
  if (answer &&
      answer->message.starts_with("You have insufficient balance to perform this operation")) {
    getCalendarRequest->InsBalOn();
  }
  if (request.Error() == "HTTP/1.1 401 Unauthorized") getCalendarRequest->AuthReqOn();
}

}  // namespace zevrin::games
