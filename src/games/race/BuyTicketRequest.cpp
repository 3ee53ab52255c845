/*
 * Orders a ticket for the room and settles, from the answer's own fields as well as the request's
 * result, whether the player has one. BuyTicket() posts the order, Judge() turns the answer into
 * an outcome, and Finish() raises onSuccess or onError by that outcome.
 */
#include "games/race/BuyTicketRequest.h"

#include "games/race/RaceRecords.h"

namespace zevrin::games::race {

void BuyTicketRequest::BuyTicket() {
  if (room_uid.empty()) return LogError("room_uid is not set");
  if (purchase_.IsRunning()) return RefuseMeanwhile();
  const auto request = Post("/buy-tiket", {{"room_uid", room_uid}});
  LogInfo("Buy ticket request for room_uid:" + room_uid + "...");
  purchase_ = Transact(*this, request, [this, request] { Finish(request); });
}

session::Outcome BuyTicketRequest::Judge(const engine::WebRequest& request) const {
  auto judged = session::Outcome::OfRecord(request);
  const auto object = session::ObjectIn(request);
  const auto answer = engine::FromJson<BuyTicketResponse>(object).data;
  const bool hasTicket = answer.is_have_tiket == 1 || answer.message == "Already have a tiket";
  // Goes before the general judgement, so that a ticket he already had counts as done even if the
  // record alone says otherwise.
  if (hasTicket && session::HasSucceeded(request)) return {.kind = session::Outcome::Done};
  if (!judged.IsDone()) return judged;
  // A success that shows no ticket isn't done: without message and is_have_tiket it is Unknown,
  // with either of them Refused.
  const bool saysNothing = answer.message.empty() && object["data"]["is_have_tiket"].IsNull();
  judged.Overrule(saysNothing ? session::Outcome::Unknown : session::Outcome::Refused,
                  answer.message);
  return judged;
}

void BuyTicketRequest::Finish(const engine::WebRequest& request) {
  if (outcome().IsDone()) {
    LogInfo("Buy ticket success!");
    return onSuccess.Raise();
  }
  LogFailure(outcome(), "Buy ticket failed! " + (session::HasSucceeded(request)
                                                     ? "text: " + request.Body()
                                                     : "Error: " + request.Error()));
  onError.Raise();
}

}  // namespace zevrin::games::race
