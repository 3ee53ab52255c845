/*
 * Asks the backend for a ticket to the room and turns the answer into onSuccess or onError.
 * BuyTicket checks room_uid and starts the routine Buy, which waits for the answer. A missing
 * room_uid is only logged and raises neither event.
 */
#include "games/BuyTicketRequest.h"

#include "games/RaceRecords.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::games {

void BuyTicketRequest::BuyTicket() {
  if (room_uid.empty()) return LogError("room_uid is not set");
  StartRoutine(Buy());
}

engine::Routine BuyTicketRequest::Buy() {
  const auto request = Post("/buy-tiket", {{"room_uid", room_uid}});
  LogInfo("Buy ticket request for room_uid:" + room_uid + "...");
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != engine::WebResult::Success) {
    LogError("Buy ticket failed! Error: " + request.Error());
    onError.Raise();
    co_return;
  }
  const auto answer = session::ReadAnswer<BuyTicketResponse>(request);
  // Either sign of a ticket is enough. The message is compared whole, so its spelling must stay
  // that of the backend.
  if (answer &&
      (answer->data.is_have_tiket == 1 || answer->data.message == "Already have a tiket")) {
    LogInfo("Buy ticket success!");
    onSuccess.Raise();
  } else {
    LogError("Buy ticket failed! text: " + request.Body());
    onError.Raise();
  }
}

}  // namespace zevrin::games
