/*
 * Posts the start of a race as a transaction and raises onSuccess or onError once its outcome is
 * known.
 */
#include "games/race/UseTicketRequest.h"

#include "games/race/RaceRecords.h"

namespace zevrin::games::race {

void UseTicketRequest::UseTicket() {
  if (!IsEnabled()) return;
  if (room_uid.empty()) return LogError("room_uid is not set");
  const auto request = Post("/start-race", {{"room_uid", room_uid}});
  LogInfo("Use ticket request for room_uid:" + room_uid + "...");
  // The request is captured by value, so the callback has its own handle on it after this method
  // has returned.
  Transact(*this, request, [this, request] { Finish(request); });
}

void UseTicketRequest::Finish(const engine::WebRequest& request) {
  if (outcome().IsDone()) {
    const auto answer = engine::FromJson<UseTicketResponse>(session::ObjectIn(request));
    LogInfo("Use ticket result: " + answer.data.result);
    return onSuccess.Raise();
  }
  // The backend's no comes with a reason; other failures have just an error text.
  LogFailure(outcome(), outcome().saysNo ? "Use ticket result error! Message: " + outcome().reason
                                         : "Use ticket failed! Error: " + outcome().error);
  onError.Raise();
}

}  // namespace zevrin::games::race
