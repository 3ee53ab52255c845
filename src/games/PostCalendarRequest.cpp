#include "games/PostCalendarRequest.h"

#include "engine/core/Console.h"
#include "engine/text/DateTime.h"
#include "games/BookingRecords.h"
#include "games/GetCalendarRequest.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevApiRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::games {

using engine::LogInfo;
using engine::WebRequest, engine::WebResult;

void PostCalendarRequest::PostDate(const std::vector<std::string>& dates) {
  if (inProgress_) return engine::LogWarning("PostDate already in progress!", this);
  StartRoutine(Post(dates));
}

engine::Routine PostCalendarRequest::Post(std::vector<std::string> dates) {
  inProgress_ = true;
  WebRequest request("POST", session::ApiUrl("/api/v1/events/book"));
  session::AddBearer(request);
  const std::string offset = engine::ToText(engine::LocalBaseOffset());
  request.SetHeader("app-timezone", offset);
  LogInfo("-------------Header------------------");
  LogInfo(offset);
  LogInfo("-------------Header------------------");
  const std::string body =
      WriteJson(engine::ToJson(BookPostRequestData{.dates = dates, .prefix = RoomName}));
  LogInfo(body);
  request.SetBody(body, "application/json");
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  inProgress_ = false;
  if (request.Result() == WebResult::Success) {
    Succeed(request);
  } else {
    Fail(request);
  }
}

void PostCalendarRequest::Succeed(const WebRequest& request) {
  LogInfo("-------------------------------");
  LogInfo(ToText(request.Result()));
  LogInfo(request.Body());
  LogInfo("-------------------------------");
  getCalendarRequest->RentSucOn();
  UpdateBalance.Raise();
  getCalendarRequest->SendRequest();
  LogInfo("PostDate finished");
}

void PostCalendarRequest::Fail(const WebRequest& request) {
  UpdateBalance.Raise();
  getCalendarRequest->LoadingScreenOff();
  LogInfo("-------------error------------------");
  LogInfo(request.Error());
  LogInfo(request.Body());
  const auto answer = session::ReadAnswer<RentResponseError>(request);
  if (answer &&
      answer->message.starts_with("You have insufficient balance to perform this operation")) {
    getCalendarRequest->InsBalOn();
  }
  if (request.Error() == "HTTP/1.1 401 Unauthorized") getCalendarRequest->AuthReqOn();
}

}  // namespace zevrin::games
