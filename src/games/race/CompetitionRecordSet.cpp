#include "games/race/CompetitionRecordSet.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "games/race/RaceTime.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/PlainRequests.h"

namespace zevrin::games::race {

using engine::WebResult;
using session::AbstractZevAPIRequest;

void CompetitionRecordSet::UseTicket() {
  StartRoutine(StartRace());
}

engine::Routine CompetitionRecordSet::StartRace() {
  const auto request = Post("/start-race", {{"room_uid", room_uid}});
  LogInfo("Start-race request for " + room_uid + "...");
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() == WebResult::Success) {
    LogInfo("Start-race success! \n" + request.Body());
  } else {
    LogError("Start-race failed! Error: " + request.Error());
  }
}

void CompetitionRecordSet::SetRecord(float competitionTime) {
  if (!IsActiveAndEnabled()) {
    return engine::LogWarning(
        "[CompetitionRecordSet] Tried to SetRecord while disabled. Free user?");
  }
  const int result = ToMilliseconds(competitionTime);
  engine::WebForm form;
  form.Add("result", result);
  form.Add("date", FormatDate(engine::DateTime(engine::Clock::Utc()), "yyyy-MM-dd HH:mm"));
  form.Add("room_uid", room_uid);
  form.Add("checkpoint", 1);
  form.Add("is_finish", 1);
  const auto request = Post("/set", form);
  LogInfo(engine::Format("SetRecord request {0} for {1}", result, room_uid));
  session::StartLasting(request, Send(request));
}

engine::Routine CompetitionRecordSet::Send(engine::WebRequest request) {
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() == WebResult::Success) {
    LogInfo("SetRecord success: \n" + request.Body());
  } else {
    LogError("SetRecord error: " + request.Error() + " : " + request.Body());
  }
}

}  // namespace zevrin::games::race
