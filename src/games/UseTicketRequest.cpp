/*
 * Tells the backend that a race starts and turns the answer into onSuccess or onError. UseTicket
 * checks that the component is enabled and room_uid is set, then starts Use, which waits for the
 * answer.
 */
#include "games/UseTicketRequest.h"

#include "games/RaceRecords.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::games {

void UseTicketRequest::UseTicket() {
  if (!IsEnabled()) return;
  if (room_uid.empty()) return LogError("room_uid is not set");
  StartRoutine(Use());
}

engine::Routine UseTicketRequest::Use() {
  const auto request = Post("/start-race", {{"room_uid", room_uid}});
  LogInfo("Use ticket request for room_uid:" + room_uid + "...");
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  // A failed request and an unreadable answer both end up as nullopt and share one branch below. A
  // readable answer can still report an error in its result; any other result counts as success.
  const auto answer = request.Result() == engine::WebResult::Success
                          ? session::ReadAnswer<UseTicketResponse>(request)
                          : std::nullopt;
  if (!answer) {
    LogError("Use ticket failed! Error: " + request.Error());
    onError.Raise();
  } else if (answer->data.result == "error") {
    LogError("Use ticket result error! Message: " + answer->data.message);
    onError.Raise();
  } else {
    LogInfo("Use ticket result: " + answer->data.result);
    onSuccess.Raise();
  }
}

}  // namespace zevrin::games
